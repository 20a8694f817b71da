import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { getErrorStringByCode } from "@/codes/lookups/responses";
import { findText, getText } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import type { ArmReply, FaultDevice } from "@/wire/arming";

const { errors } = codes;

/** What keeps a hub from arming unless it is forced to. */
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

/** Tells of faults and offers to arm all the same. False where force doesn't help. */
export function offerForcedArm(reply: ArmReply, armByForce: () => void): boolean {
  const { Response: code, FaultDevices } = reply;
  if (!faults.includes(code)) return false;
  // After an alarm nobody means to arm the house as it was before.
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

/** For failures that nobody else tells of. */
export function tellFailure(code: number): void {
  const message = findText(["errors", getErrorStringByCode(code) ?? ""]);
  showMessage({
    title: getText("popupArmFailedTitle"),
    message: message ?? getText(["errors", "Unknown"]),
    button: getText("popupClose"),
  });
}

/** The names of the devices, each under the worst of its faults. */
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
