import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { ask, showMessage } from "@/lib/messages";
import { getAttributeValue } from "@/lib/zwave_util";
import { tellCameraFailure } from "@/services/cameras/hd_camera_messages";
import { provisionAccountService } from "@/services/cameras/provision_account_service";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { tellRemovalRefusal } from "@/services/devices/commands/removal_refusal";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { type HubOutcome, type HubProcess, runOnHub } from "@/services/hub/hub_process";
import { disconnectFromNestAccount } from "@/services/nest/nest_account_service";
import { reportAction } from "@/services/phone/analytics";
import { pollingRecord } from "@/services/polling/polling_record";
import { withSpinner } from "@/services/requests/waits";
import type { Id } from "@/wire/reply";
import { outsideAccount } from "./sections";

const { CameramanagerCamera, ProvisionCamera, SmartRepeater, ZWave } = codes.deviceTypes;

/** How long the hub waits for the user to press a device's button. */
export const pairingTime = 180_000;
/** How long a device may stay in the list after the server has accepted its removal. */
const deletionTime = 50_000;
/** A repeater takes longer, since its devices are removed with it. */
const repeaterDeletionTime = 300_000;

/**
 * Removes a device in the way that its kind needs. Resolves when the device is gone, or when the
 * user has been told why it isn't.
 */
export function removeDevice(device: Device, ended: AbortSignal): Promise<void> {
  const { Type } = device.attributes;
  if (Type === SmartRepeater) return removeRepeater(device, ended);
  reportAction("devices_removeDevice");
  if (Type === outsideAccount) return leaveOutsideAccount();
  if (Type !== ZWave) return waitUntilGone(device, () => requestRemoval(device), ended);
  return device.hasSupervisionFault()
    ? waitUntilGone(device, () => deviceRequestManager.forceRemoveZwaveDevice(device), ended)
    : excludeZwaveDevice(device.get("PanelId") ?? 0, ended);
}

/** Removes a Z-Wave device from its network, even if the hub has never known the device. */
export function unpairZwaveDevice(panelId: Id, ended: AbortSignal): Promise<void> {
  return excludeZwaveDevice(panelId, ended, watchForUnknownDevice());
}

type Send = HubProcess<true>["send"];

function requestRemoval(device: Device): ReturnType<Send> {
  const DeviceId = device.get("Id") ?? 0;
  switch (device.get("Type")) {
    case CameramanagerCamera:
      return externalPartyAccountsService.externalPartyDelete({
        ExternalPartyDeleteType: "Cameramanager",
        DeviceId,
      });
    case ProvisionCamera:
      return provisionAccountService.externalPartyDisconnect(device);
    default:
      return deviceRequestManager.removeDevice(device);
  }
}

const isGone =
  ({ id }: Device) =>
  () =>
    !devicesManager.getDeviceByPkId(id) || undefined;

/**
 * Runs a removal. A refusal counts even if the user has left the list or the app before it came:
 * otherwise they wouldn't know that a lost tag, for example, can still disarm the house.
 */
async function runRemoval(
  removal: HubProcess<true>,
  cover = (run: () => Promise<HubOutcome<true>>) => run(),
): Promise<HubOutcome<true>> {
  let answer: ReturnType<Send> | undefined;
  const send = () => {
    answer = removal.send();
    return answer;
  };
  const outcome = await cover(() => runOnHub({ ...removal, send }));
  if (outcome.kind !== "left") return outcome;
  const late = await answer;
  if (late?.kind !== "reply" || late.reply.Response === codes.errors.OK) return outcome;
  return { kind: "refused", code: late.reply.Response, reply: late.reply };
}

async function waitUntilGone(device: Device, send: Send, ended: AbortSignal): Promise<void> {
  const removal = { send, find: isGone(device), patience: deletionTime, ended };
  const outcome = await runRemoval(removal, withSpinner);
  const isRefused = outcome.kind === "refused" || outcome.kind === "lost";
  if (isRefused && device.get("Type") === ProvisionCamera) {
    tellCameraFailure("deleteCamera", undefined, outcome);
  } else tellFailure(outcome);
}

function tellFailure(outcome: HubOutcome<unknown>): void {
  if (outcome.kind === "timeUp") showMessage(texts.devicesSection.popups.removeDeviceFailed);
  else tellRemovalRefusal(outcome);
}

/**
 * Returns the records of the last poll in which a controller reports that it removed a device
 * unknown to its hub.
 */
const findUnknownDeviceReports = () =>
  pollingRecord
    .getUpdatedDevices()
    .filter(
      (record) =>
        record.subType === codes.subdeviceTypes.ZWaveController &&
        getAttributeValue(record, "REMOVED_NON_EXISTING_DEVICE") === "True",
    );

export const hasUnknownDeviceLeft = () => findUnknownDeviceReports().length > 0;

/**
 * Returns a function that checks whether a controller has removed an unknown device since this
 * call. Controllers repeat their last report, so older reports are ignored.
 */
function watchForUnknownDevice(): () => boolean {
  const before = new Map(
    devicesManager.map((device) => [device.get("PkId"), device.get("updateTime")]),
  );
  return () =>
    findUnknownDeviceReports().some(
      ({ PkId, updateTime }) => updateTime > (before.get(PkId) ?? ""),
    );
}

/** Makes the hub remove the Z-Wave device whose button is pressed next, whichever it is. */
async function excludeZwaveDevice(
  panelId: Id,
  ended: AbortSignal,
  hasLeft = () => false,
): Promise<void> {
  const isNode = (device: Device) => device !== devicesManager.getController();
  const nodes = devicesManager.getDevicesByTypes([ZWave]).filter(isNode);
  tellFailure(
    await runOnHub({
      send: () => withSpinner(() => deviceRequestManager.removeZwaveDevice(panelId)),
      find: () => hasLeft() || nodes.some((node) => isGone(node)()) || undefined,
      patience: pairingTime,
      popup: {
        name: "message",
        options: { modelParams: texts.devicesSection.popups.removeZwaveDevice },
      },
      abort: (account) => deviceRequestManager.abortRemoveZwaveDevice(panelId, account),
      ended,
    }),
  );
}

async function removeRepeater(repeater: Device, ended: AbortSignal): Promise<void> {
  const { title, message, cancel, Ok: ok } = texts.devicesSection.popups.deleteRepeater;
  if (!(await ask({ title, message, cancel, ok })) || ended.aborted) return;
  tellFailure(
    await runRemoval({
      send: () => withSpinner(() => deviceRequestManager.removeZolDevice(repeater)),
      find: isGone(repeater),
      patience: repeaterDeletionTime,
      popup: {
        name: "repeaterProcessPopup",
        options: {
          panelId: repeater.get("panelState")?.PanelId,
          processName: "removeRepeater",
          preventClose: true,
        },
        isNotice: true,
      },
      ended,
    }),
  );
}

async function leaveOutsideAccount(): Promise<void> {
  const isSure = await ask({
    title: texts.nestAccount.title,
    message: texts.nestAccount.popups.accountDeleteConfirmationMessage,
    cancel: getText("popupNo"),
    ok: getText("popupYes"),
  });
  if (!isSure) return;
  await disconnectFromNestAccount();
}
