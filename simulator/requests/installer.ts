import { bool, int, just } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";
import type { Hub } from "../hub";

const installationTime = 30 * 60;
const testTime = 5 * 60;

function extend(hub: Hub) {
  if (!hub.installation) return refuse.PanelNotInServiceMode;
  hub.installation.endsAt = hub.clock.now() + installationTime * 1000;
  hub.after("installation", installationTime, () => {
    hub.installation = undefined;
  });
}

export const installer = [
  request(
    "Panels/SetPanelInstallationMode",
    "command",
    { ...hubAccount, active: bool },
    ({ active }, { hub, account }) => {
      hub.note(1812, { user: account, data: { InstallationModeType: active ? 0 : 1 } });
      hub.installation = undefined;
      if (!active) return;
      if (hub.state.ArmType !== 3) return refuse.PanelArmed;
      hub.installation = {
        by: account.email,
        startedAt: hub.clock.time(),
        endsAt: 0,
        testEndsAt: 0,
        testedPkId: null,
        installedPkId: null,
        report: new Set(),
      };
      return extend(hub);
    },
  ),
  request("Panels/ExtendPanelInstallationMode", "command", hubAccount, (_, { hub }) => extend(hub)),
  request(
    "Panels/SignalStrengthTest",
    "command",
    { ...hubAccount, deviceId: int },
    ({ deviceId }, { hub }) => {
      const device = hub.findDevice(deviceId);
      if (!device || !hub.installation) return refuse.NoRecordFound;
      hub.installation.testedPkId = deviceId;
      hub.installation.testEndsAt = hub.clock.now() + testTime * 1000;
      device.rfLevel = ((device.rfLevel ?? 0) % 5) + 1;
    },
  ),
  request(
    "Panels/DeviceInstallationCompleted",
    "command",
    { ...hubAccount, deviceId: int, includeInReport: bool },
    ({ deviceId, includeInReport }, { hub }) => {
      if (!hub.installation) return refuse.NoRecordFound;
      hub.installation.testEndsAt = 0;
      if (includeInReport) hub.installation.report.add(deviceId);
    },
  ),
  request(
    "Panels/SetDeviceCurrentlyInInstallationProcess",
    "command",
    { ...hubAccount, deviceId: int },
    ({ deviceId }, { hub }) => {
      if (hub.installation) hub.installation.installedPkId = deviceId;
    },
  ),
  request("Panels/GetInstallationReport", "hub", hubAccount, (_, { hub }) => ({
    installationReportData: {
      devices: hub.devices
        .filter((device) => hub.installation?.report.has(device.PkId))
        .map((device) => ({
          devicePkId: device.PkId,
          deviceId: device.Id,
          deviceType: device.Type,
          Name: device.Name,
          rfLevel: device.rfLevel ?? undefined,
          batteryLevel: device.batteryLevel ?? null,
          isExisting: true,
        })),
      installationEndDate: hub.clock.time(),
    },
  })),
  request(
    "Panels/SendInstallationReport",
    "hub",
    { ...hubAccount, destination: just("ServiceCenter") },
    ({ destination }, { cloud, hub }) => {
      cloud.mails.push({ to: destination, subject: `Installation report: ${hub.name}`, body: "" });
    },
  ),
];
