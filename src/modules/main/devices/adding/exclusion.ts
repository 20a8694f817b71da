import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { showMessage } from "@/lib/messages";
import { hasStrangerLeft, pairingTime } from "@/modules/main/devices/list/removal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { type HubOutcome, runOnHub } from "@/services/hub/hub_process";
import { runtimeService } from "@/services/phone/runtime_service";
import { pollingRecord } from "@/services/polling/polling_record";
import { withSpinner } from "@/services/requests/waits";
import type { Id } from "@/wire/reply";

const { deviceTypes, subdeviceTypes, zWaveActivities } = codes;

/**
 * A new Z-Wave device has to leave its old network before the hub can take it in. Tells when none
 * did. `findMore` ends the wait as well.
 */
export async function excludeStranger<Found = never>(
  panelId: Id,
  ended: AbortSignal,
  findMore?: () => Found | undefined,
): Promise<HubOutcome<Found | "stranger">> {
  const outcome = await runOnHub<Found | "stranger" | "controller">({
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

/** The hub has let a device go, be it one that it never knew; or else its own controller is gone. */
function findExclusion(): "stranger" | "controller" | undefined {
  const { ZWaveController } = subdeviceTypes;
  if (hasStrangerLeft()) return "stranger";
  const deleted = pollingRecord.getDeletedDevices();
  if (deleted.length === 1 && deleted[0]?.subType === ZWaveController) return "controller";
  return deleted.some(({ Type }) => Type === deviceTypes.ZWave) ? "stranger" : undefined;
}

export function tellOfNoZwaveDevice(): void {
  const { title, button } = texts.devicesSection.popups.noDeviceDetectedZwave;
  const appName = runtimeService.get("productName") ?? "";
  const path = ["devicesSection", "popups", "noDeviceDetectedZwave", "message"] as const;
  showMessage({ title, message: markup(path, { appName }), button });
}
