/*
 * Adds a repeater to the hub and keeps the user informed until it is set up. `addRepeater` sends
 * the request and waits until the new device is found; `configure` then shows the progress while
 * `followConfiguration` boils the events on the bus down to a single end. Depending on that end,
 * the addition is aborted, a failure is told, or the user is asked for a name, which `finish`
 * saves. The caller's abort signal is handed to the search, to the wait for the configuration and
 * to the naming popup.
 */
import { PubSubService } from "@/base/bus";
import { openPopup } from "@/base/vent";
import { findText, getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { type MessageTexts, showMessage } from "@/lib/messages";
import { pairingTime } from "@/modules/main/device_list/removal";
import { tellRefusal } from "@/modules/main/device_settings/refusals";
import { codes } from "@/services/codes";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import type { SyncMessage } from "@/services/hub/synchronization/steps";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import type { RefusalTable } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/sync";
import { accountFields, dataModel } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";
import { searchNewDevice } from "./new_device_search";

const { deviceTypes, errors } = codes;
const repeaterType = deviceTypes.SmartRepeater;

/**
 * Adds the repeater with this serial number and follows it until it has taken over the hub's
 * configuration. Gives what is wrong with the number.
 */
export async function addRepeater(
  serialNumber: string,
  ended: AbortSignal,
): Promise<string | undefined> {
  // The hub's id and the account are read before the request and kept for `abort`. A logout or a
  // change of hub is one of the things that lead to an abort, and by then the session may hold
  // other values.
  const panelId = Number(dataModel.session.get("panelId"));
  const account = accountFields();
  const outcome = await withSpinner(() =>
    runOnHub({
      send: () =>
        deviceRequestManager.addNewDevice(panelId, {
          deviceType: repeaterType,
          ownerUserId: 0,
          partition: 0,
          securityMode: 0,
          chime: false,
          isNormallyOpen: false,
          isPulseDevice: false,
          utDeviceType: 0,
          addDeviceParameters: { deviceType: repeaterType, serialNumber },
        }),
      find: searchNewDevice(repeaterType),
      patience: pairingTime,
      ended,
    }),
  );
  // Two refusals are returned as texts, since they concern the number that was typed. The others
  // are told in a popup from here and give `undefined`, just as success does, so a caller can't
  // conclude from `undefined` that the repeater was added.
  if (outcome.kind === "refused") {
    if (outcome.code === errors.PanelNotExist) return texts.errors.PanelNotExist;
    if (outcome.code === errors.PanelAlreadyRegistered) {
      return texts.errors.RepeaterAlreadyRegistered;
    }
    tellRefusal(outcome, refusals(outcome.code));
  } else if (outcome.kind === "timeUp") {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  } else if (outcome.kind === "done") {
    const repeater = outcome.found;
    const abort = () =>
      void deviceRequestManager.abortAddRepeater(idOf(repeater), { panelId, account });
    // The caller's promise stays open until the configuration has ended, but it doesn't wait for
    // the user to enter a name.
    await configure(repeater, abort, ended);
  }
  return undefined;
}

function refusals(code: number | undefined): RefusalTable {
  const { RepeaterCapabilityNotOnPanel, AddDeviceInProgress, PanelArmed } =
    texts.devicesSection.popups.addRepeaterFailures;
  // The code appears only in the text for refusals that have no row of their own. If there is no
  // code, its place in the text stays empty.
  const message = getText(["errors", "UnkownError"], { errorId: code ?? "" });
  return {
    RepeaterCapabilityNotOnPanel,
    AddDeviceInProgress,
    PanelArmed,
    other: { title: texts.popupErrorTitle, message },
  };
}

/** The id that the repeater has as a hub of its own. */
const idOf = (repeater: Device): Id => repeater.get("panelState")?.PanelId ?? "";

async function configure(repeater: Device, abort: () => void, ended: AbortSignal): Promise<void> {
  const panelId = idOf(repeater);
  const popup = openPopup("repeaterProcessPopup", undefined, undefined, {
    preventClose: true,
    status: panelsSynchronizationService.getSyncStatusForPanel(panelId),
    panelId,
    processName: "addRepeater",
  });
  const end = await followConfiguration(panelId, ended);
  popup.close();
  // Only these two ends take the addition back; after a failure nothing is aborted from here.
  // After "left" nothing more is shown and the address stays as it is, because the caller's
  // signal, a logout or a change of hub has already ended the work on this screen.
  if (end === "left" || end === "cancelled") abort();
  if (end === "cancelled") leaveFor("#controls");
  else if (end === "done") {
    popupManager.setDashboardTutorialShown(true, true);
    askForName(repeater, ended);
  } else if (end !== "left") {
    // Only a final failure comes with a way out to the controls. After a number that is already
    // taken the address isn't changed, so the user can try again.
    showMessage(end.message, end.isFinal ? () => leaveFor("#controls") : undefined, {
      preventClose: true,
    });
  }
}

interface Failure {
  message: MessageTexts;
  /** Nothing can be tried again here. */
  isFinal: boolean;
}

type End = "done" | "cancelled" | "left" | Failure;

function followConfiguration(panelId: Id, ended: AbortSignal): Promise<End> {
  const { RSUVersionOutOfDate, configurationFailed } =
    texts.devicesSection.popups.addRepeaterFailures;
  return new Promise((resolve) => {
    // The first event decides, and the listeners are removed before the promise is resolved. This
    // reads `subscriptions`, which is assigned further down, so it must not run before that list
    // is complete. That is why the checks of the present state stand at the very end.
    const end = (how: End) => {
      for (const { remove } of subscriptions) remove();
      ended.removeEventListener("abort", leave);
      resolve(how);
    };
    const leave = () => end("left");
    // A poll is merely the occasion to look. Whether the repeater is ready is read from the
    // synchronization statuses, not from the event.
    const look = () => {
      if (isConfigured(panelId)) end("done");
    };
    const subscriptions = [
      PubSubService.subscribe("DataHandler:pollingReceived:SystemState", look),
      PubSubService.subscribe("PanelsSynchronizationService:panelSyncError", (message) => {
        // The topic carries the errors of other hubs too, and those must not end this wait.
        if (!isAbout(message, panelId)) return;
        const isFirmware = message.status.synchronizationType === "Firmware";
        end({ message: isFirmware ? RSUVersionOutOfDate : configurationFailed, isFinal: true });
      }),
      PubSubService.subscribe(
        "PanelsSynchronizationService:VirtualDeviceIdAlreadyTakenError",
        ({ device }) => end({ message: tellTakenNumber(device.get("Name")), isFinal: false }),
      ),
      PubSubService.subscribe("RepeaterProcessPopup:cancel", () => end("cancelled")),
      PubSubService.subscribe("session:logout", leave),
      PubSubService.subscribe("hubSwitched", leave),
    ];
    ended.addEventListener("abort", leave);
    // A signal that is already aborted doesn't send its event again, so this case has to be
    // checked by hand.
    if (ended.aborted) leave();
    // It may have been quicker than the polls.
    else look();
  });
}

/** The hub's state is the last thing that a repeater takes over. */
function isConfigured(panelId: Id): boolean {
  const allStatuses = updateAgent.getSynchronizationStatuses() ?? [];
  return Boolean(
    panelsSynchronizationService.isSynchronizationStepEnded(
      { allStatuses },
      "State",
      Number(panelId),
    ),
  );
}

/** While the repeater has no steps of its own, the hub's software update stands for its. */
function isAbout({ status, allStatuses }: SyncMessage, panelId: Id): boolean {
  if (sameId(status.panelId, panelId)) return true;
  // Say that repeater 2002 is being added to hub 1001. An error of hub 1001 counts if its type is
  // "Firmware" and no status in the list belongs to 2002. As soon as 2002 has a status of its own,
  // only errors reported for 2002 count.
  return (
    sameId(status.panelId, hubState.get("PanelId")) &&
    status.synchronizationType === "Firmware" &&
    !allStatuses.some((each) => sameId(each.panelId, panelId))
  );
}

function tellTakenNumber(deviceName = ""): MessageTexts {
  const path = ["devicesSection", "popups", "addRepeaterFailures"] as const;
  const { title, Ok } =
    texts.devicesSection.popups.addRepeaterFailures.VirtualDeviceIdAlreadyTakenError;
  const message = getText([...path, "VirtualDeviceIdAlreadyTakenError", "message"], { deviceName });
  return { title, message, button: Ok };
}

interface Naming {
  deviceName: string;
  /** The label of the button that was tapped. */
  buttonClicked: string;
}

function askForName(repeater: Device, ended: AbortSignal): void {
  const { Name: deviceName = "", serialNumber } = repeater.attributes;
  const popup = openPopup(
    "addDeviceSuccessPopup",
    (naming: Naming) => void finish(repeater, naming),
    undefined,
    {
      deviceTypeName: findText("SmartRepeater"),
      deviceName,
      serialNumber,
      enableRename: true,
      showRenameDeviceName: true,
      showAssignedSection: false,
      assignedUserName: dataModel.session.get("username"),
      showOutdoorSwitch: false,
      devicesNames: devicesManager.getDevicesName(deviceName),
    },
  );
  // Closes the popup when the caller's work ends, so that it doesn't stay open over whatever comes
  // next.
  ended.addEventListener("abort", popup.close, { once: true });
}

async function finish(repeater: Device, { deviceName, buttonClicked }: Naming): Promise<void> {
  // The buttons are told apart by their label in the user's language, so the popup must use this
  // very text for the button that leads to the device's settings.
  if (buttonClicked === texts.devicesSection.popups.configure) {
    // The id becomes one segment of the address, so it is encoded; a slash in it would otherwise
    // split it in two.
    leaveFor(`#controls/device/${encodeURIComponent(repeater.id)}`);
    return;
  }
  await withSpinner(() =>
    deviceRequestManager.modifyDeviceData(repeater, { deviceType: repeaterType, deviceName }),
  );
  leaveFor("#dashboard");
}

function leaveFor(address: string): void {
  location.hash = address;
}
