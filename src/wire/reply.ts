/** A number or the same digits as text: the server uses both. Compare with `sameId`. */
export type Id = number | string;

/** ISO date-time in UTC, ending in "Z". */
export type Time = string;

/** Text that holds JSON. */
export type JsonText = string;

/** What every reply has. `Response` 0 means done, any other value is a failure code. */
export interface Reply {
  Response: number;
  /** The code's name, "OK" for 0. */
  ResponseDescription?: string;
  Value?: string | number | boolean;
}

/**
 * Reply to a hub command. The result follows in the polled `userMessages`, where `commandId` is
 * this `Value`.
 */
export interface CommandReply extends Reply {
  Value?: string | number;
}

/** Reply whose `Response` may be 0 although the request failed. `Value` says whether it worked. */
export interface FlagReply extends Reply {
  Value?: boolean;
}

/** The account fields that most bodies begin with. `userName` is the account's e-mail address. */
export interface Account {
  userName: string;
  password: string;
}

/** `panelId` is the current hub, or the hub or repeater that the device belongs to. */
export interface HubAccount extends Account {
  panelId: Id;
}

/** Like `HubAccount`, for requests that send the hub's id as a number. */
export interface NumericHubAccount extends Account {
  panelId: number;
}

/** Like `HubAccount`, for requests that call the account's name `email`. */
export interface EmailHubAccount {
  email: string;
  password: string;
  panelId: Id;
}
