import { type DeviceLike, getAttributeValue } from "@/lib/zwave_util";

interface ReportedParameter {
  parameterNumber: number;
  /** Bytes, the highest first. */
  configurationValue: number[];
}

/** Returns the parameters that a device reported last, or none if there is no readable report. */
export function readConfigurationReport(device: DeviceLike): ReportedParameter[] {
  return readReport(device, "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT");
}

/** Reads an attribute that holds a list as JSON text. Returns an empty list if it can't be read. */
export function readReport<Entry>(device: DeviceLike, name: string): Entry[] {
  try {
    const report: unknown = JSON.parse(getAttributeValue(device, name) ?? "[]");
    return Array.isArray(report) ? report : [];
  } catch {
    return [];
  }
}
