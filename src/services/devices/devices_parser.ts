import { attemptEach } from "@/base/attempt";
import { codes } from "@/codes";
import { getAttributeValue, getSubTypeByGenericType } from "@/lib/zwave_util";
import type { DeviceRecord } from "@/wire/devices";
import { Device } from "./device";
import { findModel, findRecognizedModel, kindsByType } from "./kinds";
import { ZwaveMimo } from "./kinds/zwave_mimo";
import { ZwaveMimoEndpoint } from "./kinds/zwave_mimo_endpoint";

/** Creates device models from the server's records. */
class DevicesParser {
  /**
   * The `PkId` of each module with inputs and outputs that has been parsed. A poll may return an
   * input or output without its module, and only this list tells what it belongs to.
   */
  #mimos = new Set<number>();
  /**
   * The model of each record, since a poll's records are parsed twice: for the devices and the
   * shortcuts.
   */
  #parsed = new WeakMap<DeviceRecord, Device>();

  /**
   * Returns the models in the order of their records, but all endpoints after the other devices.
   */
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
