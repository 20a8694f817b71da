/*
 * Runs a hub's installation mode and the radio tests made during it. Both are kept in the hub with
 * an end time and a timer, so they stop by themselves if the client doesn't stop them. A radio
 * test can also run without an installation, but the mode can't be switched while one is running.
 */
import { bool, int, just } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";
import type { Hub } from "../hub";
import { endTest, measure, reportOn } from "../installer";

const installationTime = 30 * 60;
const testTime = 5 * 60;

function extend(hub: Hub) {
  if (!hub.installation) return refuse.PanelNotInServiceMode;
  // endsAt is in milliseconds, while the timer takes seconds. The time counts from now and is not
  // added to what was left, so extending after 10 of the 30 minutes gives 30 more, not 50.
  hub.installation.endsAt = hub.clock.now() + installationTime * 1000;
  hub.after("installation", installationTime, () => end(hub));
}

/**
 * Does nothing without an installation, so callers needn't check first. The record is copied to
 * lastInstallation before it is cleared, since the copy needs its data.
 */
function end(hub: Hub) {
  if (!hub.installation) return;
  endTest(hub);
  hub.lastInstallation = { ...hub.installation, endedAt: hub.clock.time() };
  hub.installation = undefined;
  hub.cancel("installation");
}

export const installer = [
  request(
    "Panels/SetPanelInstallationMode",
    "command",
    { ...hubAccount, active: bool },
    ({ active }, { hub, account }) => {
      if (hub.radioTest) return refuse.InSignalStrengthTest;
      if (active && hub.state.ArmType !== 3) return refuse.PanelArmed;
      hub.note(1812, { user: account, data: { InstallationModeType: active ? 0 : 1 } });
      // Switching on while the mode is already on closes the old installation first, so the new
      // one starts with an empty report.
      end(hub);
      if (!active) return;
      hub.installation = {
        installer: account.email,
        startedAt: hub.clock.time(),
        endsAt: 0,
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
      if (!hub.findDevice(deviceId)) return refuse.NoRecordFound;
      if (hub.radioTest) return refuse.InSignalStrengthTest;
      if (hub.state.ArmType !== 3) return refuse.PanelArmed;
      hub.radioTest = { PkId: deviceId, endsAt: hub.clock.now() + testTime * 1000 };
      hub.after("radio test", testTime, () => endTest(hub));
      measure(hub);
    },
  ),
  request(
    "Panels/DeviceInstallationCompleted",
    "command",
    { ...hubAccount, deviceId: int, includeInReport: bool },
    ({ deviceId, includeInReport }, { hub }) => {
      endTest(hub);
      // The report is a set, so completing a device twice lists it once. Without an installation
      // nothing is recorded, but the test still ends.
      if (includeInReport) hub.installation?.report.add(deviceId);
    },
  ),
  request(
    "Panels/SetDeviceCurrentlyInInstallationProcess",
    "command",
    { ...hubAccount, deviceId: int },
    ({ deviceId }, { hub }) => {
      if (!hub.installation) return;
      hub.installation.installedPkId = deviceId;
      measure(hub);
    },
  ),
  request("Panels/GetInstallationReport", "hub", hubAccount, (_, { hub }) => ({
    installationReportData: reportOn(hub),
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
