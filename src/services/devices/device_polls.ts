import { attempt, attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import type { Collection } from "@/base/collection";
import { codes } from "@/codes";
import type { DeviceRecord } from "@/wire/devices";
import type { Device } from "./device";
import { devicesParser } from "./devices_parser";
import { SingleZwaveDevice } from "./kinds/single_zwave_device";
import { type Change, tellDeviceNews, tellZwaveNews } from "./poll_news";

declare module "@/base/bus" {
  interface Topics {
    "provision:initService": undefined;
  }
}

type Devices = Collection<Device>;

const { ProvisionCamera, SmartRepeater } = codes.deviceTypes;

/** Replaces all devices after a full poll. */
export function replaceDevices(devices: Devices, records: DeviceRecord[]): void {
  const changes = readRecords(devices, records);
  devices.reset(changes.map(({ device }) => device));
  doSideWork(devices, changes);
  devices.trigger("devices:reset", recordsOf(changes));
  if (changes.some(({ record }) => record.Type === ProvisionCamera)) {
    PubSubService.publish("provision:initService");
  }
}

/** Updates the devices after a poll that returned only what has changed. */
export function mergeDevices(
  devices: Devices,
  records: DeviceRecord[],
  deleted: DeviceRecord[],
  isAddingZwaveDevice: boolean,
): void {
  attemptEach(records, (record) => complete(devices, record));
  const reported = readRecords(devices, records);
  const changes = [...reported, ...readRecords(devices, findEndpointsToReread(devices, reported))];
  attempt(() => tellZwaveNews(changes, devices, isAddingZwaveDevice));
  attemptEach(changes, tellDeviceNews);

  for (const { device, held } of changes.filter(isExchange)) exchange(devices, held, device);
  devices.set(
    changes.map(({ device }) => device),
    { remove: false },
  );
  doSideWork(devices, changes);
  devices.trigger("updatedDevicesReceived", recordsOf(changes));
  if (deleted.length) removeDeleted(devices, deleted);
}

/** Fills in the fields that a record leaves out: they haven't changed. */
function complete(devices: Devices, record: DeviceRecord): DeviceRecord {
  return Object.assign(record, { ...devices.get(record.PkId)?.attributes, ...record });
}

/**
 * Creates the models, and copies the fields that they correct into the records, since other
 * services read the records later.
 */
function readRecords(devices: Devices, records: DeviceRecord[]): Change[] {
  const recordOf = new Map(attemptEach(records, (record) => [record.PkId, record]));
  const read = devicesParser.parseDevices([...recordOf.values()]);
  const deviceOf = new Map(read.map((device) => [device.id, device]));
  const changes = attemptEach(read, (device) => {
    const root = device.get("ParentDeviceId");
    const parent = root && (deviceOf.get(root) ?? devices.get(root));
    const record = recordOf.get(Number(device.id));
    if (!record || parent instanceof SingleZwaveDevice) return [];
    const held = devices.get(record.PkId);
    if (held && held.get("attributes") !== record.attributes) device.follow(held);
    correct(record, device);
    return [{ record, device, held }];
  });
  return changes.flat();
}

/**
 * Returns the endpoints of devices whose kind has changed, since an endpoint's kind depends on its
 * root device.
 */
function findEndpointsToReread(devices: Devices, changes: Change[]): DeviceRecord[] {
  const roots = new Set<unknown>(changes.filter(isExchange).map(({ device }) => device.id));
  if (!roots.size) return [];
  const isRead = new Set(changes.map(({ device }) => device.id));
  return devices
    .filter(({ id, attributes }) => roots.has(attributes.ParentDeviceId) && !isRead.has(id))
    .map(({ attributes }) => ({ ...attributes }) as DeviceRecord);
}

/** Whether a known device turned out to be of another kind. */
function isExchange(change: Change): change is Change & { held: Device } {
  return change.held !== undefined && change.held.constructor !== change.device.constructor;
}

/** Replaces the device's model by one of its new kind, at the same place in the list. */
function exchange(devices: Devices, held: Device, device: Device): void {
  const at = devices.indexOf(held);
  devices.remove(held);
  devices.add(device, { at });
}

function doSideWork(devices: Devices, changes: Change[]): void {
  attemptEach(changes, ({ device, held }) => {
    const isNew = held?.constructor !== device.constructor;
    devices.get(device.id)?.doSideWork(isNew, devices.models);
  });
}

function removeDeleted(devices: Devices, records: DeviceRecord[]): void {
  attemptEach(records, (record) =>
    correct(record, devicesParser.parseDeviceType(complete(devices, record))),
  );
  const gone = records.flatMap(({ PkId, Type }) => devices.where({ PkId, Type }));
  const repeaters = records.filter(({ Type }) => Type === SmartRepeater);
  const inRepeaters = repeaters.flatMap(({ serialNumber }) =>
    devices.filter((device) => device.get("PanelId") === Number(serialNumber)),
  );
  devices.remove([...gone, ...inRepeaters]);
}

function correct(record: DeviceRecord, device: Device): void {
  record.subType = device.get("subType");
  record.hasSupervisionFault = device.get("hasSupervisionFault");
}

function recordsOf(changes: Change[]): DeviceRecord[] {
  return changes.map(({ record }) => record);
}
