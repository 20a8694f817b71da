/*
 * Types the requests that arm and disarm a hub or stop its sirens. The literal in `methodToInvoke`
 * tells the first three bodies apart, while `ArmingRequests` ties an endpoint's path to its body
 * and reply.
 */
import type { EmailHubAccount, Id, NumericHubAccount, Reply } from "./reply";

export interface ArmBody extends EmailHubAccount {
  methodToInvoke: "Arm";
  phoneType: string;
  /** 0 away, 1 day, 2 night. */
  partition: number;
  isForced: 0 | 1;
}

export interface DisarmBody extends EmailHubAccount {
  methodToInvoke: "Disarm";
  phoneType: string;
}

export interface StopSirensBody extends EmailHubAccount {
  methodToInvoke: "StopSirens";
  phoneType: string;
}

/** A device that keeps the hub from being armed. */
export interface FaultDevice {
  Label: string;
  IsTamper: boolean;
  IsOpen: boolean;
  IsSupervisionLost: boolean;
}

export interface ArmReply extends Reply {
  FaultDevices?: FaultDevice[];
}

export interface ArmingRequests {
  "Panels/StartStopSirens": {
    /**
     * `isStart` admits only false, so a request to start the sirens doesn't compile.
     */
    body: { username: string; password: string; panelId: Id; isStart: false };
    reply: Reply;
  };
  "Panels/FastResponse": { body: NumericHubAccount; reply: Reply };
}
