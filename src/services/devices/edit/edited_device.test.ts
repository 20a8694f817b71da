import { afterEach, beforeEach, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { findHeld, useSimulatedHouse } from "@/services/devices/simulated_house";
import { editedDevice } from "./edited_device";

const house = useSimulatedHouse();

beforeEach(() => house.takeDevices());
afterEach(() => editedDevice.clearEditItemDevice());

test("edits stay with the copy of their device until they are saved or dropped", () => {
  const [door, siren] = [findHeld("Front door"), findHeld("Siren")];
  editedDevice.setEditItemOnTheSide(door.id);
  editedDevice.updateItemData({ Name: "Main door" });
  expect(editedDevice.setEditItemOnTheSide(String(door.id))?.get("Name")).toBe("Main door");
  expect(door.get("Name")).toBe("Front door");

  expect(editedDevice.setEditItemOnTheSide(siren.id)?.get("Name")).toBe("Siren");
  expect(editedDevice.isDeviceInEdit()).toBe(false);
  editedDevice.updateItemData({ Name: "Horn" });
  PubSubService.publish("resetModelData");
  expect(editedDevice.isDeviceInEdit()).toBe(false);
  expect(editedDevice.setEditItemOnTheSide(siren.id)?.get("Name")).toBe("Siren");
});

test("a device takes the edited fields, and those alone, once the server has", async () => {
  const door = findHeld("Front door");
  editedDevice.setEditItemOnTheSide(door.id);
  editedDevice.updateItemData({ Name: "Siren", chime: false });
  // Meanwhile somebody else changed the device.
  door.set({ nightPartition: true, isOpen: true });

  expect(await editedDevice.saveEditDeviceToServer()).toMatchObject({ reply: { Response: 88 } });
  expect(door.attributes).toMatchObject({ Name: "Front door", chime: true });

  editedDevice.updateItemData({ Name: "Main door" });
  const saving = editedDevice.saveEditDeviceToServer();
  expect(door.get("Name")).toBe("Front door");
  await saving;
  expect(house.simulator.sent("ModifyDevice").at(-1)).toMatchObject({ partition: 6, chime: false });
  expect(door.attributes).toMatchObject({ Name: "Main door", chime: false, isOpen: true });
});

test("a lock sensor is asked for its settings once they are saved", async () => {
  const sensor = findHeld("LOCK SENSOR-2");
  const copy = editedDevice.setEditItemOnTheSide(sensor.id) as ZwaveLockSensor;
  editedDevice.updateItemData({
    modifyDeviceParameters: { ...copy.getSettings(), reportingInterval: 30 },
  });
  await editedDevice.saveEditDeviceToServer();
  expect(house.simulator.requests.map(({ path }) => path)).toEqual([
    "ZolDevices/ModifyDevice",
    "ZWaveDevices/ExecuteActions",
  ]);
  expect(house.simulator.requests[0]?.body.modifyDeviceParameters).toEqual({
    lockedPosition: "Horizontal",
    reportingInterval: 30,
    ledIndication: 1,
    deviceType: "ZWaveController",
    zwaveDeviceType: "LockSensor",
    deviceName: "LOCK SENSOR-2",
  });
  await house.takeDevices();
  const held = findHeld("LOCK SENSOR-2");
  expect(held).toBeInstanceOf(ZwaveLockSensor);
  expect((held as ZwaveLockSensor).getReportingInterval()).toBe(30);
});
