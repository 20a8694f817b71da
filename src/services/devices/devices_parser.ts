import { attemptEach } from "@/base/attempt";
import { codes } from "@/codes";
import { getAttributeValue, getSubTypeByGenericType } from "@/lib/zwave_util";
import type { DeviceRecord } from "@/wire/devices";
import { Device } from "./device";
import { findModel, findRecognizedModel, kindsByType } from "./kinds";
import { ZwaveMimo } from "./kinds/zwave_mimo";
import { ZwaveMimoEndpoint } from "./kinds/zwave_mimo_endpoint";

/** Makes device models of the server's records. */
class DevicesParser {
  /** Modules met so far: a poll may bring an endpoint without its module. */
  #mimos = new Set<number>();
  /** A poll's records are asked for twice, for the devices and for the shortcuts. */
  #parsed = new WeakMap<DeviceRecord, Device>();

  /** Devices before their endpoints, in the records' order otherwise. */
  parseDevices(records: DeviceRecord[]): Device[] {
    const roots = records.filter((record) => !record.ParentDeviceId);
    const endpoints = records.filter((record) => record.ParentDeviceId);
    return attemptEach([...roots, ...endpoints], (record) => {
      const device = this.#parsed.get(record) ?? this.parseDeviceType(record);
      this.#parsed.set(record, device);
      return device;
    });
  }

  parseDeviceType(record: Partial<DeviceRecord>): Device {
    const device = new (this.#findKind(record))(record);
    if (device instanceof ZwaveMimo) this.#mimos.add(Number(record.PkId));
    else this.#mimos.delete(Number(record.PkId));
    return device;
  }

  isMimoEndpoint({ ParentDeviceId }: Partial<DeviceRecord>): boolean {
    return this.#mimos.has(Number(ParentDeviceId));
  }

  #findKind(record: Partial<DeviceRecord>): typeof Device {
    if (this.isMimoEndpoint(record)) return ZwaveMimoEndpoint;
    const recognizedType = getAttributeValue(record, "RecognizedDeviceType");
    const recognized = recognizedType && findRecognizedModel(recognizedType);
    if (recognized) return recognized;
    if (recognizedType) {
      console.log(
        `DEVICES PARSER: received unknown recognizedDeviceType attribute value: ${recognizedType}`,
      );
    }
    if (record.Type === codes.deviceTypes.ZWave) {
      return findModel(getSubTypeByGenericType(record));
    }
    return kindsByType.get(record.Type ?? 0)?.Model ?? Device;
  }
}

export const devicesParser = new DevicesParser();
