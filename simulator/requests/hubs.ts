/*
 * Handles the requests that list a user's hubs, change their settings and put them in service
 * mode. Settings are written straight to the hub, and a request may carry just some of them, so
 * what it leaves out must stay as it was. Service mode is shared by three requests that all go
 * through setServiceMode, which also keeps the timer that ends it.
 */
import type { PanelConfiguration } from "../../src/wire/hubs";
import { bool, type Check, either, id, int, just, list, optional, record, text } from "../checks";
import { refuse } from "../codes";
import { account, hubAccount, numericHubAccount, operation, request } from "../endpoint";
import type { Hub } from "../hub";
import { offsetOf, timeZones } from "../places";

/**
 * The type of a setting decides its value: type 0 holds a boolean, types 1 and 3 hold text.
 */
const setting: Check<PanelConfiguration> = either(
  record({ type: just(0), value: bool }),
  record({ type: just(1, 3), value: text }),
);

function setServiceMode(hub: Hub, isOn: boolean) {
  // The earlier timer has to go first, or it would end an extended service mode at the old time.
  hub.cancel("service mode");
  // The end is in the hub's local time, since the app shows it without converting it.
  const offset = hub.settings.OffsetFromUtcInMinutes * 60;
  const { serviceModeEndTime: end } = hub.serviceMode;
  // The stored end has the offset added, so the offset is taken off again to get the seconds left.
  // With an offset of 3600 and an end that reads 7200 seconds ahead, 3600 are left. If the plan's
  // duration is 4 hours, extending then gives 14400 + 3600 = 18000 seconds.
  const left = end ? (Date.parse(end) - hub.clock.now()) / 1000 - offset : 0;
  const seconds = Number(hub.plan.userRestrictedActions.ServiceModeDuration) * 3600 + left;
  // Switching off clears the end, so the next start has no time left over to add.
  const serviceModeEndTime = isOn ? hub.clock.time(seconds + offset) : null;
  hub.serviceMode = { isServiceMode: isOn, serviceModeEndTime };
  // The timer counts real seconds from now, so it leaves out the offset that the displayed end
  // includes.
  if (isOn) hub.after("service mode", seconds, () => setServiceMode(hub, false));
}

export const hubs = [
  request("panels/GetUserPanels", "account", account, (_, { cloud, account }) => ({
    Panels: cloud.hubsOf(account).map((hub) => ({
      Id: hub.id,
      PanelId: hub.id,
      Name: hub.name,
      IsDefault: hub === cloud.defaultHubOf(account),
    })),
  })),
  request("panels/SetDefaultPanel", "hub", hubAccount, (_, { account, hub }) => {
    account.defaultHubId = hub.id;
  }),
  request("Panels/LeavePanel", "hub", hubAccount, (_, { hub, member }) => {
    // A hub must keep at least one member with roleId 1, so the last of them can't leave. Other
    // members always can.
    const isLastMaster = hub.members.filter((each) => each.roleId === 1).length === 1;
    if (member.roleId === 1 && isLastMaster) return refuse.FailedRemoveUser;
    hub.members = hub.members.filter((each) => each !== member);
  }),
  operation("Commands/invokeApi", "GetPanelSettings", "hub", hubAccount, (_, { hub }) => ({
    ...hub.settings,
  })),
  request(
    "Panels/SetPanelData",
    "command",
    {
      ...hubAccount,
      panelGeneralSettings: optional(record({ panelName: text })),
      timeZoneSettings: optional(record({ timeZoneId: id })),
      temperatureSettings: optional(
        record({
          temperatureUnit: int,
          defaultTemperatureDeviceType: optional(int),
          defaultTemperatureDeviceId: optional(int),
          defaultTemperatureDevicePkId: optional(int),
        }),
      ),
    },
    (body, { cloud, account, hub }) => {
      const { panelGeneralSettings, timeZoneSettings, temperatureSettings } = body;
      // A request without a name keeps the current one. This hub is left out of the comparison
      // below, so keeping its name is no duplicate. The check comes before any change, so a
      // refusal leaves all settings alone.
      const newName = panelGeneralSettings?.panelName ?? hub.name;
      const others = cloud.hubsOf(account).filter((each) => each !== hub);
      if (others.some((each) => each.name === newName)) return refuse.DuplicateDeviceName;
      hub.name = newName;

      // Without time zone settings, Number(undefined) is NaN, which equals no id, so the zone
      // stays. An unknown id has the same effect.
      const zone = timeZones.find(
        (each) => each.TimeZoneId === Number(timeZoneSettings?.timeZoneId),
      );
      if (zone) {
        hub.settings.TimeZone = { TimeZoneId: zone.TimeZoneId, CountryCode: zone.CountryCode };
        hub.settings.OffsetFromUtcInMinutes = offsetOf(zone, hub.clock.now());
      }
      if (temperatureSettings) {
        const {
          defaultTemperatureDevicePkId: key,
          defaultTemperatureDeviceType: type,
          defaultTemperatureDeviceId: number,
        } = temperatureSettings;
        // The device is named either by its key or by type and number. If neither finds one, the
        // default device is cleared to null.
        const device =
          key === undefined ? hub.findNumbered(hub.id, type, number) : hub.findDevice(key);
        hub.settings.TemperatureUnit = temperatureSettings.temperatureUnit;
        hub.settings.DefaultTemperatureDevice = device
          ? { Id: device.Id, Name: device.Name, Type: device.Type, PkId: device.PkId }
          : null;
      }
    },
  ),
  request(
    "Panels/SetPanelConfigurations",
    "command",
    { ...hubAccount, panelConfigurations: list(setting) },
    ({ panelConfigurations }, { hub }) => {
      // Settings in the request replace stored ones of the same type, and those of other types are
      // kept.
      const types = panelConfigurations.map((item) => item.type);
      const others = hub.configurations.filter((item) => !types.includes(item.type));
      hub.configurations = [...others, ...panelConfigurations];
    },
  ),
  request(
    "Panels/SetPanelApn",
    "hub",
    { ...hubAccount, phoneNumber: text, apnAddress: text, apnUser: text, apnPassword: text },
    ({ phoneNumber, apnAddress }, { cloud }) => {
      cloud.mails.push({ to: phoneNumber, subject: "APN", body: apnAddress });
      return { Value: true };
    },
  ),
  request("Panels/ServiceModeStart", "command", numericHubAccount, (_, { hub, account }) => {
    // Service mode can start only in arm state 3. Extending asks instead that the mode is already
    // on.
    if (hub.state.ArmType !== 3) return refuse.PanelArmed;
    setServiceMode(hub, true);
    hub.note(1899, { user: account });
  }),
  request("Panels/ServiceModeExtend", "command", numericHubAccount, (_, { hub, account }) => {
    if (!hub.serviceMode.isServiceMode) return refuse.PanelNotInServiceMode;
    setServiceMode(hub, true);
    hub.note(1903, { user: account });
  }),
  request("Panels/ServiceModeEnd", "command", numericHubAccount, (_, { hub, account }) => {
    setServiceMode(hub, false);
    hub.note(1900, { user: account });
  }),
];
