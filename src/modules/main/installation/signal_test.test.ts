/*
 * Checks that a signal test ends with exactly one callback, even if another answer comes later. No
 * popup is shown: the test catches the `openPopup` message and calls its callbacks itself, and
 * aborting the controller plays the part of the screen being removed.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { Device } from "@/services/devices/device";
import { testSignal } from "./signal_test";

type Step = "acceptCb" | "cancelCb" | "leave";

test.each<[string, Step[], string[]]>([
  ["`leave` if the user leaves", ["leave"], ["left"]],
  ["`accept` if the user accepts the device and then leaves", ["acceptCb", "leave"], ["accepted"]],
  ["`refuse` if the user refuses the device and then leaves", ["cancelCb", "leave"], ["refused"]],
  // The message that the device has no connection stays open after the test, and calls `cancelCb`
  // later.
  ["`leave` if the device is refused after the user has left", ["leave", "cancelCb"], ["left"]],
])("of its callbacks, a signal test calls only %s", (_, steps, expected) => {
  let popup: OpenPopupMessage | undefined;
  const { remove } = PubSubService.subscribe("openPopup", (message) => {
    popup = message;
  });
  const screen = new AbortController();
  const ends: string[] = [];
  const answers = {
    accept: () => ends.push("accepted"),
    refuse: () => ends.push("refused"),
    leave: () => ends.push("left"),
  };
  const request = vi.fn(async () => undefined);
  // The stub records the request that keeps the screen on. It's only needed while `testSignal`
  // starts, so it's taken away before the steps run.
  vi.stubGlobal("navigator", { wakeLock: { request } });
  testSignal(new Device(), answers, screen.signal);
  expect(request).toHaveBeenCalledWith("screen");
  vi.unstubAllGlobals();
  for (const step of steps) {
    if (step === "leave") screen.abort();
    else popup?.[step]?.();
  }
  // Comparing the whole list also catches a second callback, not just a wrong one.
  expect(ends).toEqual(expected);
  remove();
});
