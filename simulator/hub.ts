import type { EmergencyContact } from "../src/wire/contacts";
import type { AddDeviceBody, DeviceRecord } from "../src/wire/devices";
import type { EventRecord } from "../src/wire/events";
import type { ExternalParties } from "../src/wire/external_parties";
import type {
  PanelCapability,
  PanelConfiguration,
  PanelSettings,
  PanelState,
  ServiceModeInfo,
} from "../src/wire/hubs";
import type { PlanRecord } from "../src/wire/plan";
import type { ProcessProgress, SynchronizationStatus, UserMessage } from "../src/wire/polling";
import type { Id } from "../src/wire/reply";
import type { RuleRecord } from "../src/wire/rules";
import type { NotificationSetting, PackageOffering, StorageEntry } from "../src/wire/users";
import type { Clock } from "./clock";
import type { Account } from "./cloud";
import { deviceTypes } from "./codes";
import type { Film } from "./film";
import { Journal } from "./journal";
import type { ZwaveProcess } from "./zwave_network";

/** A user of the hub: an account, and its rights in this house. */
export interface Member {
  id: number;
  account: Account;
  roleId: number;
  accessCode: string;
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
  notifications: NotificationSetting[];
  storages: StorageEntry[];
  offers: PackageOffering[];
}

interface Installation {
  /**
   * The installer's e-mail address. During the installation, the polls of all other users are
   * refused.
   */
  installer: string;
  startedAt: string;
  endsAt: number;
  endedAt?: string;
  /** The device that the installer is working on. */
  installedPkId: number | null;
  report: Set<number>;
}

interface EventDetails {
  device?: Pick<DeviceRecord, "Type" | "Name"> & Partial<DeviceRecord>;
  user?: Account;
  data?: unknown;
  /** Whether a camera filmed the event. */
  hasClip?: boolean;
  /** In milliseconds since 1970; by default now. */
  at?: number;
}

/**
 * A house, as its hub knows it. Its data can be changed directly at any time: the next poll finds
 * the changes.
 */
export class Hub {
  name = "";
  serialNumber = "";
  state: PanelState;
  settings: PanelSettings = {
    TimeZone: { TimeZoneId: 1, CountryCode: "GB" },
    OffsetFromUtcInMinutes: 0,
    TemperatureUnit: 0,
    DefaultTemperatureDevice: null,
    AvailableDelayTimes: [15, 30, 45, 60],
    TagAccessCodeAvailableLengths: [4, 8],
    InstalledModules: 3,
    PrimaryLink: 1,
  };
  configurations: PanelConfiguration[] = [
    { type: 0, value: true },
    { type: 1, value: 30 },
    { type: 3, value: "0000" },
  ];
  capabilities: PanelCapability[] = [4, 8, 16, 512, 1024, 4096].map((type) => ({
    type,
    value: true,
  }));
  devices: DeviceRecord[] = [];
  rules: RuleRecord[] = [];
  members: Member[] = [];
  contacts: EmergencyContact[] = [];
  serviceMode: ServiceModeInfo = { isServiceMode: false, serviceModeEndTime: null };
  externalParties: ExternalParties = {};
  installation: Installation | undefined;
  lastInstallation: Installation | undefined;
  /** The signal test of a device, if one is running, in installer mode or outside it. */
  radioTest: { PkId: number; endsAt: number } | undefined;
  /** The device whose batteries were just put in. */
  poweredUpPkId: number | null = null;
  synchronization: SynchronizationStatus[] = [];
  /** Progress of the last process in the Z-Wave network. */
  progress: ProcessProgress = { processPercentage: -1, processType: 2, processState: 2 };
  /** Results of commands that no poll has returned yet. */
  messages: UserMessage[] = [];
  /** Newest first. */
  events: EventRecord[] = [];
  /**
   * Settings of Z-Wave nodes, by `PkId` and parameter. Polls contain one only after the app has
   * asked the node for it.
   */
  parameters = new Map<number, Record<string, number[] | string>>();
  zwaveProcess: ZwaveProcess | undefined;
  /** How Z-Wave nodes treat a command: "silent" ones accept it and do nothing. */
  nodesMood: "willing" | "refusing" | "silent" = "willing";
  /** Seconds that each step of a longer process takes. */
  stepTime = 1;
  /** How many seconds pass until polls report a change. */
  lag = 0;
  /** What a late hub reports now, and then what it will report, oldest first. */
  unreported: { at: number; sections: Map<string, unknown> }[] = [];
  /** The app's request to add a device, while the hub waits for that device. */
  learning: { request: AddDeviceBody; commandId: string } | undefined;
  /** What the hub's cameras are doing. Only one of them can film at a time. */
  filming: "nothing" | "alarm" | Film = "nothing";
  readonly journal = new Journal();
  private clips = 500;
  private commands = 0;

  constructor(
    readonly id: number,
    readonly clock: Clock,
    public plan: PlanRecord,
  ) {
    this.state = newPanelState(id);
  }

  get repeaters() {
    return this.devices.filter((device) => device.Type === deviceTypes.repeater);
  }

  /** Finds a device by `PkId`, its key on the server. */
  findDevice(key: number) {
    return this.devices.find((device) => device.PkId === key);
  }

  /**
   * Finds a device by its `Id`, which is counted anew for each hub or repeater and each type.
   * Doesn't find endpoints.
   */
  findNumbered(panelId: Id, type: number | undefined, number: number | undefined) {
    return this.devices.find(
      ({ PanelId, Type, Id, ParentDeviceId }) =>
        PanelId === Number(panelId) && Type === type && Id === number && !ParentDeviceId,
    );
  }

  configuration(type: number) {
    return this.configurations.find((item) => item.type === type)?.value;
  }

  /** Accepts a command. The reply contains the command's id, and the next poll its result. */
  accept(commandCode = 0) {
    const commandId = this.newCommandId();
    this.messages.push({ commandId, commandCode });
    return { Value: commandId };
  }

  newCommandId() {
    this.commands += 1;
    return `${this.id}-${this.commands}`;
  }

  /** Like `clock.after`, but each hub has names of its own. */
  after(name: string, seconds: number, run: () => void) {
    this.clock.after(`${this.id} ${name}`, seconds, run);
  }

  cancel(name: string) {
    this.clock.cancel(`${this.id} ${name}`);
  }

  /** Returns the hub's local time. It ends in "Z" although it isn't UTC, as on the real server. */
  localTime(at = this.clock.now()) {
    return new Date(at + this.settings.OffsetFromUtcInMinutes * 60_000).toISOString();
  }

  /** Adds an entry to the history. */
  note(code: number, { device, user, data = null, hasClip, at }: EventDetails = {}) {
    const now = at ?? this.clock.now();
    if (hasClip) this.clips += 1;
    const event: EventRecord = {
      EventCodeId: code,
      AdditionalData: typeof data === "string" || data === null ? data : JSON.stringify(data),
      UserName: user?.name ?? "",
      UserId: this.members.find((member) => member.account === user)?.id ?? 0,
      ImageGroupId: hasClip ? this.clips : null,
      Header: {
        LocalTime: this.localTime(now),
        Time: String(now),
        DeviceType: device?.Type ?? 0,
        SubDeviceType: device?.subType ?? 0,
        DeviceLabel: device?.Name ?? null,
        IsZwaveDongleDevice: device?.Type === deviceTypes.zwave && device.Id === 0,
      },
    };
    this.events.unshift(event);
    return event;
  }
}

export function newPanelState(id: number): PanelState {
  return {
    PanelId: id,
    ArmType: 3,
    Partition: 0,
    ArmDelayedState: 0,
    ArmForcedState: 0,
    AlarmState: 0,
    AlarmStateTime: null,
    DeviceName: null,
    FrtState: 0,
    IsPanelOffline: false,
    IsSynchronized: true,
    IsZWaveEnabled: true,
    CommunicationLink: 1,
    IsSimCardReady: true,
    ReceptionLevel: 4,
    BackupChannelStatus: 1,
    BackupChannelStatusDescription: 0,
    IsMainPowerConnected: true,
    PanelBatteryLevel: 4,
  };
}
