import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { findText, getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { type MessageTexts, showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { pairingTime } from "@/modules/main/devices/list/removal";
import { tellRefusal } from "@/modules/main/devices/settings/refusals";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { findCurrentStep, type SyncMessage } from "@/services/hub/synchronization/steps";
import { pollingRecord } from "@/services/polling/polling_record";
import { popupManager } from "@/services/popups/popup_manager";
import { LostAddition, searchNew } from "@/services/requests/lost_addition";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { accountFields, dataModel } from "@/services/session/data_model";
import { beforeHubEnds, forHub, whileSessionLasts } from "@/services/session/lifetime";
import type { SynchronizationStatus } from "@/wire/polling";
import type { Id } from "@/wire/reply";
import type { Naming } from "./add_device_success_popup";
import { explainLateRefusal } from "./refusal";

const { deviceTypes, errors } = codes;
const repeaterType = deviceTypes.SmartRepeater;

interface Addition {
  repeater: Device;
  /** The status of each repeater's configuration from before this one was added. */
  earlier: readonly SynchronizationStatus[];
}

const lostRepeater = forHub(new LostAddition<Addition>());

/**
 * Adds the repeater with this serial number, and waits until it has taken over the hub's
 * configuration. Returns a message if something is wrong with the number.
 */
export async function addRepeater(
  serialNumber: string,
  ended: AbortSignal,
): Promise<string | undefined> {
  // Before the app knows the devices, it would take an old repeater for the new one.
  if (!(await withSpinner(() => waitUntil(devicesManager.isKnown, ended)))) return undefined;
  const panelId = Number(dataModel.session.get("panelId"));
  const account = accountFields();
  const find = searchRepeater();
  const noteLoss = whileSessionLasts(() => lostRepeater.note(serialNumber, find));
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
      find,
      patience: pairingTime,
      ended,
    }),
  );
  // The hub may still find the repeater. Then the next try goes on with that one.
  if (["lost", "timeUp", "left"].includes(outcome.kind)) noteLoss();
  const isThere = outcome.kind === "refused" && outcome.code === errors.PanelAlreadyRegistered;
  const added =
    outcome.kind === "done" ? outcome.found : isThere && lostRepeater.find(serialNumber);
  if (added) {
    lostRepeater.clear();
    const abort = () =>
      void deviceRequestManager.abortAddRepeater(idOf(added.repeater), { panelId, account });
    await configure(added, abort, ended);
  } else if (isThere) return texts.errors.RepeaterAlreadyRegistered;
  else if (outcome.kind === "refused") {
    if (outcome.code === errors.PanelNotExist) return texts.errors.PanelNotExist;
    tellRefusal(outcome, refusals(outcome.code));
  } else if (outcome.kind === "timeUp") {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  } else explainLateRefusal(outcome, texts.devicesSection.popups.addRepeaterFailures.PanelArmed);
  return undefined;
}

/**
 * Returns a function that finds the new repeater as soon as it has an id as a hub of its own. If
 * there are several, it returns the last one.
 */
function searchRepeater(): () => Addition | undefined {
  const earlier = pollingRecord.getSynchronizationStatuses();
  // Compares ids, since a repeater that was given up and is added again has the same serial number.
  const find = searchNew(
    () => devicesManager.models,
    (device) => device.get("Type") === repeaterType && Boolean(idOf(device)),
  );
  return () => {
    const repeater = find();
    return repeater && { repeater, earlier };
  };
}

function refusals(code: number | undefined): RefusalTable {
  const { RepeaterCapabilityNotOnPanel, AddDeviceInProgress, PanelArmed } =
    texts.devicesSection.popups.addRepeaterFailures;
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

async function configure(
  { repeater, earlier }: Addition,
  abort: () => void,
  ended: AbortSignal,
): Promise<void> {
  const { goTo } = fromHere();
  const panelId = idOf(repeater);
  const popup = openPopup("repeaterProcessPopup", undefined, undefined, {
    preventClose: true,
    status: panelsSynchronizationService.getSyncStatusForPanel(panelId),
    panelId,
    processName: "addRepeater",
  });
  const end = await followConfiguration(panelId, earlier, ended);
  popup.close();
  if (end === "left" || end === "cancelled") abort();
  if (end === "cancelled") goTo("#controls");
  else if (end === "done") {
    popupManager.setDashboardTutorialShown(true, true);
    askForName(repeater, ended);
  } else if (end !== "left") {
    const leave = () => goTo("#controls");
    showMessage(end.message, end.isFinal ? leave : undefined, { preventClose: true });
  }
}

interface Failure {
  message: MessageTexts;
  /** Whether trying again here is useless, so that the message leads to the list of devices. */
  isFinal: boolean;
}

type End = "done" | "cancelled" | "left" | Failure;

function followConfiguration(
  panelId: Id,
  earlier: readonly SynchronizationStatus[],
  ended: AbortSignal,
): Promise<End> {
  return new Promise((resolve) => {
    const end = (how: End) => {
      for (const { remove } of subscriptions) remove();
      ended.removeEventListener("abort", leave);
      resolve(how);
    };
    const leave = () => end("left");
    const check = () => {
      const status = findStatus(panelId, earlier);
      const step = status && findCurrentStep(status);
      if (step?.lastErrorCode) end(describeFailure(step.synchronizationType));
      else if (status && isConfigured(status)) end("done");
    };
    const subscriptions = [
      PubSubService.subscribe("DataHandler:pollingReceived:SystemState", check),
      PubSubService.subscribe("PanelsSynchronizationService:panelSyncError", (message) => {
        if (isUpdateFor(message, panelId)) end(describeFailure("Firmware"));
      }),
      PubSubService.subscribe(
        "PanelsSynchronizationService:VirtualDeviceIdAlreadyTakenError",
        ({ device }) => end({ message: describeTakenNumber(device.get("Name")), isFinal: false }),
      ),
      PubSubService.subscribe("RepeaterProcessPopup:cancel", () => end("cancelled")),
      beforeHubEnds(leave),
    ];
    ended.addEventListener("abort", leave);
    if (ended.aborted) leave();
    // The configuration may have ended or failed already in the poll that returned the repeater.
    else check();
  });
}

/**
 * Returns how far the repeater's configuration is. An old status is skipped, since the repeater may
 * have belonged to this hub before.
 */
function findStatus(
  panelId: Id,
  earlier: readonly SynchronizationStatus[],
): SynchronizationStatus | undefined {
  return pollingRecord
    .getSynchronizationStatuses()
    .find(
      (status) =>
        sameId(status.panelId, panelId) && !earlier.some((before) => isEqual(before, status)),
    );
}

/**
 * Whether the configuration is complete. In its last step, the repeater takes over the hub's state.
 */
function isConfigured(status: SynchronizationStatus): boolean {
  const message = { allStatuses: [status] };
  return Boolean(
    panelsSynchronizationService.isSynchronizationStepEnded(message, "State", status.panelId),
  );
}

/**
 * Whether the message is about the software update of the repeater. This update is reported as the
 * hub's while the repeater has no steps of its own.
 */
function isUpdateFor({ status, allStatuses }: SyncMessage, panelId: Id): boolean {
  return (
    sameId(status.panelId, hubState.get("PanelId")) &&
    status.synchronizationType === "Firmware" &&
    !allStatuses.some((each) => sameId(each.panelId, panelId))
  );
}

function describeFailure(step: string): Failure {
  const { RSUVersionOutOfDate, configurationFailed } =
    texts.devicesSection.popups.addRepeaterFailures;
  return {
    message: step === "Firmware" ? RSUVersionOutOfDate : configurationFailed,
    isFinal: true,
  };
}

function describeTakenNumber(deviceName = ""): MessageTexts {
  const path = ["devicesSection", "popups", "addRepeaterFailures"] as const;
  const { title, Ok } =
    texts.devicesSection.popups.addRepeaterFailures.VirtualDeviceIdAlreadyTakenError;
  const message = getText([...path, "VirtualDeviceIdAlreadyTakenError", "message"], { deviceName });
  return { title, message, button: Ok };
}

function askForName(repeater: Device, ended: AbortSignal): void {
  const { Name: deviceName = "", serialNumber } = repeater.attributes;
  const popup = openPopup(
    "addDeviceSuccessPopup",
    (naming) => void finish(repeater, naming),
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
  ended.addEventListener("abort", popup.close, { once: true });
}

async function finish(repeater: Device, { deviceName, buttonClicked }: Naming): Promise<void> {
  const { goTo } = fromHere();
  const { configure, invalidDevice } = texts.devicesSection.popups;
  const outcome = await withSpinner(() =>
    deviceRequestManager.modifyDeviceData(repeater, { deviceType: repeaterType, deviceName }),
  );
  const isNamed = isDone(outcome, { DuplicateDeviceName: invalidDevice });
  if (isNamed) devicesManager.updateDeviceName(repeater.id, deviceName);
  const page = `#controls/device/${encodeURIComponent(repeater.id)}`;
  goTo(buttonClicked === configure ? page : "#dashboard");
}
