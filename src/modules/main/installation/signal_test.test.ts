import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { Device } from "@/services/devices/device";
import { testSignal } from "./signal_test";

type Step = "acceptCb" | "cancelCb" | "leave";

test.each<[Step[], string[]]>([
  [["leave"], ["left"]],
  [["acceptCb", "leave"], ["accepted"]],
  [["cancelCb", "leave"], ["refused"]],
  // The message that the device has no connection stays open after the test, and calls `cancelCb`
  // later.
  [["leave", "cancelCb"], ["left"]],
])("after %j the test has %j, and nothing more", (steps, expected) => {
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
  testSignal(new Device(), answers, screen.signal);
  for (const step of steps) {
    if (step === "leave") screen.abort();
    else popup?.[step]?.();
  }
  expect(ends).toEqual(expected);
  remove();
});
