/*
 * Finds cloud cameras near the phone through a plugin, and adds one of them to the hub's account.
 * Both jobs need a login first. Adding stops the search, lets the plugin set up the camera, asks
 * the server for a refresh and then watches the device list until an unknown camera becomes
 * active. `search` and `adding` hold the controllers of the latest runs, so a new run ends the one
 * before it, and the end of the session ends both.
 */
import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { fromHere } from "@/lib/screen_router";
import { onPause } from "@/platform/app_life";
import type { FoundCloudCamera } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getHDCameraAlphaNumericMacAddress } from "@/services/devices/questions";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { type PluginOutcome, runPlugin } from "@/services/phone/plugin_call";
import { runtimeService } from "@/services/phone/runtime_service";
import { untilSessionEnds } from "@/services/session/lifetime";
import { cameramanagerAccountService } from "./cameramanager_account_service";
import { isLoggedIn } from "./cloud_session";
import { tellWizardFailure } from "./wizard_messages";

const plugin = "CameramanagerPlugin";
/**
 * How long adding a camera may take, in milliseconds. The back key does nothing meanwhile, which
 * must end even if the camera never answers.
 */
const patience = 180_000;

const { Active, Pending } = codes.deviceAddStatusCodes;

let search = new AbortController();
let adding = new AbortController();

/**
 * Searches for cloud cameras near the phone and calls `found` with each, until the search fails or
 * is stopped.
 */
export async function startSniffer(
  found: (camera: FoundCloudCamera) => void,
): Promise<PluginOutcome<FoundCloudCamera>> {
  // Called before the first await, so that it belongs to the moment of the call. Another screen
  // may be open once the login is done.
  const { goBack } = fromHere();
  if (!(await isLoggedIn())) {
    goBack();
    return { kind: "left" };
  }
  // This comes after the login check, so a call that can't log in leaves a running search alone.
  search.abort();
  search = new AbortController();
  const session = untilSessionEnds();
  const pause = onPause(() => void stopSniffer());
  const outcome = await runPlugin(
    plugin,
    "startSniffer",
    { cloudCameraFilter: runtimeService.get("cameramanagerCloudCameraFilterEnabled") === true },
    {
      ended: search.signal,
      // Returning false keeps the call open after an answer, so one search can report many
      // cameras.
      isAwaited(camera) {
        found(camera);
        return false;
      },
    },
  );
  pause.remove();
  // The end of the session ends the wait above, but the plugin still has to be told to stop
  // searching.
  if (session.aborted) void stopSniffer();
  return outcome;
}

async function stopSniffer(): Promise<void> {
  search.abort();
  const outcome = await runPlugin(plugin, "stopSniffer", undefined, { isQuiet: true });
  // A failure without a code, or with the code 0, shows no message.
  const code = outcome.kind === "failed" && readFailure(outcome.error).code;
  if (code) tellWizardFailure(code);
}

/**
 * "failed" has no code if the time ran out. "left" means that there was no login, or that a newer
 * run or the end of the session ended this one.
 */
type AddingOutcome =
  | { kind: "added"; camera: Device }
  | { kind: "failed"; code?: number }
  /** The camera has a password that the app doesn't know. */
  | { kind: "resetRequired" }
  | { kind: "left" };

/** Adds a found camera to the hub's account, and waits until the cloud service has activated it. */
export async function addCamera(mac: string, isPending?: () => void): Promise<AddingOutcome> {
  const { goBack } = fromHere();
  if (!(await isLoggedIn())) return { kind: "left" };
  void stopSniffer();
  adding.abort();
  // Kept in a local constant, since a later call replaces `adding` while this one still waits.
  const own = new AbortController();
  adding = own;
  untilSessionEnds().addEventListener("abort", () => own.abort(), { once: true });
  // Noted before the plugin starts, so a camera that joins the list during the setup still counts
  // as new.
  const known = new Set(devicesManager.pluck("serialNumber"));
  const name = getHDCameraAlphaNumericMacAddress(mac);
  cameramanagerAccountService.isAddingCamera = true;
  const outcome = await runPlugin(
    plugin,
    "addCamera",
    { name, zoneName: name, mac },
    { limit: patience, ended: own.signal },
  );
  // A replaced run must not clear the flag, which now belongs to the newer run. It is cleared
  // before the wait for the activation, so it doesn't block the back key during that wait.
  if (adding === own) cameramanagerAccountService.isAddingCamera = false;
  if (own.signal.aborted || outcome.kind === "left") return { kind: "left" };
  if (outcome.kind === "timeUp") return { kind: "failed" };
  if (outcome.kind === "failed") {
    const { code, isCredentialsValidate } = readFailure(outcome.error);
    // Only an explicit false asks for a reset. If the field is missing, the failure is reported
    // with its code.
    return isCredentialsValidate === false ? { kind: "resetRequired" } : { kind: "failed", code };
  }
  void refreshAllCameras();
  const camera = await waitForNewCamera(known, own.signal, isPending);
  if (!camera) return { kind: "left" };
  goBack();
  return { kind: "added", camera };
}

const refreshAllCameras = () =>
  externalPartyAccountsService.externalPartyRefresh({ ExternalPartyRefreshType: "Cameramanager" });

/**
 * Resolves to undefined when `ended` aborts. The signal must not be aborted yet at the call,
 * because a past abort event isn't fired again; addCamera checks that just before.
 */
function waitForNewCamera(
  known: ReadonlySet<unknown>,
  ended: AbortSignal,
  isPending?: () => void,
): Promise<Device | undefined> {
  return new Promise((resolve) => {
    const listener = new EventBase();
    const end = (camera?: Device) => {
      listener.stopListening();
      resolve(camera);
    };
    // May call `isPending` more than once, as it runs at each change of the list while the camera
    // is pending.
    const checkNewDeviceUpdate = () => {
      const camera = devicesManager.models.findLast(
        (device) =>
          device.get("Type") === codes.deviceTypes.CameramanagerCamera &&
          !known.has(device.get("serialNumber")),
      );
      const status = camera?.get("AddStatus");
      if (status === Active) end(camera);
      else if (status === Pending) isPending?.();
    };
    listener.listenTo(devicesManager, "add change:AddStatus reset", checkNewDeviceUpdate);
    ended.addEventListener("abort", () => end(), { once: true });
    // The camera may have joined the list before the listener was there.
    checkNewDeviceUpdate();
  });
}

const readFailure = (error: unknown) =>
  (error ?? {}) as { code?: number; isCredentialsValidate?: boolean };
