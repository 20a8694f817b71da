import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { getErrorStringByCode } from "@/codes/lookups/responses";
import { findText, getText } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import type { ArmReply, FaultDevice } from "@/wire/arming";

const { errors } = codes;

/** Errors that keep a hub from arming unless it is forced to. */
const faults: number[] = [
  errors.ArmFailedIllegalPartition,
  errors.ArmFailedOpenZone,
  errors.ArmFailedOpenSecZoneTamper,
  errors.ArmFailedOpenKeypadTamper,
  errors.ArmFailedOpenTagReaderTamper,
  errors.ArmFailedOpenSirenTamper,
  errors.ArmFailedDifferentPartition,
  errors.ArmFailedMaintenanceSession,
  errors.DeviceHasSupervisionFault,
  errors.ArmFailedDeviceTamper,
];

/**
 * Shows the faults that keep the hub from arming, and offers to arm all the same. Returns false for
 * other errors, where force doesn't help.
 */
export function offerForcedArm(reply: ArmReply, armByForce: () => void): boolean {
  const { Response: code, FaultDevices } = reply;
  if (!faults.includes(code)) return false;
  // Asks nothing during an alarm: the user wanted to arm the house before it began.
  if (panelsSynchronizationService.isAlarmed()) return true;
  const message = findText(["errors", getErrorStringByCode(code) ?? ""]);
  const question = FaultDevices
    ? openPopup("arming", armByForce, undefined, { modelParams: sortFaults(FaultDevices) })
    : openPopup("forceArmDialog", armByForce, undefined, { modelParams: { message } });
  const listener = new EventBase();
  listener.listenTo(panelsSynchronizationService, "change:AlarmState", () => {
    if (panelsSynchronizationService.isAlarmed()) question.close();
  });
  question.whenGone(() => listener.stopListening());
  return true;
}

/** Shows a failure that the error manager has no message for. */
export function tellFailure(code: number): void {
  const message = findText(["errors", getErrorStringByCode(code) ?? ""]);
  showMessage({
    title: getText("popupArmFailedTitle"),
    message: message ?? getText(["errors", "Unknown"]),
    button: getText("popupClose"),
  });
}

/**
 * Groups the names of the devices by fault. A device with several faults is listed under the worst.
 */
function sortFaults(devices: FaultDevice[]) {
  const names = (hasFault: (device: FaultDevice) => boolean) =>
    devices.filter(hasFault).map(({ Label }) => Label);
  return {
    tampered: names(({ IsTamper }) => IsTamper),
    opened: names(({ IsTamper, IsOpen }) => !IsTamper && IsOpen),
    connection: names(
      ({ IsTamper, IsOpen, IsSupervisionLost }) => !IsTamper && !IsOpen && IsSupervisionLost,
    ),
  };
}
