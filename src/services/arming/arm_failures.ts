import { codes } from "@/codes";
import { getErrorStringByCode } from "@/codes/lookups/responses";
import { findText, getText } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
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
  if (FaultDevices) {
    openPopup("arming", armByForce, undefined, { modelParams: sortFaults(FaultDevices) });
    return true;
  }
  const message = findText(["errors", getErrorStringByCode(code) ?? ""]);
  openPopup("forceArmDialog", armByForce, undefined, { modelParams: { message } });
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
