/*
 * Joins the hub's controller to another controller's network and offers to name that controller
 * afterwards. Once the user has agreed, the request goes through `runOnHub`, which is given a
 * finder that gathers the two controllers' reports across polls. What the finder returns goes to
 * `finish`, which shows either an error or the success popup. A name entered in that popup is sent
 * as a separate request for the other controller's device.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { ask, showMessage } from "@/lib/messages";
import { openPopup, type PopupHandle } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { getAttributeValue } from "@/lib/zwave_util";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { runOnHub } from "@/services/hub/hub_process";
import { reportAction } from "@/services/phone/analytics";
import { pollingRecord } from "@/services/polling/polling_record";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import type { DeviceRecord } from "@/wire/devices";
import { isHubController } from "./controller_network";
import { tellRefusal } from "./refusals";

/**
 * Passed to `runOnHub` as its patience. When the outcome is `timeUp`, the join is shown as failed.
 */
const joinTime = 180_000;

/**
 * The controller whose network was joined. The other fields are the options of the popup that shows
 * the result.
 */
interface Joined {
  host: DeviceRecord;
  partial?: true;
  security?: true;
}

/**
 * Whether the device is the hub's controller and can join another network. It can't if all these
 * attributes are set, since it is tied to its present network then.
 */
export function canJoinNetwork(device: Device): boolean {
  const ties = [
    "CONTROLLER_ON_OTHER_NETWORK",
    "CONTROLLER_NODE_ID_SERVER_PRESENT",
    "CONTROLLER_IS_SUC",
  ];
  // One attribute that isn't "True" is enough, and a missing one counts as such. With two at
  // "True" and the third absent, the controller can still join.
  return isHubController(device) && ties.some((name) => getAttributeValue(device, name) !== "True");
}

/**
 * Lets the hub's controller join the network of another controller, which the user can then name.
 */
export async function joinExistingNetwork(ended: AbortSignal): Promise<void> {
  const { title, cancel, Ok: ok } = texts.devicesSection.popups.JoinExistingNetworkBeforePopup;
  const message = markup(["devicesSection", "popups", "JoinExistingNetworkBeforePopup", "message"]);
  // The signal may abort while the question is open, so it is checked again after the answer and
  // before anything is sent.
  if (!(await ask({ title, message, cancel, ok })) || ended.aborted) return;
  reportAction("devices_zWaveJoinExistingNetwork");
  // Kept outside `finish` because that can run twice: for the outcome below, and as `late`. A
  // success that comes after the time was up then closes the error message before the popup opens.
  let failure: PopupHandle | undefined;
  const finish = (result: Joined | "failed") => {
    failure?.close();
    if (result === "failed") failure = showMessage(texts.JoinExistingNetworkError);
    else welcomeHost(result);
  };
  const outcome = await runOnHub({
    send: () => withSpinner(deviceRequestManager.joinExistingNetwork),
    find: followJoin(),
    patience: joinTime,
    popup: { name: "zwaveDevicePopup" },
    abort: deviceRequestManager.abortJoinExistingNetwork,
    ended,
    late: finish,
  });
  if (outcome.kind === "done") finish(outcome.found);
  else if (outcome.kind === "timeUp") finish("failed");
  else tellRefusal(outcome);
}

/**
 * Returns a function that looks for the reports of both controllers. They come in any order, and
 * not in the same poll.
 */
function followJoin(): () => Joined | "failed" | undefined {
  // Both variables outlive a single call, since the two reports may be polls apart. Each join
  // needs a fresh finder, or it would start with the results of the one before.
  let isIncluded = false;
  let joined: Joined | undefined;
  return () => {
    for (const record of pollingRecord.getUpdatedDevices()) {
      if (isHubController(record)) {
        // A controller without this attribute gives "", which matches neither an error nor the
        // success, so the search goes on.
        const status = getAttributeValue(record, "NETWORK_JOIN_STATUS") ?? "";
        // Ends the search at once, even if the other controller has been found already.
        if (/^DongleInclusion(Security|General)Error$/.test(status)) return "failed";
        // Once true, this stays true, whatever status a later poll brings.
        isIncluded ||= status === "DongleSuccessfullyIncluded";
      } else if (isHost(record)) joined = { host: record, ...findKeyTrouble(record) };
    }
    // The host is needed in every case. If poll 1 brings a host without key trouble, the result is
    // `undefined`; if poll 2 then brings "DongleSuccessfullyIncluded", the stored host is
    // returned. A host with key trouble is returned without waiting for that status.
    return joined && (isIncluded || joined.partial || joined.security) ? joined : undefined;
  };
}

const isHost = (record: DeviceRecord) =>
  record.Type === codes.deviceTypes.ZWave &&
  record.Id === 1 &&
  (getAttributeValue(record, "GENERIC_DEVICE_TYPE") ?? "").includes("CONTROLLER");

function findKeyTrouble(host: DeviceRecord): Omit<Joined, "host"> {
  // Lower case makes the comparisons below independent of how the status is capitalised. A missing
  // status becomes "" and yields no trouble.
  const status = getAttributeValue(host, "SECURITY_STATUS")?.toLowerCase() ?? "";
  if (status === "securityfailed") return { partial: true };
  return ["4", "devicelearningprocesspartiallysucceeded"].includes(status)
    ? { security: true }
    : {};
}

function welcomeHost({ host, ...trouble }: Joined): void {
  // `void` because the popup's callback doesn't wait for the renaming.
  const nameHost = (answer: { deviceName: string }) => void rename(host, answer.deviceName);
  openPopup("addDeviceSuccessPopup", nameHost, undefined, {
    deviceName: host.Name,
    deviceTypeName: getText("ZWave"),
    showRenameDeviceName: true,
    isJoin: true,
    enableRename: true,
    ...trouble,
  });
}

async function rename(host: DeviceRecord, name: string): Promise<void> {
  // The popup holds a polled record, but the request needs the managed device. If there is none
  // with this serial number, the name is dropped silently.
  const device = devicesManager.getDeviceBySerial(host.serialNumber);
  if (!device) return;
  const { invalidDevice } = texts.devicesSection.popups;
  // Called before the request, since the user may have moved to another screen by the time the
  // reply is there.
  const { goTo } = fromHere();
  const outcome = await withSpinner(() => deviceRequestManager.renameDevice(device, name));
  // The result isn't used: `#controls` opens after a refusal, too.
  isDone(outcome, { DuplicateDeviceName: invalidDevice });
  goTo("#controls");
}
