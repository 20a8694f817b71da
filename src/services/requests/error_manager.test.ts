/*
 * Checks which messages reach the user, and in what order, when requests or hub commands fail. The
 * tests drive the one shared errorManager and read the popups and toasts that it publishes on the
 * bus. Remembered commands and stored hub results carry over from test to test, so some tests
 * clear the results first.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { errorManager } from "./error_manager";

const shown: string[] = [];
PubSubService.subscribe("openPopup", ({ options }) => shown.push(options?.modelParams.message));
PubSubService.subscribe("openToast", (text) => shown.push(`toast: ${text}`));
// The subscribers above hold on to this very array, so it is emptied in place. The hash is reset
// because some messages depend on the current screen.
beforeEach(() => {
  shown.length = 0;
  location.hash = "#dashboard";
});

test("an error's default message is shown before the handlers registered for its code are called", () => {
  const listener = new Vent();
  const handler = vi.fn(() => void shown.push("handler"));
  errorManager.registerHandler(codes.errors.UnkownError, listener, handler);
  // The method name "Arm" determines the number 401 in the expected text.
  errorManager.triggerError(codes.errors.UnkownError, "https://…/Commands/invokeAPI", "Arm");
  expect(shown).toEqual(["Unknown error occurred (401). Please try again later.", "handler"]);
  // Removes the handler through its listener, so the second error leaves its call count at 1.
  listener.stopListening();
  errorManager.triggerError(codes.errors.UnkownError);
  expect(handler).toHaveBeenCalledTimes(1);
});

test.each([
  [
    "if the server can't be reached, the user is asked to check the connection",
    {},
    "",
    "Check your internet connection and try again",
  ],
  [
    "after an HTTP error, the message contains its status",
    { status: 500 },
    "",
    "Check your internet connection and try again (500)",
  ],
  [
    "after a failed registration, the user is asked to contact customer support",
    {},
    "AddNewUserToNewPanel",
    "Hub registration failed. Contact customer support.",
  ],
])("%s", (_title, failure, method, message) => {
  // The status is checked before the method name, so 500 gives the connection text with "(500)"
  // added; without a status, the method name selects the registration text.
  errorManager.triggerGeneralError(failure, "", method);
  expect(shown).toEqual([message]);
});

test("if the service plan forbids an action, the next poll is a full one, and no general message is shown", () => {
  const full = vi.fn();
  errorManager.on("removeLastUpdateTime", full);
  // This code has no default message, but it still triggers "removeLastUpdateTime" after its own
  // event.
  errorManager.triggerError(codes.errors.ActionInvalidByServicePackage);
  expect(full).toHaveBeenCalledTimes(1);
  expect(shown).toEqual([]);
});

test("only failures of the user's own commands are shown, each once, even if several polls report them", () => {
  errorManager.setLastGuid("first");
  errorManager.setLastGuid("second");
  // "second" succeeded with code 0, here as text, and the last id was never passed to setLastGuid.
  // That leaves "first" as the one failure to show.
  const results = [
    { commandId: "second", commandCode: "0" },
    { commandId: "first", commandCode: "2" },
    { commandId: "somebody else's", commandCode: 17 },
  ];
  errorManager.setUserMessages(results);
  // The first pass has already forgotten "first", so the same report adds nothing.
  errorManager.setUserMessages(results);
  expect(shown).toEqual(["Wrong code"]);
});

test("a listener that waits for a command hears of its failure before the user sees a message", () => {
  const listener = new Vent();
  listener.listenTo(errorManager, "command:failed", () => shown.push("its own"));
  errorManager.setLastGuid("learning");
  errorManager.setUserMessages([{ commandId: "learning", commandCode: 17 }]);
  expect(shown).toEqual(["its own", expect.stringContaining("Timeout for device learning")]);
  listener.stopListening();
});

test.each([
  ["with an unknown code", 9999],
  ["since the house is armed", 45],
])("a general message is shown if a command fails %s", (_why, commandCode) => {
  // setLastGuid compares a new id with the stored results at once, so results left by an earlier
  // test are cleared beforehand.
  errorManager.setUserMessages([]);
  errorManager.setLastGuid(commandCode);
  errorManager.setUserMessages([{ commandId: commandCode, commandCode }]);
  expect(shown).toEqual(["Unknown error occurred. Please try again later."]);
});

test("the message about an interrupted video stream is shown only on a camera's screen", () => {
  errorManager.setUserMessages([]);
  errorManager.setLastGuid("stream");
  const interrupted = [{ commandId: "stream", commandCode: 29 }];
  // On the dashboard this result is skipped before the command is forgotten. That is why the
  // identical report can still open a message once the hash contains "camera".
  errorManager.setUserMessages(interrupted);
  expect(shown).toEqual([]);
  location.hash = "#camera/4";
  errorManager.setUserMessages(interrupted);
  expect(shown).toHaveLength(1);
});
