import type { Account, EmailHubAccount, Id, JsonText, Reply } from "./reply";

/** An entry of the hub's history. */
export interface EventRecord {
  EventCodeId: number;
  /** JSON or plain text, depending on `EventCodeId`. */
  AdditionalData: string | null;
  /** "" none, "#{t}AssistantUser" a technician, "{deleted_user}…" a removed user. */
  UserName: string;
  UserId: Id;
  /** The clip that belongs to the event. */
  ImageGroupId: Id | null;
  PanelHierarchyType?: number;
  PanelName?: string;
  Header: {
    /** The hub's local time. The app reads it as if it were UTC. */
    LocalTime: string;
    /** Its first digits are the milliseconds since 1970. */
    Time: string;
    DeviceType: number;
    SubDeviceType: number;
    DeviceLabel: string | null;
    IsZwaveDongleDevice: boolean;
  };
}

/** The content of the reply's `Events`: groups of one event each, newest first. */
export type EventGroups = { Events: EventRecord[] }[];

export interface EventsBody extends EmailHubAccount {
  methodToInvoke: "GetEventsHistory";
  numberOfEvents: number;
  /** Codes joined by ",". */
  eventTypeList: string;
  /** `PkId`s joined by ",", or one as a number. */
  deviceNameList?: Id;
  /** "YYYY-MM-DD", as is `toDate`, the day after the last one. */
  fromDate?: string;
  toDate?: string;
}

export interface EventsReply extends Reply {
  /** Holds `EventGroups`. */
  Events?: JsonText;
}

/** `cameraId` is the device's `Id`. */
export interface StartVideoBody extends Account {
  panelId: Id;
  cameraId: number;
}

interface GetVideoBody extends Account {
  panelId: Id;
  /** The event's `ImageGroupId`. */
  videoId: Id;
}

export interface StopVideoBody extends EmailHubAccount {
  methodToInvoke: "StopVideo";
  cameraId: number;
}

export interface SendVideoBody extends EmailHubAccount {
  methodToInvoke: "SendVideoViaEmail";
  toEmailAddress: string;
  emailSubject: string;
  emailBody: string;
  attachmentName: string;
  /** The event's `ImageGroupId`. */
  videoSessionId: Id;
}

export interface EventRequests {
  "Events/InvokeApi": { body: EventsBody; reply: EventsReply };
}

/** Requests that return a stream of pictures. The header `Command-Result` holds their `Reply`. */
export interface StreamRequests {
  "Video/StartVideo": StartVideoBody;
  "Video/GetVideo": GetVideoBody;
}
