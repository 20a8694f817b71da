import type { DeviceRecord } from "../src/wire/devices";
import type { InstallationInfo } from "../src/wire/installer";
import type { Hub } from "./hub";

/** What a device's radio level does while somebody carries it around. */
const levels = [3, 4, 5, 4];

/** Fresh levels of the device that is being tested, as long as it is. */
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

/** What there is to report of the installer mode that runs, or of the last one. */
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

/** Clients pass over a section that is null, so the end of the mode is a record, too. */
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

/** Somebody takes a device's batteries out and puts them in again. */
export function powerUp(hub: Hub, device: DeviceRecord) {
  if (!hub.installation && !hub.radioTest) {
    throw new Error(`${hub.name} has no installer and no radio test`);
  }
  hub.poweredUpPkId = device.PkId;
}
