import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { ask } from "@/lib/messages";
import { openPopup, type PopupHandle } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { explain } from "@/services/requests/explanations";
import { isAccepted } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import {
  getTmpData,
  networkUpdate,
  resetToFactory,
  setTempData,
} from "@/services/settings/zwave_network";
import type { DeviceRecord } from "@/wire/devices";
import type { Id, Time } from "@/wire/reply";

/** In milliseconds. The update of a big network takes long. */
const updateTime = 3_600_000;
const resetTime = 180_000;
const resetTimeAfterReply = 20_000;

const resetStatus = "RESET_FACTORY_SETTINGS_STATUS";

/** Returns the controller of a hub or repeater, if the last poll contained it. */
function findPolledController(panelId: Id): DeviceRecord | undefined {
  return pollingRecord
    .getUpdatedDevices()
    .find((record) => isMainZWaveController(record) && sameId(record.PanelId, panelId));
}

interface UpdateResult {
  hasFailed: boolean;
  /** The numbers of the devices that weren't found. */
  missing: string;
}

function readUpdateResult(panelId: Id): UpdateResult | undefined {
  const controller = findPolledController(panelId);
  const status = controller && getAttributeValue(controller, "NETWORK_UPDATE_STATUS");
  if (!controller || (status !== "Done" && status !== "Failed")) return undefined;
  return {
    hasFailed: status === "Failed",
    missing: getAttributeValue(controller, "NETWORK_UPDATE_STATUS_FAILED_DEVICES") ?? "",
  };
}

/**
 * Returns a function that looks for the result of an update that is about to begin. A full poll
 * contains the controller in any case, perhaps with the result of an earlier update. So it counts
 * only if the controller has reported something since.
 */
function searchUpdateResult(panelId: Id): () => UpdateResult | undefined {
  const controller = devicesManager.find(
    (device) => isMainZWaveController(device) && sameId(device.get("PanelId"), panelId),
  );
  // After a pause, only the first poll shows what there was before the update.
  let before: Time | undefined = updateAgent.isBehind() ? undefined : controller?.get("updateTime");
  return () => {
    if (pollingRecord.isOverwriteMode()) {
      const now = findPolledController(panelId)?.updateTime;
      const isNewer = before !== undefined && now !== undefined && now > before;
      before ??= now;
      if (!isNewer) return undefined;
    }
    return readUpdateResult(panelId);
  };
}

/**
 * Lets the devices find their routes through the network again. The update goes on if the user
 * closes its popup.
 */
export async function updateNetwork(panelId: Id, ended: AbortSignal): Promise<void> {
  const { networkUpdateFailed, networkUpdatePartialSuccessPopup } = texts.settings.popups;
  const { goTo } = fromHere();
  let popup: PopupHandle | undefined;
  let isOver = false;
  const close = () => popup?.close();
  ended.addEventListener("abort", close);
  const outcome = await runOnHub({
    send: async () => {
      const answer = await withSpinner(() => networkUpdate(panelId));
      if (isAccepted(answer) && !isOver && !ended.aborted) {
        const zwaveAction = codes.zWaveActivities.networkUpdate;
        // The prompt for the PIN, on the return from a pause, must not close it.
        const options = { zwaveAction, preventClose: true };
        popup = openPopup("zwaveDevicePopup", undefined, undefined, options);
      }
      return answer;
    },
    find: searchUpdateResult(panelId),
    patience: updateTime,
    outlivesPause: true,
    ended,
  });
  isOver = true;
  if (outcome.kind === "left" || outcome.kind === "lost") return close();
  if (outcome.kind !== "done" || outcome.found.hasFailed) {
    close();
    explain(outcome, networkUpdateFailed);
    return;
  }
  const { missing } = outcome.found;
  if (!missing) {
    // The popup says so itself. After a full poll, nobody else tells it.
    PubSubService.publish("ZWaveNetworkUpdateDone");
    return;
  }
  close();
  setTempData({ updatedPanelId: panelId, missing });
  const { title, message, accept, cancel } = networkUpdatePartialSuccessPopup;
  if (await ask({ title, message, ok: accept, cancel })) {
    goTo("#settings/zwave/failedDevices");
  }
}

/**
 * Returns the devices that the last update didn't find. Numbers of devices are unique only within
 * one hub, and endpoints have numbers of their own.
 */
export function findMissingDevices(): Device[] {
  const { updatedPanelId, missing = "" } = getTmpData();
  const numbers = missing.split(",");
  return devicesManager.getZWaveDevices().filter((device) => {
    const { Id, PanelId } = device.attributes;
    const isHere = sameId(PanelId, updatedPanelId) && !device.isMultiChannelEndpoint();
    return isHere && numbers.includes(String(Id));
  });
}

/** Resets the controller, which then forgets its network. */
export async function resetController(panelId: Id, ended: AbortSignal): Promise<void> {
  const { resetToFactoryFailed, resetToFactorySuccess } = texts.settings.popups;
  const outcome = await withSpinner(() =>
    runOnHub({
      send: () => resetToFactory(panelId),
      find: () => {
        const controller = findPolledController(panelId);
        return controller && { status: getAttributeValue(controller, resetStatus) };
      },
      needsReply: true,
      patience: resetTime,
      patienceAfterReply: resetTimeAfterReply,
      ended,
    }),
  );
  if (outcome.kind === "left" || outcome.kind === "lost") return;
  const isReset = outcome.kind === "done" && outcome.found.status === "Ok";
  explain(outcome, isReset ? resetToFactorySuccess : resetToFactoryFailed);
}
