import { isEqual } from "underscore";
import type { Device } from "@/services/devices/device";
import type { PostOptions } from "@/services/requests/sync";
import { packedAction } from "@/services/smart_home/zwave/actions";
import { readConfigurationReport } from "@/services/smart_home/zwave/configuration_report";
import { executeActions, getConfigurations } from "@/services/smart_home/zwave/requests";
import type { DeviceRecord, ZwaveDeviceParameters } from "@/wire/devices";
import type { Id } from "@/wire/reply";
import { ModifiableZwaveDevice, type ZwaveSetting } from "./modifiable_zwave_device";

type Report = ReturnType<typeof readConfigurationReport>;
type LockedPosition = NonNullable<DeviceRecord["lockedPosition"]>;

/** What can be set besides the name. */
export interface LockSensorSettings {
  lockedPosition: LockedPosition;
  /** Seconds, 30 to 127. */
  reportingInterval: number;
  /** A code of `lockSensorLEDIndication`, for a lock that is locked when horizontal. */
  ledIndication: Id;
}

declare module "@/services/devices/device" {
  interface DeviceFields {
    /** The settings that were last saved for a lock sensor, until the sensor reports its own. */
    modifyDeviceParameters: LockSensorSettings;
  }
}

const reportingIntervalParam = 1;
const ledIndicationParam = 2;
const lockToUnlock = 1;
const unlockToLock = 2;
/** The options for questions that the user hasn't asked for. */
const quietly: PostOptions = { doNotThrowError: true, ignoreResult: true };
const defaults = { lockedPosition: "Horizontal", reportingInterval: 60, ledIndication: 1 } as const;

/** A sensor that reports whether a lock is locked. */
export class ZwaveLockSensor extends ModifiableZwaveDevice {
  override doSideWork(isNew: boolean): void {
    if (isNew && this.isStateLocked() === undefined) this.getLockState();
  }

  /** Asks for the new settings. The sensor applies and reports them when it wakes up. */
  override onModified(): void {
    void getConfigurations(this, [reportingIntervalParam, ledIndicationParam], quietly);
  }

  /** Keeps each setting that was last saved until the sensor reports a new one. */
  override follow(previous: Device): void {
    const saved = previous.get("modifyDeviceParameters");
    if (!saved) return;
    const before = readConfigurationReport(previous);
    const isNew = (each: unknown) => !before.some((old) => isEqual(old, each));
    const news = readConfigurationReport(this).filter(isNew);
    this.set({
      modifyDeviceParameters: {
        ...saved,
        reportingInterval: findValue(news, reportingIntervalParam) ?? saved.reportingInterval,
        ledIndication: findValue(news, ledIndicationParam) ?? saved.ledIndication,
      },
    });
  }

  /** Undefined until the sensor has reported it. */
  isStateLocked(): boolean | undefined {
    return this.get("isStateLocked") ?? undefined;
  }

  getLockedPosition(): LockedPosition {
    return this.get("lockedPosition") || defaults.lockedPosition;
  }

  getReportingInterval(): number {
    return this.getConfigurationValue(reportingIntervalParam) || defaults.reportingInterval;
  }

  getConfigurationValue(parameter: number): number | undefined {
    return findValue(readConfigurationReport(this), parameter);
  }

  /**
   * Converts an LED code. The sensor's codes are for a lock that is locked when horizontal. For one
   * that is locked when vertical, locking and unlocking are swapped. Without `position` this turns
   * the sensor's code into the user's and back, with it a code into the one for a new position.
   */
  getLEDIndication(position: LockedPosition = defaults.lockedPosition, code?: Id): number {
    const indication = Number(
      code ?? this.getConfigurationValue(ledIndicationParam) ?? defaults.ledIndication,
    );
    if (this.getLockedPosition() === position) return indication;
    if (indication === lockToUnlock) return unlockToLock;
    return indication === unlockToLock ? lockToUnlock : indication;
  }

  /**
   * Returns the settings as they were last saved in the app, otherwise as the sensor reported them.
   * The server keeps the locked position, so that is always up to date.
   */
  getSettings(): LockSensorSettings {
    return {
      ...(this.get("modifyDeviceParameters") ?? {
        reportingInterval: this.getReportingInterval(),
        ledIndication: this.getConfigurationValue(ledIndicationParam) ?? defaults.ledIndication,
      }),
      lockedPosition: this.getLockedPosition(),
    };
  }

  protected override writeSettings(settings: readonly ZwaveSetting[]) {
    const { modifyDeviceParameters: _, ...others } = super.writeSettings(settings);
    return { ...others, ...this.getSettings() };
  }

  override getDefaultSettings(): ZwaveDeviceParameters {
    return { ...defaults, ...this.introduce() };
  }

  getLockState(): void {
    const question = { v1AlarmType: 0, notificationType: 7, mevent: 0 };
    const action = packedAction(
      "COMMAND_CLASS_NOTIFICATION_V7",
      "NOTIFICATION_GET",
      JSON.stringify(question),
    );
    void executeActions(this, [action], quietly);
  }
}

function findValue(report: Report, parameter: number): number | undefined {
  const entry = report.find(({ parameterNumber }) => parameterNumber === parameter);
  return entry?.configurationValue?.[0];
}
