/*
 * Builds the cloud that a simulation starts from: accounts, houses with members and devices, staff
 * logins and unused serial numbers. `buildWorld` creates the accounts first, because memberships
 * and staff logins refer to the account objects, then adds each hub with its members and devices.
 * `furnishHome` fills the main house and expects its members to be there already, as some devices
 * belong to one of them. Everything is attached to a new `Cloud` on each call, which is also the
 * result.
 */
import { createHash } from "node:crypto";
import type { Clock } from "./clock";
import { Cloud } from "./cloud";
import { builders as samples } from "./debug_data_devices";
import { addDevice, addModule, addRepeater, addZwave, addZwaveController } from "./devices";
import { inventPast } from "./past";
import { dailyRules } from "./rules";
import { settings } from "./settings";

/** Returns the digest of a PIN, as the app keeps it on the server. */
export const digestPin = (pin = "") =>
  createHash("sha256")
    .update((settings.pincodeDigestPrefix ?? "") + pin)
    .digest("hex");

const appLicationId = settings.applicationType ?? "";
/**
 * The settings' prefix is hashed in front of the PIN, so another prefix gives another digest for
 * the same "1234".
 */
const pincode = digestPin("1234");
/**
 * This entry belongs to the account and is therefore not at panel level, unlike `withKnownCode`,
 * which goes with a membership. In both, `value` is JSON text.
 */
const withPin = [{ appLicationId, isPanelLevel: false, value: JSON.stringify({ pincode }) }];
/**
 * The code length that the user already knows. Without it, the app would announce a new code for
 * the tags.
 */
const withKnownCode = [
  { appLicationId, isPanelLevel: true, value: JSON.stringify({ lastAccessCodeLength: 4 }) },
];

/** Everybody's password, so that nobody has to look it up. */
export const password = "Demo1234";

/**
 * The keys become the names in `people`. Extra fields put an account into a special state:
 * `isLocked` makes `serve` answer `Lockout`, and `passwordExpired` makes it refuse requests that
 * need a hub. "homeless" joins no hub, so such requests get `NoAssociatedPanel`.
 */
export const accounts = {
  demo: { email: "demo@example.com", name: "Dana Demo", phone: "+441632960001", storages: withPin },
  partner: { email: "partner@example.com", name: "Pat Demo", phone: "+441632960002" },
  neighbour: { email: "neighbour@example.com", name: "Nell Next" },
  terms: { email: "terms@example.com", name: "Tim Terms", readTerms: false },
  unconfirmed: { email: "unconfirmed@example.com", name: "Una Firmed", emailConfirmation: 1 },
  expired: { email: "expired@example.com", name: "Ed Expired", passwordExpired: true },
  locked: { email: "locked@example.com", name: "Lou Locked", isLocked: true },
  homeless: { email: "homeless@example.com", name: "Holly Homeless" },
  /** The hub accounts behind the staff logins. */
  installer: { email: "installer.hub@example.com", name: "Installer" },
  guard: { email: "guard.hub@example.com", name: "Guard" },
};

/** Logins of the service provider's people, each for the hub "Home" (1001). */
const staff = {
  installer: "installer@provider.example",
  guard: "guard@provider.example",
} as const;

/** The accounts and houses that every simulation begins with. */
export function buildWorld(clock: Clock) {
  const cloud = new Cloud(clock);
  // `Object.fromEntries` forgets which keys there are, so the cast brings them back and a misspelt
  // `people.dmeo` fails to compile. `password` comes after the spread and would override one in
  // the fields.
  const people = Object.fromEntries(
    Object.entries(accounts).map(([key, fields]) => [
      key,
      cloud.addAccount({ ...fields, password }),
    ]),
  ) as Record<keyof typeof accounts, ReturnType<Cloud["addAccount"]>>;

  // Keep this hub first: `houseInUse` falls back to `cloud.hubs[0]` until the app has polled.
  const home = cloud.addHub({ name: "Home", serialNumber: "HOME1001" });
  // Dana has to be the first member, since `furnishHome` gives the tag and the key fob to
  // `members[0]`.
  cloud.addMember(home, people.demo, "master", { storages: withKnownCode });
  cloud.addMember(home, people.partner, "standard");
  cloud.addMember(home, people.installer, "installer");
  cloud.addMember(home, people.guard, "guard", { accessCode: "123456" });
  furnishHome(home);
  inventPast(home, [people.demo, people.partner]);

  // The demo account belongs to this hub too, so it has two to switch between, and this one is
  // without Z-Wave.
  const cottage = cloud.addHub({ name: "Cottage", serialNumber: "COTT1002" });
  cloud.addMember(cottage, people.demo, "master");
  cottage.state.IsZWaveEnabled = false;
  addDevice(cottage, "contact", "Cottage door", { securityMode: 16 });
  addDevice(cottage, "motion", "Cottage hall");
  addDevice(cottage, "water", "Boiler room");
  addDevice(cottage, "siren", "Cottage siren");

  const flat = cloud.addHub({ name: "Flat", serialNumber: "FLAT1003" });
  cloud.addMember(flat, people.neighbour, "master");
  // With a membership here, "terms" and "unconfirmed" get past the check for a hub in `serve`, so
  // their own state is what the app meets. `as const` keeps the keys usable as an index of
  // `people`.
  for (const key of ["terms", "unconfirmed", "expired", "locked"] as const) {
    cloud.addMember(flat, people[key], "standard");
  }
  addDevice(flat, "contact", "Flat door", { securityMode: 16 });
  addDevice(flat, "motion", "Flat hall");

  // Each key of `staff` has to exist in `accounts` as well: "guard" links the login to the account
  // that is a member of the home.
  for (const [key, email] of Object.entries(staff)) {
    cloud.staff.push({ email, password, hubAccount: people[key as keyof typeof staff] });
  }
  // Nobody is a member of this hub, so `serve` refuses requests for it that need a membership.
  cloud.addHub({ name: "Returned hub", serialNumber: "RESET004" });
  cloud.freeSerials.push("NEWHUB01", "NEWHUB02", "NEWHUB03");
  cloud.freeRepeaters.push("REPEAT01");
  return cloud;
}

/**
 * The terminal's keys look up devices such as "Front door", "Kitchen window" and "Garage" by these
 * names. After a change here, the key would no longer find its device.
 */
function furnishHome(home: ReturnType<Cloud["addHub"]>) {
  addDevice(home, "contact", "Front door", { securityMode: 16, chime: true });
  addDevice(home, "contact", "Back door");
  addDevice(home, "contact", "Kitchen window");
  const { PkId, Id, Type, Name } = addDevice(home, "motion", "Living room");
  // Four fields are copied instead of keeping the record, so a later change of the sensor's name
  // doesn't show up here.
  home.settings.DefaultTemperatureDevice = { PkId, Id, Type, Name };
  addDevice(home, "camera", "Hall camera");
  addDevice(home, "smoke", "Kitchen smoke detector", { temperatureLevel: 23 });
  addDevice(home, "water", "Bathroom flood detector");
  addDevice(home, "siren", "Siren");
  addDevice(home, "keypad", "Entrance keypad");
  // Without members, `dana` would be undefined and the tag and the key fob would have no owner.
  const [dana] = home.members;
  const owner = { owner: dana?.id, userName: dana?.account.name };
  addDevice(home, "tag", "Dana's tag", { ...owner, serialNumber: "04A1B2C3D4E5F607" });
  addDevice(home, "keyFob", "Dana's key fob", owner);

  addZwaveController(home);
  addZwave(home, "Garden lights", 16, "BASIC SWITCH_BINARY", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
    SWITCH_BINARY_Value: "0",
  });
  addZwave(home, "Dining table", 17, "BASIC SWITCH_MULTILEVEL", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL",
    SWITCH_MULTILEVEL_Value: "40",
  });
  addZwave(home, "Front door lock", 64, "BASIC DOOR_LOCK BATTERY", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_ENTRY_CONTROL",
    DOOR_LOCK_DoorLockMode: "255",
  });
  // The precision is the number of decimals: the sensor's "205" with precision 1 means 20.5, while
  // the setpoint "21" with precision 0 means 21.
  addZwave(home, "Heating", 8, "BASIC THERMOSTAT_MODE THERMOSTAT_SETPOINT SENSOR_MULTILEVEL", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_THERMOSTAT",
    THERMOSTAT_MODE_Mode: "1",
    THERMOSTAT_MODE_BitMask: "7",
    THERMOSTAT_SETPOINT_BitMask: "6",
    THERMOSTAT_SETPOINT_SetpointType: "1",
    THERMOSTAT_SETPOINT_Value: "21",
    THERMOSTAT_SETPOINT_Precision: "0",
    THERMOSTAT_SETPOINT_Scale: "0",
    SENSOR_MULTILEVEL_SensorValue: "205",
    SENSOR_MULTILEVEL_Precision: "1",
    SENSOR_MULTILEVEL_Scale: "0",
  });

  // One after the other, since each gets the next free number.
  for (const build of [
    samples.getTagReaderJson,
    samples.getUTJson,
    samples.getZwaveRGBLedBulbJson,
    samples.getZwaveZXT120ThermostatJson,
    samples.getZwaveLockSensorJson,
    samples.getZwaveGlassBreakJson,
    samples.getZwaveGarageDoorJson,
    samples.getNestJson,
  ]) {
    // Each device has to be in the list before the next builder runs. If all were built first and
    // then added, the builders would see the same list and choose the same number.
    home.devices.push(build(home));
  }
  addModule(home, "MIMO-4");
  home.externalParties.Nest = { Home: { NestName: "Town house", AwayState: "Home" } };

  // The repeater comes before its devices, because they take over its `PanelId` to show that they
  // are connected through it and not directly to the hub.
  const garage = addRepeater(home, "Garage", 10_000_559);
  const inGarage = { PanelId: garage.panelState?.PanelId };
  addDevice(home, "contact", "Garage side door", inGarage);
  addDevice(home, "motion", "Workbench", inGarage);

  // By now the devices are in place, so `dailyRules` gets the home fully furnished.
  home.rules.push(...dailyRules(home));
  home.contacts.push({
    firstName: "Nell",
    lastName: "Next",
    email: "neighbour@example.com",
    mobile: "+441632960003",
    homePhone: null,
    workPhone: null,
    order: 1,
    panelId: home.id,
    callBeforeEmergencyServices: true,
  });
}
