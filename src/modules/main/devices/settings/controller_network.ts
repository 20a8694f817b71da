import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { ask, showMessage } from "@/lib/messages";
import type { PopupHandle } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import {
  type DeviceLike,
  fieldsOf,
  getAttributeValue,
  isMainZWaveController,
} from "@/lib/zwave_util";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { reportAction } from "@/services/phone/analytics";
import { pollingRecord } from "@/services/polling/polling_record";
import { withSpinner } from "@/services/requests/waits";
import { currentHub } from "@/services/session/data_model";
import { isControllerPrimary } from "@/services/smart_home/zwave/controller_role";
import type { DevicePage } from "./device_page";
import { tellRefusal } from "./refusals";

/** How long a controller may take to change its role in a network. */
const roleTime = 30_000;

/**
 * Whether this is the controller of the hub itself. Only this one can change its role or its
 * network: the requests can't name the controller of a repeater.
 */
export const isHubController = (device: DeviceLike): boolean =>
  isMainZWaveController(device) && sameId(fieldsOf(device).PanelId, currentHub());

const heldController = (device: Device) => devicesManager.getDeviceByPkId(device.id);

/** Makes the hub's controller the primary one, if the user has chosen that. */
export async function becomePrimary({ device, draft, ended }: DevicePage): Promise<boolean> {
  if (!isControllerPrimary(device) || isControllerPrimary(heldController(device))) return true;
  const outcome = await withSpinner(() =>
    runOnHub({
      send: deviceRequestManager.SetControllerToPrimary,
      find: () => isControllerPrimary(heldController(device)) || undefined,
      patience: roleTime,
      ended,
    }),
  );
  tellRefusal(outcome);
  if (outcome.kind === "timeUp") {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  }
  if (outcome.kind !== "done") return false;
  draft.keep({ attributes: heldController(device)?.get("attributes") });
  return true;
}

/** Returns what the last poll says about the hub's controller joining or leaving a network. */
function readJoinStatus(): string | undefined {
  const controller = pollingRecord.getUpdatedDevices().find(isHubController);
  return controller && getAttributeValue(controller, "NETWORK_JOIN_STATUS");
}

/** Removes the hub's controller from the network of another controller. */
export async function leaveNetwork(ended: AbortSignal): Promise<void> {
  const { title, message, accept: ok, cancel } = texts.devicesSection.popups.ExcludeNetworkPopup;
  if (!(await ask({ title, message, ok, cancel })) || ended.aborted) return;
  reportAction("devices_zWaveExcludeNetwork");
  const { goTo } = fromHere();
  let failure: PopupHandle | undefined;
  const finish = (isExcluded: boolean) => {
    failure?.close();
    if (isExcluded) goTo("#controls");
    else failure = showMessage(texts.ExcludeNetworkError);
  };
  const outcome = await withSpinner(() =>
    runOnHub({
      send: deviceRequestManager.ExcludeFromExistingNetwork,
      find: findExclusion,
      patience: roleTime,
      ended,
      late: ({ isExcluded }) => finish(isExcluded),
    }),
  );
  if (outcome.kind === "done") finish(outcome.found.isExcluded);
  else if (outcome.kind === "timeUp") finish(false);
  else tellRefusal(outcome);
}

function findExclusion(): { isExcluded: boolean } | undefined {
  const status = readJoinStatus();
  if (status === "DongleSuccessfullyExcluded") return { isExcluded: true };
  return status === "DongleExclusionError" ? { isExcluded: false } : undefined;
}
