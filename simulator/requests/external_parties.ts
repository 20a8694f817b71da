/*
 * Simulates the two outside services that a hub can be linked to, one for thermostats and one for
 * cameras. The links are kept in hub.externalParties, while the thermostats and cameras themselves
 * are entries in hub.devices, so most requests check the one and change the other. Thermostats are
 * linked in two steps, first a token and then a home, and can be controlled only after the second.
 * Handlers that return nothing report success, and the others return data or a refusal.
 */
import type { NestCommand } from "../../src/wire/external_parties";
import { registerForCameras } from "../cameras";
import { bool, either, int, just, list, num, optional, record, text } from "../checks";
import { deviceTypes, refuse } from "../codes";
import { builders as samples } from "../debug_data_devices";
import { addDevice } from "../devices";
import { numericHubAccount, request } from "../endpoint";
import type { Hub } from "../hub";

/** Only the first home has thermostats. */
const homes = [
  { NestId: "home-1", NestName: "Town house" },
  { NestId: "home-2", NestName: "Lake house" },
];

const signIn = {
  ApiAuthorizationCodeUrl: "https://thermostats.example/login",
  ApiAccessTokenUrl: "https://thermostats.example/token",
  ClientId: "simulated-client",
  ClientSecret: "simulated-secret",
  RedirectUrl: "https://thermostats.example/done",
};

/**
 * Commands and devices spell the modes differently, so a command's mode must be translated before
 * it is stored, as "HeatCool" becomes "heat-cool".
 */
const modes = { Heat: "heat", Cool: "cool", HeatCool: "heat-cool", Off: "off" } as const;

/**
 * Takes out every thermostat, whichever home it came from. Both choosing a home and disconnecting
 * use this, so no thermostat outlives its link.
 */
function removeThermostats(hub: Hub) {
  hub.devices = hub.devices.filter(({ Type }) => Type !== deviceTypes.nest);
}

/** Carries out a command to the thermostats' service. */
function control(hub: Hub, command: NestCommand) {
  // This is missing both when the service was never linked and when a token was given but no home
  // has been chosen yet.
  const home = hub.externalParties.Nest?.Home;
  if (!home) return refuse.ExternalDeviceSetHomeNotExists;
  // The away state belongs to the home and not to a thermostat, so this command is handled before
  // the device is looked up.
  if (command.CommandType === "HomeState") {
    home.AwayState = command.HomeState;
    return;
  }
  const device = hub.devices.find(({ NestId }) => NestId === command.NestDeviceId);
  if (!device) return refuse.ExternalDeviceBadRequest;
  if (command.CommandType === "Hvac") device.HvacMode = modes[command.HvacMode];
  if (command.CommandType === "Fan") device.FanTimerActive = command.FanTimerActive;
  if (command.CommandType !== "Temperature") return;
  // A command may carry one target or a low and high pair. Targets left undefined are skipped
  // below, so the device keeps its earlier values for them.
  const targets = {
    TargetTemperature: command.TemperatureValue,
    TargetTemperatureLow: command.TemperatureLowValue,
    TargetTemperatureHigh: command.TemperatureHighValue,
  };
  for (const [name, value] of Object.entries(targets)) {
    if (value === undefined) continue;
    // Both scales are derived from the unrounded Celsius value, so rounding one doesn't shift the
    // other. For 70 Fahrenheit, celsius is 21.11: doubled, rounded and halved it is stored as 21
    // in the C field, and the F field gets 70 back. For 21.3 Celsius the fields become 21.5 and
    // 70.
    const celsius = command.Scale === "Celsius" ? value : ((value - 32) * 5) / 9;
    Object.assign(device, {
      [`${name}C`]: Math.round(celsius * 2) / 2,
      [`${name}F`]: Math.round((celsius * 9) / 5 + 32),
    });
  }
}

/** Logs the hub in to the cameras' service, or keeps its session alive. */
function openCameraSession(hub: Hub, sessionId?: string) {
  // Without a sessionId, as at login, the account's own is compared with itself and passes. A ping
  // passes only if it names the current session. Without an account both are refused.
  const account = hub.externalParties.Cameramanager?.Account;
  if (!account || (sessionId ?? account.SessionId) !== account.SessionId) {
    return refuse.CameramanagerUserLoginFailed;
  }
  const { UserId, SessionId } = account;
  const server = { ServerIp: "192.0.2.10", HttpsPort: 443, HttpPort: 80 };
  return { ExternalPartyConnectDetails: { Account: { UserId, SessionId, ...server } } };
}

/**
 * The CameraId test limits the search to cameras of the cameras' service, so another device with
 * the same Id is not taken for one.
 */
const findCamera = (hub: Hub, id: number | undefined) =>
  hub.devices.find((device) => device.CameraId !== undefined && device.Id === id);

const ofThermostat = { NestDeviceId: text };
/**
 * CommandType decides which other fields a command must have. Only HomeState does without a
 * NestDeviceId.
 */
const nestCommand = either(
  record({ CommandType: just("HomeState"), HomeState: just("Home", "Away") }),
  record({
    CommandType: just("Hvac"),
    ...ofThermostat,
    HvacMode: just("Heat", "Cool", "HeatCool", "Off"),
  }),
  record({ CommandType: just("Fan"), ...ofThermostat, FanTimerActive: bool }),
  record({
    CommandType: just("Temperature"),
    ...ofThermostat,
    Scale: just("Celsius", "Fahrenheit"),
    TemperatureValue: optional(num),
    TemperatureLowValue: optional(num),
    TemperatureHighValue: optional(num),
  }),
);

const cameras = just("Cameramanager");

export const externalParties = [
  request(
    "ExternalDevices/GetExternalPartySettings",
    "hub",
    { ...numericHubAccount, ExternalParty: record({ ExternalPartyType: just("Nest") }) },
    (_, { hub }) => ({
      ExternalPartySettings: hub.externalParties.Nest ? { Homes: homes } : signIn,
    }),
  ),
  request(
    "ExternalDevices/ExternalPartyConnect",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyConnectDetails: either(
        record({
          ExternalPartyConnectType: just("NestToken"),
          AccessToken: text,
          ExpiresIn: either(text, num),
          ReceivedTime: text,
        }),
        record({ ExternalPartyConnectType: just("NestHome"), HomeId: text, HomeName: text }),
        record({
          ExternalPartyConnectType: just("ProvisionCamera"),
          CameraUid: text,
          CameraUserName: text,
          CameraPassword: text,
          CameraMacAddress: text,
        }),
        record({ ExternalPartyConnectType: just("CameramanagerRegister", "CameramanagerLogin") }),
        record({ ExternalPartyConnectType: just("CameramanagerPing"), SessionId: text }),
      ),
    },
    ({ ExternalPartyConnectDetails: details }, { hub }) => {
      switch (details.ExternalPartyConnectType) {
        case "NestToken":
          // A new token starts with an empty link, which drops any home chosen before. Commands
          // are refused until NestHome follows.
          hub.externalParties.Nest = {};
          return { ExternalPartyConnectDetails: { Homes: homes } };
        case "NestHome": {
          const home = homes.find(({ NestId }) => NestId === details.HomeId);
          // The home must be one of the list, and the token step must have come first.
          if (!home || !hub.externalParties.Nest) return refuse.ExternalDeviceSetHomeNotExists;
          hub.externalParties.Nest = { Home: { NestName: home.NestName, AwayState: "Home" } };
          // The old thermostats go before the new one is added, so choosing the same home twice
          // doesn't list its thermostat twice.
          removeThermostats(hub);
          // This refusal comes after the home was stored, so the second home stays chosen and its
          // away state can be set, though it has no thermostats.
          if (home !== homes[0]) return refuse.ExternalOkHomeHasNoDevices;
          hub.devices.push(samples.getNestJson(hub));
          return;
        }
        case "ProvisionCamera":
          // Uid identifies a camera within the hub, so the same camera can't be added twice.
          if (hub.devices.some(({ Uid }) => Uid === details.CameraUid)) {
            return refuse.DeviceAllreadyExist;
          }
          // The name ends with the last four characters of the Uid, so "ABC12345" becomes "Camera
          // 2345".
          addDevice(hub, "hdCamera", `Camera ${details.CameraUid.slice(-4)}`, {
            Uid: details.CameraUid,
            Username: details.CameraUserName,
            Password: details.CameraPassword,
            MacAddress: details.CameraMacAddress,
          });
          return;
        case "CameramanagerRegister":
          return { ExternalPartyConnectDetails: { Account: registerForCameras(hub) } };
        case "CameramanagerLogin":
          return openCameraSession(hub);
        case "CameramanagerPing":
          return openCameraSession(hub, details.SessionId);
      }
    },
  ),
  request(
    "ExternalDevices/ExternalPartyDisconnect",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyDisconnectDetails: either(
        record({ ExternalPartyDisconnectType: just("Nest") }),
        record({ ExternalPartyDisconnectType: just("ProvisionCamera"), DeviceId: int }),
      ),
    },
    ({ ExternalPartyDisconnectDetails: details }, { hub }) => {
      if (details.ExternalPartyDisconnectType === "Nest") {
        hub.externalParties.Nest = undefined;
        removeThermostats(hub);
        return;
      }
      // These cameras are found by type and number, unlike those of the cameras' service, which
      // findCamera looks up.
      const camera = hub.findNumbered(hub.id, deviceTypes.hdCamera, details.DeviceId);
      if (!camera) return refuse.NoRecordFound;
      hub.devices = hub.devices.filter((each) => each !== camera);
    },
  ),
  request(
    "ExternalDevices/ExternalPartyControl",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyControlDetails: either(
        record({ ExternalPartyControlType: just("Nest"), Commands: list(nestCommand) }),
        record({
          ExternalPartyControlType: cameras,
          Command: record({
            CommandType: just("ZoneStatus"),
            DeviceId: int,
            Status: just("Custom", "Private"),
          }),
        }),
      ),
    },
    ({ ExternalPartyControlDetails: details }, { hub }) => {
      if (details.ExternalPartyControlType === "Nest") {
        // map runs all the commands before find picks the first refusal. If the second of three
        // fails, the third is still carried out and the reply is the second's refusal. With no
        // refusal, find gives undefined, which means success.
        return details.Commands.map((command) => control(hub, command)).find(Boolean);
      }
      const camera = findCamera(hub, details.Command.DeviceId);
      if (!camera) return refuse.CameramanagerSetZoneStatusFailed;
      camera.ZoneProfile = details.Command.Status;
    },
  ),
  request(
    "ExternalDevices/ExternalPartyDelete",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyDeleteDetails: record({ ExternalPartyDeleteType: cameras, DeviceId: int }),
    },
    ({ ExternalPartyDeleteDetails: { DeviceId } }, { hub }) => {
      const camera = findCamera(hub, DeviceId);
      if (!camera) return refuse.CameramanagerDeleteCameraFailed;
      hub.devices = hub.devices.filter((each) => each !== camera);
    },
  ),
  request(
    "ExternalDevices/ExternalPartyUpgrade",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyUpgradeDetails: record({ ExternalPartyUpgradeType: cameras, DeviceId: int }),
    },
    ({ ExternalPartyUpgradeDetails: { DeviceId } }, { hub }) =>
      findCamera(hub, DeviceId)
        ? refuse.CameramanagerFirmwareVersionIsUpToDate
        : refuse.CameramanagerFirmwareVersionUpgradeFailed,
  ),
  request(
    "ExternalDevices/ExternalPartyRefresh",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyRefreshDetails: record({
        ExternalPartyRefreshType: cameras,
        DeviceId: optional(int),
      }),
    },
    (_, { hub }) =>
      hub.externalParties.Cameramanager ? undefined : refuse.CameramanagerRefreshFailed,
  ),
  request(
    "ExternalDevices/ExternalPartyGetRecordings",
    "hub",
    {
      ...numericHubAccount,
      ExternalPartyGetRecordingsDetails: record({
        ExternalPartyGetRecordingsType: cameras,
        DeviceId: optional(int),
        RecTime: optional(text),
      }),
    },
    ({ ExternalPartyGetRecordingsDetails: { DeviceId, RecTime = "" } }, { hub }) => {
      // Without an account this is 0. The two limits below then exclude each other, so nothing
      // counts as stored.
      const hours = hub.externalParties.Cameramanager?.ServicePackage.StorageHours ?? 0;
      // A recording exists if its time lies within the storage period but more than 180 seconds
      // ago. With 24 storage hours, that is from 86400 to 180 seconds before now. The times are
      // compared as text, and a missing RecTime is "", which fails the first comparison.
      const isStored =
        findCamera(hub, DeviceId) &&
        RecTime > hub.clock.time(-hours * 3600) &&
        RecTime < hub.clock.time(-180);
      return { ExternalPartyRecordings: { Recordings: isStored ? [{ RecTime }] : [] } };
    },
  ),
  request("ifttt/login", "account", { userName: text, password: text }, (_, { account }) => ({
    access_token: `token of ${account.email} & more`,
  })),
];
