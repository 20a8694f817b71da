import { PubSubService } from "@/base/bus";
import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { openPopup } from "@/lib/popups";
import { generateRandomString } from "@/lib/texts";
import { waitUnless } from "@/lib/wait";
import type { CameraLogin } from "@/platform/plugin_actions";
import { keepScreenOn } from "@/platform/screen";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { isAccepted } from "@/services/requests/sync";
import { untilSessionEnds } from "@/services/session/lifetime";
import {
  builtAs,
  clockOfPhone,
  connections,
  disconnectCameras,
  encipherLogin,
  runCameraPlugin,
} from "./hd_camera_access";
import { tellAddingRefusal, tellCameraFailure } from "./hd_camera_messages";
import { isHDCameraExistProvision } from "./hd_camera_search";

declare module "@/base/bus" {
  interface Topics {
    /** The camera has its new password and restarts. */
    ipCameraAddedResetting: undefined;
  }
}

const patience = 30_000;
/** How long the camera takes to restart, in milliseconds. The cloud can't reach it before. */
const resetTime = 10_000;
/** How long a registered camera may take to appear among the devices. */
const arrivalTime = 180_000;
const passwordLength = 15;

const { DeviceAllreadyExist, CameraUidNotAllowed } = codes.errors;

let adding: { uid: string; isWithPlugin: boolean } | undefined;

/**
 * Whether a camera is getting its password and restarting. The phone's back key does nothing
 * meanwhile.
 */
export const isAddingCamera = () => adding?.isWithPlugin === true;

export const getAddedCameraId = () => adding?.uid ?? "";

/**
 * Gives a camera its own password and registers it with the hub. Resolves to whether that
 * succeeded, and shows a message after a failure. Meanwhile the list of devices to add opens, where
 * the user names the camera once it is registered. If the screen closes before the camera has its
 * password, the camera isn't registered.
 */
export async function addCamera(
  uid: string,
  cameraMac: string,
  ended: AbortSignal,
): Promise<boolean> {
  const refusal = findRefusal(uid);
  if (refusal) {
    tellAddingRefusal(refusal);
    return false;
  }
  const session = untilSessionEnds();
  const own = { uid, isWithPlugin: true };
  adding = own;
  newDeviceChoices.set({ deviceType: "ProvisionCamera", hdCameraId: uid });
  const letScreenOff = keepScreenOn();
  const popup = openPopup("AddIpCameraManagerPopup");
  try {
    const login = await setUp(uid, cameraMac, ended);
    if (!login) return false;
    location.hash = "#controls/add";
    PubSubService.publish("ipCameraAddedResetting");
    await waitUnless(session, resetTime);
    own.isWithPlugin = false;
    return !session.aborted && (await register(login, session));
  } finally {
    letScreenOff();
    popup.close();
    if (adding === own) adding = undefined;
  }
}

function findRefusal(uid: string): number | undefined {
  const pattern = readPattern(
    externalPartyAccountsService.getExternalParties()?.Provision?.UidRegex,
  );
  if (pattern) return pattern.test(uid) ? undefined : CameraUidNotAllowed;
  return isHDCameraExistProvision(uid) ? DeviceAllreadyExist : undefined;
}

/** Returns `undefined` for a pattern that can't be read. */
function readPattern(text: string | undefined): RegExp | undefined {
  try {
    return text ? new RegExp(text) : undefined;
  } catch {
    return undefined;
  }
}

type NewLogin = CameraLogin & { cameraMac: string };

async function setUp(
  cameraId: string,
  cameraMac: string,
  ended: AbortSignal,
): Promise<NewLogin | undefined> {
  connections.endOnPause = false;
  const outcome = await runCameraPlugin(
    "addCamera",
    {
      ...builtAs(),
      cameraId,
      cameraMac,
      cameraUsername: runtimeService.get("provisionCameraDefaultUsername") ?? "",
      cameraPassword: runtimeService.get("provisionCameraDefaultPassword") ?? "",
      cameraNewPassword: generateRandomString(passwordLength),
      ...clockOfPhone(),
    },
    { limit: patience, ended },
  );
  connections.endOnPause = true;
  if (outcome.kind === "done") return outcome.result;
  newDeviceChoices.clear();
  if (outcome.kind === "timeUp") disconnectCameras();
  if (outcome.kind !== "left") {
    tellCameraFailure("addCamera", outcome.kind === "failed" ? outcome.error : undefined);
  }
  return undefined;
}

async function register({ cameraMac, ...login }: NewLogin, session: AbortSignal): Promise<boolean> {
  const credentials = await encipherLogin(login);
  // Otherwise the request would go to the hub of the new session.
  if (session.aborted) return false;
  const outcome = await externalPartyAccountsService.externalPartyConnect(
    {
      ExternalPartyConnectType: "ProvisionCamera",
      CameraUid: login.cameraId,
      ...credentials,
      CameraMacAddress: cameraMac,
    },
    { timeout: patience - resetTime },
  );
  if (session.aborted) return false;
  if (isAccepted(outcome)) {
    return waitForArrival(login.cameraId, session);
  }
  tellAddingRefusal(outcome.kind === "reply" ? outcome.reply.Response : undefined, outcome);
  return false;
}

async function waitForArrival(uid: string, session: AbortSignal): Promise<boolean> {
  const isThere = () => isHDCameraExistProvision(uid);
  const over = new AbortController();
  const end = () => over.abort();
  const listener = new EventBase();
  listener.listenTo(devicesManager, "add change:Uid reset", () => isThere() && end());
  session.addEventListener("abort", end, { once: true });
  if (!isThere()) await waitUnless(over.signal, arrivalTime);
  listener.stopListening();
  if (session.aborted) return false;
  if (!isThere()) tellCameraFailure("addCamera");
  return isThere();
}
