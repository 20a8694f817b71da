import type { EmergencyContact } from "./contacts";
import type { DeviceRecord } from "./devices";
import type { ExternalParties } from "./external_parties";
import type {
  PanelCapability,
  PanelConfiguration,
  PanelInfo,
  PanelSettings,
  PanelState,
  ServiceModeInfo,
  SystemState,
} from "./hubs";
import type { InstallationInfo } from "./installer";
import type { PlanRecord } from "./plan";
import type { Account, Id, Reply, Time } from "./reply";
import type { RuleRecord } from "./rules";
import type { UserRecord } from "./users";

/** The result of a command. `commandId` is the `Value` of the reply to that command. */
export interface UserMessage {
  commandId: string | number;
  commandCode: Id;
}

export interface SynchronizationStep {
  /** "TimeZone", "Users", "Configurations", "Tags", "Finalization", "State" or "Firmware". */
  synchronizationType: string;
  startSynchronizationTime: Time;
  endSynchronizationTime: Time | null;
  lastErrorCode: number;
  isSynchronized: boolean;
}

export interface SynchronizationStatus {
  panelId: number;
  synchronizationSteps: SynchronizationStep[];
}

export interface ProcessProgress {
  /** -1 when the process is over. */
  processPercentage: number;
  /** 0 adding a Z-Wave device, 2 network update. */
  processType: number;
  processState: number;
}

/**
 * The hub's state: complete after a login or a full poll, otherwise only what has changed. A
 * missing section is unchanged. The lists of devices, users, rules and messages are valid for this
 * reply only and must not be applied again.
 */
export interface PollingReply extends Reply {
  hasUpdate?: boolean;
  /** Sent back with the next poll. The app also reads the server's present time from it. */
  lastUpdateTime?: Time;
  panelInfo?: PanelInfo;
  /** May contain only the fields that have changed. */
  panelState?: Partial<PanelState>;
  /** Null: the hub's own state counts. */
  systemState?: SystemState | null;
  panelSettings?: PanelSettings;
  panelConfigurations?: PanelConfiguration[];
  panelCapabilities?: PanelCapability[];
  stateDevices?: DeviceRecord[];
  deletedDevices?: DeviceRecord[];
  rules?: RuleRecord[];
  deletedRules?: RuleRecord[];
  users?: UserRecord[];
  deletedUsers?: { id: number }[];
  currentPanelServicePackage?: PlanRecord;
  userMessages?: UserMessage[];
  emergencyContactList?: EmergencyContact[];
  panelServiceModeInfo?: ServiceModeInfo;
  externalParties?: ExternalParties;
  panelInstallationInfo?: InstallationInfo | null;
  synchronizationStatuses?: SynchronizationStatus[];
  processProgress?: ProcessProgress;
}

/** A login or a session check; `panelId` only once a hub is chosen. */
interface LoginBody extends Account {
  panelId?: Id;
}

interface PollBody {
  phoneType: "4";
  panelId: Id;
  /** The time from the last reply. Without it, the reply is complete. */
  lastUpdateTime?: string;
  username: string;
  password: string;
}

export interface PollingRequests {
  "systemstatus/getState": { body: LoginBody | PollBody; reply: PollingReply };
}
