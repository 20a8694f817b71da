/*
 * Replaces a failed Z-Wave device in two steps on the hub, each run by `runOnHub` with its own
 * popup and the time limit `pairingTime`. In the first, the hub waits for the new device to leave
 * its old network, which `findExclusion` recognizes from the polled devices. Only if that was a
 * device does `takeIn` start the second, in which the hub puts it in the old one's place. The
 * signal `ended` is handed to both steps. Refusals and timeouts end in messages, while success is
 * silent.
 */
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { askIn, showMessage } from "@/lib/messages";
import { getAttributeValue } from "@/lib/zwave_util";
import { codes } from "@/services/codes";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { tellRemovalRefusal } from "@/services/devices/commands/removal_refusal";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { type HubOutcome, runOnHub } from "@/services/hub/hub_process";
import { runtimeService } from "@/services/phone/runtime_service";
import { updateAgent } from "@/services/polling/update_agent";
import { withSpinner } from "@/services/requests/sync";
import { pairingTime } from "./removal";

const { subdeviceTypes, zWaveActivities } = codes;

/**
 * Puts a new Z-Wave device in the place of one that no longer answers: the new one leaves its old
 * network first, then the hub takes it in with the other's name, settings and rules.
 */
export async function replaceDevice(device: Device, ended: AbortSignal): Promise<void> {
  // The signal is checked again after the question, since it may have been aborted while the popup
  // was open.
  if (!(await askIn("replaceZwavePopup")) || ended.aborted) return;
  const panelId = device.get("PanelId") ?? 0;
  // Exclusion runs on the panel that the failed device belongs to, because the new device has to
  // join there. The popup uses the activity for adding, as this step prepares the new device and
  // doesn't remove the old one.
  const exclusion = await runOnHub({
    send: () => withSpinner(() => deviceRequestManager.removeZwaveDevice(panelId)),
    find: findExclusion,
    patience: pairingTime,
    popup: { name: "RemoveZwavePopup", options: { zwaveAction: zWaveActivities.addDevice } },
    abort: (account) => deviceRequestManager.abortRemoveZwaveDevice(panelId, account),
    ended,
  });
  // The order of the cases matters: a finished exclusion counts as success only after the
  // controller has been ruled out. What remains goes to `tellRefusal`, which is silent unless
  // there is a refusal code.
  if (exclusion.kind === "timeUp") {
    showMessage(texts.devicesSection.popups.ZWaveDeviceAdditionFails);
  } else if (exclusion.kind === "done" && exclusion.found === "controller") tellOfNoDevice();
  else if (exclusion.kind === "done") await takeIn(device, ended);
  else tellRefusal(exclusion);
}

/**
 * The replaced device keeps its id, so a new id can't show success. A later `addedOrResetTime`
 * does: it is read before the request and compared as text at each look. If there was none before,
 * the first one that appears counts.
 */
async function takeIn(device: Device, ended: AbortSignal): Promise<void> {
  const before = device.get("addedOrResetTime") ?? "";
  const inclusion = await runOnHub({
    send: () => withSpinner(() => deviceRequestManager.replacefailingnode(device)),
    find: () => {
      const time = devicesManager.getDeviceByPkId(device.id)?.get("addedOrResetTime") ?? "";
      // `false` becomes `undefined`, which stands for "not found yet".
      return time > before || undefined;
    },
    patience: pairingTime,
    popup: { name: "zwaveDevicePopup", options: { zwaveAction: zWaveActivities.replaceDevice } },
    ended,
  });
  if (inclusion.kind === "timeUp") tellOfNoDevice();
  else tellRefusal(inclusion);
}

/** The hub has let a device go, be it one that it never knew; or else its own controller is gone. */
function findExclusion(): "device" | "controller" | undefined {
  const { ZWaveController } = subdeviceTypes;
  // A device that the hub never knew can't be among the deleted ones. The controller reports it in
  // an attribute instead, so this is checked first.
  const isStranger = updateAgent
    .getUpdatedDevices()
    .some(
      (record) =>
        record.subType === ZWaveController &&
        getAttributeValue(record, "REMOVED_NON_EXISTING_DEVICE") === "True",
    );
  if (isStranger) return "device";
  const deleted = updateAgent.getDeletedDevices();
  // The controller counts only if it is the sole deletion. With several, a deleted record of the
  // type `ZWave` is enough for "device"; with none, the search goes on.
  if (deleted.length === 1 && deleted[0]?.subType === ZWaveController) return "controller";
  return deleted.some(({ Type }) => Type === codes.deviceTypes.ZWave) ? "device" : undefined;
}

/**
 * Used for both steps: when the controller was found instead of a device, and when no device was
 * taken in before the time was up.
 */
function tellOfNoDevice(): void {
  const { title, button } = texts.devicesSection.popups.noDeviceDetectedZwave;
  const appName = runtimeService.get("productName") ?? "";
  const path = ["devicesSection", "popups", "noDeviceDetectedZwave", "message"] as const;
  showMessage({ title, message: markup(path, { appName }), button });
}

/**
 * Outcomes without a refusal code get no message here; this includes a finished inclusion.
 */
function tellRefusal(outcome: HubOutcome<unknown>): void {
  if (outcome.kind === "refused" && outcome.code) tellRemovalRefusal(outcome.code);
}
