import { type DeviceLike, getAttributeValue } from "@/lib/zwave_util";

interface ReportedParameter {
  parameterNumber: number;
  /** Bytes, the highest first. */
  configurationValue: number[];
}

/** The parameters that a device reported last; none when there is no report that can be read. */
export function readConfigurationReport(device: DeviceLike): ReportedParameter[] {
  return readReport(device, "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT");
}

/** An attribute that holds a list as JSON text. */
export function readReport<Entry>(device: DeviceLike, name: string): Entry[] {
  try {
    const report: unknown = JSON.parse(getAttributeValue(device, name) ?? "[]");
    return Array.isArray(report) ? report : [];
  } catch {
    return [];
  }
}
