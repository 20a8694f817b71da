import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { findText, getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import type { PopupHandle } from "@/lib/popups";
import { fromHere, type Here } from "@/lib/screen_router";
import { searchOnHub } from "@/modules/main/devices/adding/new_device_search";
import { tellWhyNot } from "@/modules/main/devices/adding/refusal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { NewDevice } from "@/services/devices/commands/new_device";
import { tellRemovalRefusal } from "@/services/devices/commands/removal_refusal";
import type { Device, DeviceFields } from "@/services/devices/device";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { saveAdditionalData } from "@/services/devices/device_update_additional_data";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { explain } from "@/services/requests/explanations";
import { isDone } from "@/services/requests/refusal_table";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { sessionNumber } from "@/services/session/lifetime";
import type { Id, Reply } from "@/wire/reply";

const { deviceTypes, deviceSecurityMode } = codes;
const {
  PhotoPir,
  PirMotionDetector,
  Tag,
  TagReader,
  UniversalTransmitter,
  UniversalTransmitterSecurity,
} = deviceTypes;

const removalTime = 30_000;
/** How long a hub waits for the user to switch the device on. */
const learningTime = 180_000;

interface Move {
  /** A copy of the device as it was, since the hub deletes it during the move. */
  device: Device;
  /** The hub or repeater that the device is moved to. */
  target: Id;
  session: number;
  ended: AbortSignal;
  /**
   * Opens an address only if the user is still on this screen. An alarm may have led them
   * elsewhere.
   */
  goTo: Here["goTo"];
}

/** The reason with which an attempt is aborted when the user begins another one. */
export const triedAgain = "tried again";

/**
 * Moves a device to another hub or repeater of the house: the old one removes it, and the new one
 * learns it. Then the device gets back the settings that aren't part of the learning. If something
 * goes wrong after the removal, the user has to add the device again.
 */
export async function moveDevice(held: Device, target: Id, ended: AbortSignal): Promise<void> {
  const device = held.clone() as Device;
  const move: Move = { device, target, session: sessionNumber(), ended, goTo: fromHere().goTo };
  let delay: PopupHandle | undefined;
  let isRemovedLate = false;
  const outcome = await withSpinner(() =>
    runOnHub({
      send: () => ignoreLostAnswer(deviceRequestManager.removeDevice(device)),
      find: () => !devicesManager.getDeviceByPkId(device.id) || undefined,
      patience: removalTime,
      ended,
      late() {
        delay?.close();
        isRemovedLate = true;
        void learn(move);
      },
    }),
  );
  if (outcome.kind === "done") await learn(move);
  else if (outcome.kind === "left") tellInterruption(move);
  else if (outcome.kind === "timeUp") {
    delay = showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
    // The old hub may still remove the device after the user has left. Nothing would add it to the
    // new one then, so the user is told.
    ended.addEventListener("abort", () => {
      if (!isRemovedLate && ended.reason !== triedAgain) tellInterruption(move);
    });
  } else tellRemovalRefusal(outcome);
}

/**
 * Never resolves if the answer got lost. The hub may have received the request, which only the
 * polls can show.
 */
async function ignoreLostAnswer(request: Promise<Outcome<Reply>>): Promise<Outcome<Reply>> {
  const outcome = await request;
  return outcome.kind === "failure" ? new Promise(() => {}) : outcome;
}

async function learn(move: Move): Promise<void> {
  const { device, target, ended } = move;
  const { Type = 0 } = device.attributes;
  const known = new Set(devicesManager.map(({ id }) => id));
  const outcome = await searchOnHub({
    send: () => withSpinner(() => deviceRequestManager.addNewDevice(target, describe(device))),
    find: () =>
      devicesManager.find(
        ({ id, attributes }) =>
          !known.has(id) && attributes.Type === Type && sameId(attributes.PanelId, target),
      ),
    patience: learningTime,
    popup: {
      name: "addNewDevicePopup",
      options: {
        deviceTypeName: getDeviceTypeString(Type as never) ?? "",
        isDeviceTag: Type === Tag,
        deviceClass: getDeviceIcon(Type),
      },
    },
    abort: (account) => deviceRequestManager.abortAddDevice(target, account),
    ended,
  });
  if (outcome.kind === "done") return finish(move, outcome.found);
  tellInterruption(move);
  tellWhyNot(outcome);
  if (outcome.kind === "timeUp") {
    const path = ["devicesSection", "popups", "noDeviceDetected"] as const;
    showMessage({ title: getText([...path, "title"]), message: markup([...path, "message"]) });
  }
}

/** Returns what the hub needs to learn the device, with the settings that can be sent at once. */
function describe(device: Device): NewDevice {
  const { Type = 0, owner, accessCode, securityMode, chime = false } = device.attributes;
  const { dayPartition, nightPartition } = device.attributes;
  const { isNormallyOpen, isPulseDevice, utDeviceType } = device.getDeviceAdditionalData();
  return {
    deviceType: Type,
    ownerUserId: owner || 0,
    ownerCode: accessCode,
    partition: (dayPartition ? 2 : 0) + (nightPartition ? 4 : 0) || 1,
    securityMode: securityMode || deviceSecurityMode.Immediate,
    chime,
    isNormallyOpen: isNormallyOpen ?? false,
    isPulseDevice: isPulseDevice ?? false,
    utDeviceType: utDeviceType ?? codes.universalTransmitterDeviceType.other,
  };
}

/** Restores the settings that aren't part of the learning, and the device's name last. */
async function restoreSettings(device: Device, added: Device): Promise<Outcome<Reply>[]> {
  const { Type, Name = "", additionalData } = device.attributes;
  const { petImmune, isOutdoorMode, doorBellEnabled } = device.attributes;
  const copy = added.clone() as Device;
  const outcomes: Outcome<Reply>[] = [];
  let restored: Partial<DeviceFields> = {};
  const isTransmitter = Type === UniversalTransmitter || Type === UniversalTransmitterSecurity;
  if (isTransmitter && additionalData) {
    restored = { additionalData };
    outcomes.push(await saveAdditionalData(copy, device.getDeviceAdditionalData()));
  }
  const isMotion = Type === PirMotionDetector || Type === PhotoPir;
  if (isMotion && panelServicePackage.isActionAllowed("PetImmune")) {
    restored = { petImmune };
    outcomes.push(await deviceRequestManager.setDeviceDataWithPetImmune(copy.set(restored)));
  }
  if (Type === TagReader && isOutdoorMode) {
    restored = { isOutdoorMode, doorBellEnabled };
    outcomes.push(await deviceRequestManager.setDeviceData(copy.set(restored)));
  }
  const isRestored = outcomes.every(isAccepted);
  outcomes.push(await deviceRequestManager.renameDevice(added, Name));
  // The device's page opens next, where "OK" saves all settings as the app has them. The hub may
  // not have reported these by then. A poll may have replaced the model of the device meanwhile.
  if (isRestored) devicesManager.getDeviceByPkId(added.id)?.set(restored);
  return outcomes;
}

/** Opens the page of the new device, and tells the user whether all settings were restored. */
async function finish({ device, session, goTo }: Move, added: Device): Promise<void> {
  const outcomes = await withSpinner(() => restoreSettings(device, added));
  if (session !== sessionNumber()) return;
  goTo(`#controls/device/${added.id}`);
  const refused = outcomes.find((outcome) => !isAccepted(outcome));
  if (!refused) {
    const { message, Ok: button } = texts.devicesSection.popups.movedDeviceSuccessfully;
    showMessage({
      title: findText(getDeviceTypeString(device.get("Type") as never) ?? "") ?? "",
      message,
      button,
    });
    return;
  }
  const { popups, toastMessages } = texts.devicesSection;
  const { invalidDevice } = popups;
  const other = { title: invalidDevice.title, message: toastMessages.thereWasAnError };
  // The general message "No Connection" wouldn't say that the device was moved but has lost
  // settings.
  if (refused.kind === "failure") explain(refused, other);
  else isDone(refused, { DuplicateDeviceName: invalidDevice, other });
}

/**
 * Tells the user that the move was interrupted, and that the device has to be added again. Leaves
 * the device's screens, since the device may be gone, but no other part of the app.
 */
function tellInterruption({ session }: Move): void {
  if (session !== sessionNumber()) return;
  if (location.hash.startsWith("#controls/")) location.hash = "#controls";
  showMessage(texts.devicesSection.popups.moveInterrupted, undefined, { preventClose: true });
}
