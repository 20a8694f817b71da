import { beforeEach, expect, test } from "vitest";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getLockEvent, lockSensorTrigger, lockTrigger } from "@/services/rules/kinds/doors";
import {
  cameraAction,
  contactTrigger,
  temperatureTrigger,
} from "@/services/rules/kinds/security_devices";
import { randomAction, switchOnAction, switchTrigger } from "@/services/rules/kinds/switches";
import {
  allSirensAction,
  armModeAction,
  messageAction,
  phoneAlarmAction,
} from "@/services/rules/kinds/without_device";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { AnyDeviceTrigger, RuleAction } from "@/wire/rules";
import { actionRow, deviceTriggerRow, nameSchedule } from "./part_rows";

const house = useSimulatedHouse();
beforeEach(() => house.takeDevices());

test.each<
  [
    event: string,
    title: string,
    name: string,
    make: (device: Device) => AnyDeviceTrigger | undefined,
  ]
>([
  ["a closed door", "Open/Close", "Front door", (door) => contactTrigger.make(door, true)],
  [
    "a low temperature at a door",
    "Temperature",
    "Front door",
    (door) => temperatureTrigger.make(door, { isLower: true, value: 5 }),
  ],
  [
    "a locked door",
    "Door Locked/Unlocked",
    "Front door lock",
    (lock) => lockTrigger.make(lock, true),
  ],
  [
    "a switch that is turned on",
    "Z-Wave Action",
    "Garden lights",
    (lights) => switchTrigger.make(lights, true),
  ],
  [
    "a dimmer that is turned off",
    "Switch Action",
    "Dining table",
    (dimmer) => switchTrigger.make(dimmer, false),
  ],
  [
    "a lock sensor that reports a locked door",
    "Locked",
    "LOCK SENSOR-2",
    (sensor) => lockSensorTrigger.make(sensor, getLockEvent(sensor, true)),
  ],
  [
    "a lock sensor that reports an unlocked door",
    "Unlocked",
    "LOCK SENSOR-2",
    (sensor) => lockSensorTrigger.make(sensor, getLockEvent(sensor, false)),
  ],
])('in a rule triggered by %s, the trigger is called "%s"', (_event, title, name, make) => {
  const trigger = make(findHeld(name)) as AnyDeviceTrigger;
  expect(deviceTriggerRow(trigger)).toMatchObject({ title, note: name, isMissing: false });
});

test('the kind of a rule\'s schedule is shown in words, such as "Day/Time (Specific)"', () => {
  expect(nameSchedule("a1")).toBe("Day/Time (Specific)");
  expect(nameSchedule("a4")).toBe("Week/Day/Time (Defined duration)");
});

test('a rule\'s action names its device, or says "MISSING DEVICE" if the device was removed', () => {
  const lights = findHeld("Garden lights");
  const on = switchOnAction.make(lights, 125) as RuleAction;
  const place = `actions/devices/c11/${lights.id}/116`;
  expect(actionRow(on)).toMatchObject({ note: "(2H:5m)  Garden lights", place });
  expect(actionRow(armModeAction("nightMode"))).toMatchObject({ title: "Arm", note: "Night Arm" });
  expect(actionRow(messageAction.make("x".repeat(40))).note).toHaveLength(30);
  expect(actionRow(allSirensAction.make())).toMatchObject({ note: "All sirens", isMissing: false });
  const parts = [allSirensAction.make(), phoneAlarmAction.make(), messageAction.make("Wet")];
  const film = cameraAction.make(findHeld("Hall camera")) as RuleAction;
  expect([...parts, film].map((part) => actionRow(part).place)).toEqual([
    undefined,
    undefined,
    "actions/devices/c12",
    "actions/devices/c8",
  ]);

  const withoutText = { ...phoneAlarmAction.make(), CaptionMessage: undefined };
  expect(actionRow(withoutText)).toMatchObject({ title: "Wake up alarm on device" });

  // The output of another device has the same `Id`.
  for (const device of [lights, findHeld("MIMO-4-3")]) device.set({ Id: 77 });
  const random = randomAction.make(lights) as RuleAction;
  expect(actionRow(random)).toMatchObject({ note: "Garden lights", isMissing: false });
  devicesManager.remove(lights);
  for (const action of [on, random]) {
    expect(actionRow(action)).toMatchObject({ note: "MISSING DEVICE", isMissing: true });
  }
});
