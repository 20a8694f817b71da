/*
 * Lets a user of a simulated Android phone stay, leave or get locked out between the call of
 * `whileInFront` and the answer of the function it returns. The phone's events reach the app
 * through `watchLeaving`, and the PIN prompt comes from the blocking layer's manager. All cases
 * share both, so each one has to tidy up after itself.
 */
import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { leaveHere } from "@/lib/screen_router";
import { watchLeaving } from "@/platform/app_life";
import { pretendPhone } from "@/testing/pretend_phone";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";
import { whileInFront } from "./in_front";

const phone = pretendPhone({ platform: "android" });
watchLeaving();
blockingLayerPopupManager.start(blockingPopups);

const glanceAway = () => {
  phone.pause();
  phone.resume();
};
const closeDialog = () => {
  phone.emit("App", "pause");
  phone.emit("App", "resume");
};
/** Android says that the app is paused, and only later that the user has left it. */
const beginToLeave = () => {
  phone.emit("App", "pause");
  setTimeout(() => phone.emit("App", "appStateChange", { isActive: false }), 50);
};
const lock = () =>
  PubSubService.publish("openBlockingLayerPopup", { popupName: "askPincode", options: {} });

test.each([
  ["opens if the user has stayed", () => {}, true],
  ["opens after a dialog of the phone", closeDialog, true],
  ["doesn't open once the user has left the screen", leaveHere, false],
  ["doesn't open once the user has left the app, not even after the return", glanceAway, false],
  ["doesn't open over a PIN prompt", lock, false],
  ["doesn't open while the user is leaving the app", beginToLeave, false],
])("a web page that has waited for an answer %s", async (_what, act, opens) => {
  // Must come before `act`: only what happens after this call counts as leaving.
  const isInFront = whileInFront();
  act();
  expect(await isInFront()).toBe(opens);
  // Without this, the prompt that `lock` opens would still be found in the next case.
  blockingLayerPopupManager.closeAllPrompts();
});
