import type { Account, NumericHubAccount, Reply, Time } from "./reply";

/** The outside services that a hub is connected to. */
export interface ExternalParties {
  /** `Home` is missing while no home is connected. */
  Nest?: { Home?: { NestName: string; AwayState: "Home" | "Away" | "AutoAway" } };
  Cameramanager?: {
    Account: CloudCameraAccount;
    ServicePackage: {
      Id: number;
      Name: string;
      StorageHours: number;
      MaximumNrCameras: number;
    };
  };
  /** Pattern for the ids of new HD cameras. */
  Provision?: { UidRegex: string };
}

interface CloudCameraAccount {
  Email: string;
  Password: string;
  UserId: string;
  SessionId: string;
}

export interface CloudCameraSession {
  UserId: string;
  SessionId: string;
  ServerIp: string;
  HttpsPort: number;
  HttpPort: number;
}

export interface NestHome {
  NestId: string;
  NestName: string;
}

/**
 * The user's homes if the server already has a token for them, otherwise the data for the sign-in
 * page.
 */
export interface ExternalPartySettings {
  Homes?: NestHome[];
  ApiAuthorizationCodeUrl?: string;
  ApiAccessTokenUrl?: string;
  ClientId?: string;
  ClientSecret?: string;
  RedirectUrl?: string;
}

export type ConnectDetails =
  | {
      ExternalPartyConnectType: "NestToken";
      AccessToken: string;
      ExpiresIn: string | number;
      /** "YYYY-MM-DD hh:mm:ss". */
      ReceivedTime: string;
    }
  | { ExternalPartyConnectType: "NestHome"; HomeId: string; HomeName: string }
  | {
      ExternalPartyConnectType: "ProvisionCamera";
      CameraUid: string;
      /** Encrypted, like the password. */
      CameraUserName: string;
      CameraPassword: string;
      CameraMacAddress: string;
    }
  | { ExternalPartyConnectType: "CameramanagerRegister" | "CameramanagerLogin" }
  | { ExternalPartyConnectType: "CameramanagerPing"; SessionId: string };

export interface ConnectReply extends Reply {
  ExternalPartyConnectDetails?: {
    Homes?: NestHome[];
    Account?: Partial<CloudCameraAccount & CloudCameraSession>;
  };
}

export type NestCommand =
  | { CommandType: "HomeState"; HomeState: "Home" | "Away" }
  | {
      CommandType: "Hvac";
      NestDeviceId: string;
      HvacMode: "Heat" | "Cool" | "HeatCool" | "Off";
    }
  | { CommandType: "Fan"; NestDeviceId: string; FanTimerActive: boolean }
  | {
      CommandType: "Temperature";
      NestDeviceId: string;
      Scale: "Celsius" | "Fahrenheit";
      TemperatureValue?: number;
      TemperatureLowValue?: number;
      TemperatureHighValue?: number;
    };

type ControlDetails =
  | { ExternalPartyControlType: "Nest"; Commands: NestCommand[] }
  | {
      ExternalPartyControlType: "Cameramanager";
      Command: { CommandType: "ZoneStatus"; DeviceId: number; Status: "Custom" | "Private" };
    };

export interface ExternalPartyRequests {
  "ExternalDevices/GetExternalPartySettings": {
    body: NumericHubAccount & { ExternalParty: { ExternalPartyType: "Nest" } };
    reply: Reply & { ExternalPartySettings?: ExternalPartySettings };
  };
  "ExternalDevices/ExternalPartyConnect": {
    body: NumericHubAccount & { ExternalPartyConnectDetails: ConnectDetails };
    reply: ConnectReply;
  };
  "ExternalDevices/ExternalPartyDisconnect": {
    body: NumericHubAccount & {
      ExternalPartyDisconnectDetails:
        | { ExternalPartyDisconnectType: "Nest" }
        | { ExternalPartyDisconnectType: "ProvisionCamera"; DeviceId: number };
    };
    reply: Reply;
  };
  "ExternalDevices/ExternalPartyControl": {
    body: NumericHubAccount & { ExternalPartyControlDetails: ControlDetails };
    reply: Reply;
  };
  "ExternalDevices/ExternalPartyDelete": {
    body: NumericHubAccount & {
      ExternalPartyDeleteDetails: { ExternalPartyDeleteType: "Cameramanager"; DeviceId: number };
    };
    reply: Reply;
  };
  "ExternalDevices/ExternalPartyUpgrade": {
    body: NumericHubAccount & {
      ExternalPartyUpgradeDetails: { ExternalPartyUpgradeType: "Cameramanager"; DeviceId: number };
    };
    reply: Reply;
  };
  "ExternalDevices/ExternalPartyRefresh": {
    body: NumericHubAccount & {
      ExternalPartyRefreshDetails: { ExternalPartyRefreshType: "Cameramanager"; DeviceId?: number };
    };
    reply: Reply;
  };
  "ExternalDevices/ExternalPartyGetRecordings": {
    body: NumericHubAccount & {
      ExternalPartyGetRecordingsDetails: {
        ExternalPartyGetRecordingsType: "Cameramanager";
        DeviceId?: number;
        /** With milliseconds. */
        RecTime?: Time;
      };
    };
    reply: Reply & { ExternalPartyRecordings?: { Recordings: unknown[] } };
  };
  /** Sent to the server's second API, "ORX.Activity.API". */
  "ifttt/login": { body: Account; reply: Partial<Reply> & { access_token?: string } };
}
