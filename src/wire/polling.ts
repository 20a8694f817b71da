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

/** What the hub made of a command. `commandId` is the `Value` of the command's reply. */
export interface UserMessage {
  commandId: string | number;
  commandCode: number;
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
 * The hub's state: whole after a login or a full poll, else what changed. A section that is
 * missing is unchanged; the lists of devices, users, rules and messages belong to one reply.
 */
export interface PollingReply extends Reply {
  hasUpdate?: boolean;
  /** Sent back with the next poll. Also the server's clock. */
  lastUpdateTime?: Time;
  panelInfo?: PanelInfo;
  panelState?: PanelState;
  systemState?: SystemState;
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
  /** As received with the last reply; without it the reply is a full one. */
  lastUpdateTime?: string;
  username: string;
  password: string;
}

export interface PollingRequests {
  "systemstatus/getState": { body: LoginBody | PollBody; reply: PollingReply };
}
