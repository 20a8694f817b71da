import type { DeviceRecord } from "../src/wire/devices";
import type { InstallationInfo } from "../src/wire/installer";
import type { Hub } from "./hub";

/** Radio levels that a device reports one after the other while it is tested. */
const levels = [3, 4, 5, 4];

/** Reports new radio levels of the device that is being tested or installed, until that ends. */
export function measure(hub: Hub, step = 0) {
  hub.after("radio level", hub.stepTime, () => {
    const device = hub.findDevice(hub.radioTest?.PkId ?? hub.installation?.installedPkId ?? -1);
    if (!device) return;
    device.rfLevel = levels[step % levels.length] ?? null;
    measure(hub, step + 1);
  });
}

export function endTest(hub: Hub) {
  hub.radioTest = undefined;
  hub.poweredUpPkId = null;
  if (hub.installation) hub.installation.installedPkId = null;
  hub.cancel("radio level");
  hub.cancel("radio test");
}

/** Returns the report about the present installer mode, or about the last one. */
export function reportOn(hub: Hub) {
  const { startedAt = "", report = [], endedAt } = hub.installation ?? hub.lastInstallation ?? {};
  const devices = hub.devices.filter((device) => [...report].includes(device.PkId));
  return {
    devices: devices.map((device) => ({
      devicePkId: device.PkId,
      deviceId: device.Id,
      deviceType: device.Type,
      Name: device.Name,
      rfLevel: device.rfLevel ?? undefined,
      batteryLevel: device.batteryLevel ?? null,
      isExisting: device.addedOrResetTime < startedAt,
    })),
    installationEndDate: endedAt ?? hub.clock.time(),
  };
}

/**
 * Returns a record even outside the installer mode. The app ignores a section that is null, so it
 * wouldn't notice that the mode has ended.
 */
export function installationInfo(hub: Hub, panelId: number): InstallationInfo {
  const secondsTill = (time = 0) => Math.max(0, Math.ceil((time - hub.clock.now()) / 1000));
  const isOf = (key: number | null | undefined) =>
    hub.findDevice(key ?? -1)?.PanelId === panelId ? (key ?? null) : null;
  const installation = panelId === hub.id ? hub.installation : undefined;
  const testedPkId = isOf(hub.radioTest?.PkId);
  return {
    panelId,
    IsInInstallationMode: installation !== undefined,
    IsInSignalStrengthTest: testedPkId !== null,
    SecondsRemainingTillEndOfInstallation: secondsTill(installation?.endsAt),
    SecondsRemainingTillEndOfSignalStrengthTest: testedPkId
      ? secondsTill(hub.radioTest?.endsAt)
      : 0,
    InstallationStartDate: installation?.startedAt ?? null,
    LastPoweredUpDevicePkId: isOf(hub.poweredUpPkId),
    SignalStrengthTestDevicePkId: testedPkId,
    InstallationProcessDevicePkId: isOf(hub.installation?.installedPkId),
  };
}

/** Takes a device's batteries out and puts them in again. */
export function powerUp(hub: Hub, device: DeviceRecord) {
  if (!hub.installation && !hub.radioTest) {
    throw new Error(`${hub.name} has no installer and no radio test`);
  }
  hub.poweredUpPkId = device.PkId;
}
