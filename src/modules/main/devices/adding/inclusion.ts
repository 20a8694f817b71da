/*
 * Takes a Z-Wave device through two hub searches in a row: an exclusion, then an inclusion. Both
 * get the same `find`, which compares the device list with its state before the first search. The
 * inclusion starts after an exclusion that ended as "done" with "unknownDevice"; other ends go to
 * `welcome` or to a message. After a search that ended early, `lookAfterPause` may still call
 * `welcome` later.
 */
import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { askIn, showMessage } from "@/lib/messages";
import { pairingTime } from "@/modules/main/devices/list/removal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { HubOutcome } from "@/services/hub/hub_process";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";
import { excludeUnknownDevice, tellOfNoZwaveDevice } from "./exclusion";
import { lookAfterPause, searchNewDevice, searchOnHub } from "./new_device_search";
import { tellWhyNot } from "./refusal";

const { deviceTypes, zWaveActivities } = codes;

type Find = () => Device | undefined;

/**
 * Adds a Z-Wave device. The user presses its button twice: first it leaves its old network, then it
 * joins the hub's.
 */
export async function includeZwaveDevice(
  chosenPanel: Id | undefined,
  welcome: (device: Device) => void,
  ended: AbortSignal,
): Promise<void> {
  // The message has no button for leaving it, but the back key closes it.
  const isReady = await askIn("addNewZwaveDevicePairPopup", { leave() {} });
  if (!isReady || ended.aborted) return;
  // With `||`, a panel ID of 0 also falls back to the session's panel.
  const panelId = chosenPanel || Number(dataModel.session.get("panelId"));
  // This must come before the exclusion, since devices in the list at this moment count as known
  // in both searches.
  const find = searchNewDevice(deviceTypes.ZWave);
  const exclusion = await excludeUnknownDevice(panelId, ended, find);
  if (exclusion.kind !== "done") {
    tellWhyNot(exclusion);
    void lookAfterPause(exclusion, find, welcome, tellOfNoZwaveDevice, ended);
    return;
  }
  if (exclusion.found !== "unknownDevice") {
    // The device was added in another way. The hub must stop waiting, or it would remove the next
    // device whose button is pressed.
    void deviceRequestManager.abortRemoveZwaveDevice(panelId);
    welcome(exclusion.found);
    return;
  }
  const inclusion = await include(panelId, find, ended);
  if (inclusion.kind === "timeUp") tellOfNoZwaveDevice();
  else if (inclusion.kind !== "done") tellWhyNot(inclusion);
  else if (inclusion.found === "known") {
    showMessage(texts.devicesSection.popups.LearnedDeviceAlreadyInstalled);
  } else welcome(inclusion.found);
  void lookAfterPause(inclusion, find, welcome, tellOfNoZwaveDevice, ended);
}

/**
 * Ends as "done" either with a new device or with "known", once the devices manager reports that
 * the device exists already. A new device takes precedence.
 */
async function include(
  panelId: Id,
  find: Find,
  ended: AbortSignal,
): Promise<HubOutcome<Device | "known">> {
  const listener = new EventBase();
  let isKnown = false;
  listener.listenToOnce(devicesManager, "zWaveDevice:tryToAddExistingDevice", () => {
    isKnown = true;
  });
  // The flag is raised before the command goes out, and `finally` lowers it even if the search
  // throws.
  devicesManager.setOnAddZwaveDeviceFlag(true);
  try {
    return await searchOnHub<Device | "known">({
      send: () => withSpinner(() => deviceRequestManager.addNewZwaveDevice(panelId)),
      find: () => find() ?? (isKnown ? "known" : undefined),
      patience: pairingTime,
      popup: { name: "zwaveDevicePopup", options: { zwaveAction: zWaveActivities.addDevice } },
      abort: (account) => deviceRequestManager.abortAddNewZwaveDevice(panelId, account),
      ended,
    });
  } finally {
    // If the event never came, `listenToOnce` would still be attached to the devices manager.
    listener.stopListening();
    devicesManager.setOnAddZwaveDeviceFlag(false);
  }
}
