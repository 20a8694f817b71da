import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { errorManager } from "./error_manager";

const shown: string[] = [];
PubSubService.subscribe("openPopup", ({ options }) => shown.push(options?.modelParams.message));
PubSubService.subscribe("openToast", (text) => shown.push(`toast: ${text}`));
beforeEach(() => {
  shown.length = 0;
  location.hash = "#dashboard";
});

test("the default message comes first, then whoever registered for the code", () => {
  const listener = new Vent();
  const handler = vi.fn(() => void shown.push("handler"));
  errorManager.registerHandler(codes.errors.UnkownError, listener, handler);
  errorManager.triggerError(codes.errors.UnkownError, "https://…/Commands/invokeAPI", "Arm");
  expect(shown).toEqual(["Unknown error occurred (401). Please try again later.", "handler"]);
  listener.stopListening();
  errorManager.triggerError(codes.errors.UnkownError);
  expect(handler).toHaveBeenCalledTimes(1);
});

test.each([
  ["a server that can't be reached", {}, "", "Check your internet connection and try again"],
  ["an HTTP error", { status: 500 }, "", "Check your internet connection and try again (500)"],
  [
    "a lost registration",
    {},
    "AddNewUserToNewPanel",
    "Hub registration failed. Contact customer support.",
  ],
])("says what happened for %s", (_what, failure, method, message) => {
  errorManager.triggerGeneralError(failure, "", method);
  expect(shown).toEqual([message]);
});

test("a plan's refusal makes the next poll a full one and shows nothing of its own", () => {
  const full = vi.fn();
  errorManager.on("removeLastUpdateTime", full);
  errorManager.triggerError(codes.errors.ActionInvalidByServicePackage);
  expect(full).toHaveBeenCalledTimes(1);
  expect(shown).toEqual([]);
});

test("reports the failed results of the last few commands, each once", () => {
  errorManager.setLastGuid("first");
  errorManager.setLastGuid("second");
  const results = [
    { commandId: "second", commandCode: 0 },
    { commandId: "first", commandCode: 2 },
    { commandId: "somebody else's", commandCode: 17 },
  ];
  errorManager.setUserMessages(results);
  errorManager.setUserMessages(results);
  expect(shown).toEqual(["Wrong code"]);
});

test("who waits for a command hears of its failure before the user does", () => {
  const listener = new Vent();
  listener.listenTo(errorManager, "command:failed", () => shown.push("its own"));
  errorManager.setLastGuid("learning");
  errorManager.setUserMessages([{ commandId: "learning", commandCode: 17 }]);
  expect(shown).toEqual(["its own", expect.stringContaining("Timeout for device learning")]);
  listener.stopListening();
});

test("a result that has no text of its own still says that something failed", () => {
  errorManager.setUserMessages([]);
  errorManager.setLastGuid(12);
  errorManager.setUserMessages([{ commandId: 12, commandCode: 9999 }]);
  expect(shown).toHaveLength(1);
  expect(shown[0]).toBeTruthy();
});

test("news of an interrupted stream wait until the user looks at the camera", () => {
  errorManager.setUserMessages([]);
  errorManager.setLastGuid("stream");
  const interrupted = [{ commandId: "stream", commandCode: 29 }];
  errorManager.setUserMessages(interrupted);
  expect(shown).toEqual([]);
  location.hash = "#camera/4";
  errorManager.setUserMessages(interrupted);
  expect(shown).toHaveLength(1);
});
