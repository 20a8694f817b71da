/*
 * Runs one search on the hub for a device of a given kind and passes the result on. The order
 * matters: permission first, then the note of known devices, then the command. A device that is
 * found goes to `welcome`, at once or later, and other ends are explained to the user. After a
 * failure or a pause the same `find` goes on being used, so "new" keeps its meaning.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { pairingTime } from "@/modules/main/devices/list/removal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { NewDeviceChoices } from "@/services/devices/commands/new_device";
import type { Device } from "@/services/devices/device";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { mayLearn } from "./keys";
import { iconOf, typeOf } from "./kinds";
import {
  lookAfterPause,
  searchNewDevice,
  searchOnHub,
  watchForNewDevice,
} from "./new_device_search";
import { tellWhyNot } from "./refusal";

const { armPartitions, deviceSecurityMode, universalTransmitterDeviceType } = codes;

/**
 * Lets the hub learn the next device of this kind that is switched on, or held against a reader.
 */
export async function learnDevice(
  kind: string,
  choices: Partial<NewDeviceChoices>,
  welcome: (device: Device) => void,
  ended: AbortSignal,
): Promise<void> {
  const deviceType = typeOf(kind);
  // The user may leave the screen while the PIN is asked for, so the signal is checked again
  // before anything is sent.
  if (!(await mayLearn(deviceType)) || ended.aborted) return;
  const panelId = choices.PanelId || Number(dataModel.session.get("panelId"));
  // Must precede the command, or a device learned quickly would already count as known.
  const find = searchNewDevice(deviceType);
  const outcome = await searchOnHub({
    send: () =>
      withSpinner(() =>
        deviceRequestManager.addNewDevice(panelId, {
          deviceType,
          ownerUserId: choices.ownerUserId ?? 0,
          ownerCode: choices.ownerCode,
          partition: armPartitions.Day,
          securityMode: deviceSecurityMode.Immediate,
          chime: false,
          isNormallyOpen: choices.isNormallyOpen ?? false,
          isPulseDevice: choices.isPulseDevice ?? false,
          utDeviceType: choices.utDeviceType ?? universalTransmitterDeviceType.other,
        }),
      ),
    find,
    patience: pairingTime,
    popup: {
      name: "addNewDevicePopup",
      options: { deviceTypeName: kind, isDeviceTag: kind === "Tag", deviceClass: iconOf(kind) },
    },
    // The panel ID was fixed at the start, so the abort goes to the hub that got the command.
    abort: (account) => deviceRequestManager.abortAddDevice(panelId, account),
    ended,
  });
  // Shared by a timeout now and by a fruitless look after a pause.
  const tellOfNone = () => showMessage(texts.devicesSection.popups.noDeviceDetected);
  if (outcome.kind === "done") welcome(outcome.found);
  else if (outcome.kind === "timeUp") tellOfNone();
  else tellWhyNot(outcome);
  // The hub has found a wrong device. The right one may still follow.
  if (outcome.kind === "failed") watchForNewDevice(find, welcome, ended);
  // Acts on a "left" outcome with `isPaused`, so it can't run alongside the watcher, which needs
  // "failed".
  void lookAfterPause(outcome, find, welcome, tellOfNone, ended);
}
