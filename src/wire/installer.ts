import type { HubAccount, Reply, Time } from "./reply";

/** Installer mode and signal test of a hub or a repeater. */
export interface InstallationInfo {
  panelId: number;
  IsInInstallationMode: boolean;
  IsInSignalStrengthTest: boolean;
  SecondsRemainingTillEndOfInstallation: number;
  SecondsRemainingTillEndOfSignalStrengthTest: number;
  InstallationStartDate: Time | null;
  /** The device whose batteries were just put in. */
  LastPoweredUpDevicePkId: number | null;
  SignalStrengthTestDevicePkId: number | null;
  InstallationProcessDevicePkId: number | null;
}

export interface InstallationReport {
  devices: {
    devicePkId: number;
    deviceId: number;
    deviceType: number;
    Name: string;
    rfLevel?: number;
    batteryLevel: number | null;
    isExisting: boolean;
  }[];
  installationEndDate: Time;
}

/** `deviceId` is the `PkId` in all of these. */
export interface InstallerRequests {
  "Panels/SetPanelInstallationMode": { body: HubAccount & { active: boolean }; reply: Reply };
  "Panels/ExtendPanelInstallationMode": { body: HubAccount; reply: Reply };
  "Panels/SignalStrengthTest": { body: HubAccount & { deviceId: number }; reply: Reply };
  "Panels/DeviceInstallationCompleted": {
    body: HubAccount & { deviceId: number; includeInReport: boolean };
    reply: Reply;
  };
  "Panels/SetDeviceCurrentlyInInstallationProcess": {
    body: HubAccount & { deviceId: number };
    reply: Reply;
  };
  "Panels/GetInstallationReport": {
    body: HubAccount;
    reply: Reply & { installationReportData?: InstallationReport };
  };
  "Panels/SendInstallationReport": {
    body: HubAccount & { destination: "ServiceCenter" };
    reply: Reply;
  };
}
