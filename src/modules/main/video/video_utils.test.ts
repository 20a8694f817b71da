/*
 * Tests what startVideoPlayer does with a camera: open its live view or say why not. Each case of
 * the table sets the plan, the user's right and the hub's state, then expects either a new address
 * and no message, or the old address and exactly one message. The last test follows the "hub is
 * offline" popup until a poll lets it close.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { Device, type DeviceFields } from "@/services/devices/device";
import { hubState } from "@/services/hub/panel_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";
import { startVideoPlayer } from "./video_utils";

const { PhotoPir, CameramanagerCamera, ProvisionCamera } = codes.deviceTypes;
/**
 * Collects popups and toasts alike, so a case needn't say which of the two it expects. A popup
 * adds its message, a toast its whole content.
 */
const told: unknown[] = [];
PubSubService.subscribe("openPopup", ({ options }) => told.push(options?.modelParams.message));
PubSubService.subscribe("openToast", (toast) => told.push(toast));

/**
 * Each key names an action that the plan doesn't allow.
 */
const noPlan = { ComfortVideo: "" };
const noHdPlan = { ControlHdCameraDevices: "" };

beforeEach(() => {
  // Emptied in place, since the subscriptions above hold on to this very array.
  told.length = 0;
  location.hash = "#videos";
  dataModel.session.set({ username: "ann@home.example", panelId: "1" });
});

/**
 * What a case leaves out takes the normal value: a PhotoPir camera of the hub, a plan without
 * restrictions, a user with the right, and a hub that is online.
 */
interface Case {
  camera?: Partial<DeviceFields>;
  plan?: Record<string, string>;
  mayNot?: boolean;
  isOffline?: boolean;
}

test.each<[string, Case, string]>([
  ["a camera's live view opens", {}, "#camera/7"],
  ["a hub's own camera opens even if the plan has no HD cameras", { plan: noHdPlan }, "#camera/7"],
  [
    "if neither the plan nor the user's rights allow live video, the message is about the plan",
    { plan: noPlan, mayNot: true },
    "not supported on your service level",
  ],
  [
    "a user without the right to watch live video gets a message",
    { mayNot: true },
    "permissions to view live videos",
  ],
  ["a camera doesn't open while its hub is offline", { isOffline: true }, "Hub is offline"],
  [
    "a camera doesn't open while its extender is offline",
    { camera: { PanelId: 5 }, isOffline: true },
    "Extender is offline",
  ],
  [
    "a cloud camera doesn't open if the plan has no HD cameras",
    { camera: { Type: CameramanagerCamera }, plan: noHdPlan },
    "not supported",
  ],
  [
    "if a cloud camera is turned off, the message says so even if the hub is offline, too",
    {
      camera: { Type: CameramanagerCamera, ZoneProfile: "Private" },
      plan: noPlan,
      isOffline: true,
    },
    "Video Transmission is turned off",
  ],
  ["an HD camera opens only on a phone", { camera: { Type: ProvisionCamera } }, "Use the mobile"],
])("%s", (_name, { camera, plan = {}, mayNot = false, isOffline = false }, expected) => {
  panelServicePackage.set({ userRestrictedActions: plan });
  // The hub is panel 1. A camera with PanelId 5 belongs to another panel, which is why its message
  // speaks of an extender.
  hubState.set({ PanelId: 1, IsPanelOffline: isOffline });
  vi.spyOn(userManager, "canCurrentUserSeeComfortVideo").mockReturnValue(!mayNot);
  // The case's fields come last and so replace the defaults. PkId 7 is the number expected in
  // "#camera/7".
  startVideoPlayer(new Device({ PkId: 7, Type: PhotoPir, PanelId: 1, ...camera }));
  // An expected text with "#" is an address, any other is part of a message. Comparing whole
  // arrays also rules out a second message, for example about the plan as well as the right.
  if (expected.startsWith("#")) expect([location.hash, told.length]).toEqual([expected, 0]);
  else expect([location.hash, told]).toEqual(["#videos", [expect.stringContaining(expected)]]);
});

test("the message that the hub is offline closes once a poll shows that it is back", () => {
  const close = vi.fn();
  // Plays the part of the popup layer: it hands the opener a handle whose `close` can be counted.
  const opening = PubSubService.subscribe("openPopup", ({ opened }) =>
    opened?.({ close, whenGone() {} }),
  );
  const poll = (IsPanelOffline: boolean) => {
    // The state is set before "sync" is triggered, so that whoever reacts to the poll reads the
    // new one.
    hubState.set({ PanelId: 1, IsPanelOffline });
    pollingRecord.pollingModel.trigger("sync");
    return close.mock.calls.length;
  };
  panelServicePackage.set({ userRestrictedActions: {} });
  vi.spyOn(userManager, "canCurrentUserSeeComfortVideo").mockReturnValue(true);
  // The hub has to be offline before the tap, or the live view would open instead of the popup.
  poll(true);
  startVideoPlayer(new Device({ PkId: 7, Type: PhotoPir, PanelId: 1 }));
  // The calls run from left to right: a poll that still finds the hub offline closes nothing (0),
  // and the next one closes the popup once (1).
  expect([poll(true), poll(false)]).toEqual([0, 1]);
  // Otherwise this handler would go on answering popups opened later.
  opening.remove();
});
