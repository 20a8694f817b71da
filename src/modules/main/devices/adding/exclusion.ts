import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { showMessage } from "@/lib/messages";
import { hasUnknownDeviceLeft, pairingTime } from "@/modules/main/devices/list/removal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { type HubOutcome, runOnHub } from "@/services/hub/hub_process";
import { runtimeService } from "@/services/phone/runtime_service";
import { pollingRecord } from "@/services/polling/polling_record";
import { withSpinner } from "@/services/requests/waits";
import type { Id } from "@/wire/reply";

const { deviceTypes, subdeviceTypes, zWaveActivities } = codes;

/**
 * Waits until a new Z-Wave device has left its old network, since the hub can't add it before.
 * Shows a message if none did in time. The wait also ends when `findMore` returns something.
 */
export async function excludeUnknownDevice<Found = never>(
  panelId: Id,
  ended: AbortSignal,
  findMore?: () => Found | undefined,
): Promise<HubOutcome<Found | "unknownDevice">> {
  const outcome = await runOnHub<Found | "unknownDevice" | "controller">({
    send: () => withSpinner(() => deviceRequestManager.removeZwaveDevice(panelId)),
    find: () => findMore?.() ?? findExclusion(),
    patience: pairingTime,
    popup: { name: "RemoveZwavePopup", options: { zwaveAction: zWaveActivities.addDevice } },
    abort: (account) => deviceRequestManager.abortRemoveZwaveDevice(panelId, account),
    ended,
  });
  if (outcome.kind === "timeUp") showMessage(texts.devicesSection.popups.ZWaveDeviceAdditionFails);
  if (outcome.kind !== "done") return outcome;
  const { found } = outcome;
  if (found !== "controller") return { kind: "done", found };
  tellOfNoZwaveDevice();
  return { kind: "left" };
}

/**
 * Returns "unknownDevice" if the hub has removed a device from a network, even from that of another
 * hub, and "controller" if only its own controller has disappeared.
 */
function findExclusion(): "unknownDevice" | "controller" | undefined {
  const { ZWaveController } = subdeviceTypes;
  if (hasUnknownDeviceLeft()) return "unknownDevice";
  const deleted = pollingRecord.getDeletedDevices();
  if (deleted.length === 1 && deleted[0]?.subType === ZWaveController) return "controller";
  return deleted.some(({ Type }) => Type === deviceTypes.ZWave) ? "unknownDevice" : undefined;
}

export function tellOfNoZwaveDevice(): void {
  const { title, button } = texts.devicesSection.popups.noDeviceDetectedZwave;
  const appName = runtimeService.get("productName") ?? "";
  const path = ["devicesSection", "popups", "noDeviceDetectedZwave", "message"] as const;
  showMessage({ title, message: markup(path, { appName }), button });
}
