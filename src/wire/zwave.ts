import type { CommandReply, EmailHubAccount, HubAccount, JsonText, Reply } from "./reply";

/** One Z-Wave command, for a device or in a rule. */
export interface ZwaveAction {
  /** 0: a single value that holds all parameters as JSON text. Absent: one value per parameter. */
  FormattingVersion?: 0;
  ClassName: string;
  ActionName: string;
  /** Absent for a command without parameters. */
  ActionValues?: ZwaveActionValue[];
}

interface ZwaveActionValue {
  ActionKey: string;
  ActionValue: string | number;
}

/** The content of the `actions` texts. */
export interface ZwaveActions {
  ZwaveActions: ZwaveAction[];
}

type ZwaveBody = EmailHubAccount &
  (
    | {
        methodToInvoke:
          | "AddDevice"
          | "AbortAddDevice"
          | "RemoveDevice"
          | "AbortRemoveDevice"
          | "StartRediscoveryNetwork"
          | "ResetDongleToFactory";
      }
    | { methodToInvoke: "ForceRemoveDevice"; deviceId: number }
    | { methodToInvoke: "ChangeDongleRole"; role: 0 }
    /** `operation`: 4 join, 5 leave, 6 abort join. */
    | { methodToInvoke: "ManageControllerProcess"; operation: number }
  );

export interface ZwaveRequests {
  /** `deviceId` is the `PkId`; `actions` holds `ZwaveActions`. */
  "ZWaveDevices/ExecuteActions": {
    body: HubAccount & { deviceId: number; actions: JsonText };
    reply: CommandReply;
  };
  "zwave/InvokeApi": { body: ZwaveBody; reply: CommandReply };
  /** The server accepts only this spelling. */
  "zwave/InvoKeAPI": {
    body: EmailHubAccount & {
      methodToInvoke: "ExecuteShortAction";
      deviceId: number;
      actions: "Refresh";
    };
    reply: CommandReply;
  };
  /** `deviceId` is the `PkId`. */
  "zwavedevices/replacefailingnode": { body: HubAccount & { deviceId: number }; reply: Reply };
}
