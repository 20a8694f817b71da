import type { DeviceRecord } from "../src/wire/devices";
import { registerForCameras } from "./cameras";
import { type Cloud, confirmationSubject } from "./cloud";
import { type AlarmKind, deviceTypes, type Role } from "./codes";
import { getDebugDevices } from "./debug_data_devices";
import { addDevice, addPowerStrip } from "./devices";
import type { Hub } from "./hub";
import { measure, powerUp } from "./installer";
import { type PlanKind, plans } from "./plans";
import { observe } from "./polling";
import { connectRepeater } from "./repeaters";
import { furtherRules } from "./rules";
import { arm, disarm, raiseAlarm, tellRepeaters, trip } from "./security";
import { newPlug, pressButton } from "./zwave_network";

/** Makes things happen in and around a house. The app notices them with its next poll. */
export class House {
  constructor(
    private readonly cloud: Cloud,
    private readonly ownHub: Hub,
  ) {}

  /** The hub, after all tasks that are due have run. */
  get hub() {
    this.cloud.clock.settle();
    return this.ownHub;
  }

  /** What the cloud has sent by mail, newest last. */
  get outbox() {
    return this.cloud.mails;
  }

  /** Opens the link in the last mail that asks to confirm an address, and returns that address. */
  confirmAddress() {
    const mail = this.outbox.findLast(({ subject }) => subject === confirmationSubject);
    if (!mail) throw new Error("nobody was asked to confirm an address");
    this.cloud.confirmAddress(mail.to);
    return mail.to;
  }

  device(name: string) {
    const device = this.hub.devices.find((each) => each.Name === name);
    if (!device) throw new Error(`There is no "${name}" in ${this.hub.name}`);
    return device;
  }

  /** Opens a door or window; in an armed house that trips the alarm. Returns whether it did. */
  open(name: string) {
    const device = this.device(name);
    device.isOpen = true;
    this.hub.note(510, { device });
    return trip(this.hub, device);
  }

  close(name: string) {
    const device = this.device(name);
    device.isOpen = false;
    this.hub.note(511, { device });
  }

  /** Someone walks past a motion detector. */
  move(name: string) {
    trip(this.hub, this.device(name));
  }

  /** Raises an alarm whatever the hub's state. */
  alarm(kind: AlarmKind, deviceName?: string) {
    raiseAlarm(this.hub, kind, deviceName === undefined ? undefined : this.device(deviceName));
  }

  /** Changes any fields of a device: `change("Siren", { hasLowBattery: true })`. */
  change(name: string, fields: Partial<DeviceRecord>) {
    Object.assign(this.device(name), fields);
  }

  setMainsPower(isOn: boolean) {
    this.hub.state.IsMainPowerConnected = isOn;
    this.hub.note(314, { data: isOn ? "True" : "False" });
  }

  /** Cuts the hub off from the server, or brings it back. */
  setOnline(isOnline: boolean) {
    this.hub.state.IsPanelOffline = !isOnline;
    this.hub.note(isOnline ? 705 : 706);
  }

  /**
   * Makes polls report each change so many seconds after the first poll that could have shown it.
   * Arming and disarming are still reported at once.
   */
  reportLate(seconds: number) {
    Object.assign(this.hub, { lag: seconds, unreported: [] });
    observe(this.hub);
  }

  setRepeaterOnline(name: string, isOnline: boolean) {
    const { panelState } = this.device(name);
    if (panelState) panelState.IsPanelOffline = !isOnline;
    tellRepeaters(this.hub);
  }

  /** Arms at the keypad: 0 away, 1 day, 2 night. */
  arm(partition = 0, isForced = false) {
    return arm(this.hub, partition, isForced);
  }

  disarm() {
    disarm(this.hub);
  }

  add(kind: keyof typeof deviceTypes, name: string, fields?: Partial<DeviceRecord>) {
    if (kind === "cloudCamera") registerForCameras(this.hub);
    return addDevice(this.hub, kind, name, fields);
  }

  /** Adds a sample of each kind of device. */
  addSamples() {
    const samples = getDebugDevices(this.hub);
    registerForCameras(this.hub);
    this.hub.devices.push(...samples);
    return samples;
  }

  /**
   * Adds a power strip, and a rule for each kind of trigger that the house's first rules don't
   * have.
   */
  addRules() {
    addPowerStrip(this.hub, "Desk");
    const rules = furtherRules(this.hub);
    this.hub.rules.push(...rules);
    return rules;
  }

  rule(name: string) {
    const rule = this.hub.rules.find((each) => each.Name === name);
    if (!rule) throw new Error(`There is no rule "${name}" in ${this.hub.name}`);
    return rule;
  }

  /**
   * Reports that the hub failed to run or save a rule. `reason` is a `StatusDescription` from 1 to
   * 18.
   */
  failRule(name: string, reason: number) {
    this.rule(name).LastPanelStatusResponse = { Status: 4, StatusDescription: reason };
  }

  remove(name: string) {
    const device = this.device(name);
    this.hub.devices = this.hub.devices.filter((each) => each !== device);
  }

  /** Presses the button on a Z-Wave device: one of the house by its name, or a new one. */
  pressButton(device: string | ((hub: Hub) => DeviceRecord) = newPlug) {
    const isKnown = typeof device === "string";
    const node = isKnown ? this.device(device) : device(this.hub);
    pressButton(this.hub, node, isKnown);
    return node;
  }

  /** Takes a device's batteries out and puts them in, for an installer or a radio test. */
  powerUp(name: string) {
    powerUp(this.hub, this.device(name));
    return this.device(name);
  }

  /**
   * Switches on a device that the hub can't add: 14 if it is installed already, 15 if it is of
   * another kind than the app is adding.
   */
  wakeWrongDevice(reason: 14 | 15) {
    const { hub } = this;
    if (!hub.learning) throw new Error(`${hub.name} is not waiting for a device`);
    hub.messages.push({ commandId: hub.learning.commandId, commandCode: reason });
    hub.learning = undefined;
    hub.cancel("learning");
  }

  /** Switches on the device that the app is adding. */
  wakeNewDevice() {
    const { hub } = this;
    const { learning } = hub;
    if (!learning) throw new Error(`${hub.name} is not waiting for a device`);
    const { deviceType, panelId, ownerUserId, isChime, securityMode, accessCode, partition } =
      learning.request;
    hub.learning = undefined;
    hub.cancel("learning");
    hub.messages.push({ commandId: learning.commandId, commandCode: 0 });
    if (deviceType === deviceTypes.repeater) return connectRepeater(hub);

    const kinds = Object.keys(deviceTypes) as (keyof typeof deviceTypes)[];
    const kind = kinds.find((each) => deviceTypes[each] === deviceType) ?? "contact";
    const owner = hub.members.find((member) => member.id === ownerUserId);
    const device = this.add(kind, `New ${kind}`, {
      PanelId: Number(panelId),
      chime: isChime,
      securityMode,
      dayPartition: (partition & 2) > 0,
      nightPartition: (partition & 4) > 0,
      ...(owner && { owner: owner.id, userName: owner.account.name }),
      ...(accessCode && { accessCode }),
    });
    if (hub.installation) {
      hub.installation.installedPkId = device.PkId;
      measure(hub);
    }
    return device;
  }

  /** Makes somebody a user of the hub, with a new account if they have none. */
  addUser(email: string, name: string, role: Role = "standard") {
    const known = this.cloud.findAccount(email);
    const account = known ?? this.cloud.addAccount({ email, name, password: "Demo1234" });
    return this.cloud.addMember(this.hub, account, role);
  }

  removeUser(email: string) {
    this.hub.members = this.hub.members.filter((member) => member.account.email !== email);
  }

  changePlan(kind: PlanKind) {
    this.hub.plan = plans[kind](this.hub.clock);
  }
}
