/*
 * Turns keys typed in the terminal into events in a simulated house and says in one text what came
 * of them. `shortcuts` joins the table of keys to a simulator: at each press it takes the house in
 * use, finds the present name of the key's device, runs the key and passes the text to `say`. The
 * state lives in the house and its hub, not in the table, so keys that toggle something read the
 * current state first.
 */
import { deviceTypes, type ResponseCode, responses } from "./codes";
import type { House } from "./house";
import type { PlanKind } from "./plans";
import type { Simulator } from "./simulator";

/**
 * `run` may throw to report a failure, since `shortcuts` says the error's message. For a key
 * without a `device`, `name` is an empty string.
 */
interface Key {
  key: string;
  description: string;
  /** The device that the key affects, by the name that it has at the start. */
  device?: string;
  /**
   * Carries out the key's action and returns what happened. `name` is the device's present name,
   * since the app may have changed it.
   */
  run: (home: House, name: string) => string;
}

/**
 * The state is read again after the change, so the text tells how the door is and not what was
 * attempted.
 */
function toggleDoor(home: House, name: string) {
  if (home.device(name).isOpen) home.close(name);
  else home.open(name);
  return `${name} is ${home.device(name).isOpen ? "open" : "closed"}`;
}

/**
 * The result has three shapes: a number is a response code, an object with `Value` means that
 * arming has begun, and otherwise `FaultDevices` lists what prevents it. The number has to be
 * ruled out first, because `in` throws on a number.
 */
function arm(home: House, partition: number) {
  const result = home.arm(partition);
  if (typeof result === "number") return `can't be armed: ${responses[result as ResponseCode]}`;
  if ("Value" in result) return "arming";
  return `can't be armed because of ${result.FaultDevices.map(({ Label }) => Label).join(", ")}`;
}

/**
 * The plan is read only after the change, so the text describes the new one. The first ten
 * characters of the end date are enough for a day such as 2030-01-31.
 */
function plan(home: House, kind: PlanKind) {
  home.changePlan(kind);
  const { name, panelEndDate } = home.hub.plan;
  return `the service plan is "${name}" until ${panelEndDate.slice(0, 10)}`;
}

function readOutbox({ outbox }: House) {
  // `filter(Boolean)` drops an empty body or a missing attachment, which would otherwise leave a
  // blank line. Further lines of a mail are indented by four spaces, its first by two.
  const mails = outbox.map(({ to, subject, body, attachment }) =>
    [`to ${to}: ${subject}`, body, attachment && `with "${attachment}"`]
      .filter(Boolean)
      .join("\n    "),
  );
  return mails.length ? `mails\n  ${mails.join("\n  ")}` : "no mail was sent";
}

/**
 * Each key has to differ from the others and from "h", which lists them. A `device` has to match a
 * name from the world's start exactly.
 */
const keys: Key[] = [
  {
    key: "d",
    description: "open or close the front door",
    device: "Front door",
    run: toggleDoor,
  },
  {
    key: "b",
    description: "break in through the kitchen window, or close it again",
    device: "Kitchen window",
    // An open window is just closed. Otherwise the result of `open` decides: if it is falsy, the
    // intrusion alarm is raised here.
    run: (home, name) => {
      if (home.device(name).isOpen) return toggleDoor(home, name);
      if (!home.open(name)) home.alarm("intrusion", name);
      return "someone broke in";
    },
  },
  {
    key: "f",
    description: "start a fire in the kitchen",
    device: "Kitchen smoke detector",
    run: (home, name) => {
      home.alarm("fire", name);
      return "smoke in the kitchen";
    },
  },
  {
    key: "w",
    description: "flood the bathroom",
    device: "Bathroom flood detector",
    run: (home, name) => {
      home.alarm("flood", name);
      return "water in the bathroom";
    },
  },
  {
    key: "s",
    description: "press the panic button",
    device: "Dana's key fob",
    run: (home, name) => {
      home.alarm("panic", name);
      return "somebody calls for help";
    },
  },
  { key: "a", description: "arm away at the keypad", run: (home) => arm(home, 0) },
  { key: "n", description: "arm for the night at the keypad", run: (home) => arm(home, 2) },
  {
    key: "x",
    description: "disarm at the keypad",
    run: (home) => {
      home.disarm();
      return "disarmed";
    },
  },
  {
    key: "p",
    description: "cut or restore the mains power",
    // The argument is the wanted state, hence the negation.
    run: (home) => {
      home.setMainsPower(!home.hub.state.IsMainPowerConnected);
      return `mains power ${home.hub.state.IsMainPowerConnected ? "on" : "off"}`;
    },
  },
  {
    key: "l",
    description: "lose or restore the hub's connection",
    // No negation here: a hub that is offline now is the one to put online.
    run: (home) => {
      home.setOnline(home.hub.state.IsPanelOffline);
      return `hub ${home.hub.state.IsPanelOffline ? "offline" : "online"}`;
    },
  },
  {
    key: "g",
    description: "lose or restore the repeater in the garage",
    device: "Garage",
    // `panelState` is fetched before the change and read again after it, so the text relies on
    // `setRepeaterOnline` changing that same object. `Boolean` turns a missing state into false.
    run: (home, name) => {
      const { panelState } = home.device(name);
      home.setRepeaterOnline(name, Boolean(panelState?.IsPanelOffline));
      return `repeater ${panelState?.IsPanelOffline ? "offline" : "online"}`;
    },
  },
  { key: "1", description: "change to the full service plan", run: (home) => plan(home, "full") },
  {
    key: "2",
    description: "change to a plan without most extras",
    run: (home) => plan(home, "restricted"),
  },
  { key: "3", description: "change to a plan that ends soon", run: (home) => plan(home, "ending") },
  {
    key: "k",
    description: "switch on the device that the app is adding",
    run: (home) => `found ${home.wakeNewDevice().Name}`,
  },
  {
    key: "e",
    description: "switch on a device that is installed already, while the app adds one",
    run: (home) => {
      home.wakeWrongDevice(14);
      return "found a device that it knows";
    },
  },
  {
    key: "v",
    description: "switch on a device of another kind than the app adds",
    run: (home) => {
      home.wakeWrongDevice(15);
      return "found a device of another kind";
    },
  },
  {
    key: "i",
    description: "put new batteries into the front door's sensor, for an installer",
    device: "Front door",
    run: (home, name) => `${home.powerUp(name).Name} has power again`,
  },
  {
    key: "z",
    description: "press the button on a Z-Wave device of the house",
    run: (home) => {
      // Leaves out the controller, which has number 0, the endpoints of other nodes and the nodes
      // that have failed.
      const nodes = home.hub.devices.filter(
        ({ Type, Id, ParentDeviceId, hasSupervisionFault }) =>
          Type === deviceTypes.zwave && Id && !ParentDeviceId && !hasSupervisionFault,
      );
      // If no node qualifies, the name is undefined and the call amounts to `pressButton()`, as
      // for the key "y".
      return `pressed the button on ${home.pressButton(nodes[0]?.Name).Name}`;
    },
  },
  {
    key: "y",
    description: "press the button on a Z-Wave device fresh from its box",
    run: (home) => `pressed the button on a new ${home.pressButton().Name}`,
  },
  {
    key: "t",
    description: "let Z-Wave devices refuse commands, then ignore them, then obey again",
    // The table maps each mood to the one after it, so three presses lead back to the start. `as
    // const` keeps the moods as literal types, which the assignment needs.
    run: ({ hub }) => {
      const next = { willing: "refusing", refusing: "silent", silent: "willing" } as const;
      hub.nodesMood = next[hub.nodesMood];
      return `Z-Wave devices are ${hub.nodesMood}`;
    },
  },
  {
    key: "r",
    description: "add a rule of each further kind",
    run: (home) => `${home.addRules().length} more rules`,
  },
  {
    key: "m",
    description: "add a sample of each kind of device",
    run: (home) => `${home.addSamples().length} more devices`,
  },
  {
    key: "c",
    description: "open the link in the last mail that asks to confirm an address",
    run: (home) => `${home.confirmAddress()} is confirmed`,
  },
  { key: "o", description: "read the mails that the cloud has sent", run: readOutbox },
];

/** Keys for the server's terminal, each followed by Enter; "h" lists them. */
export function shortcuts(simulator: Simulator, say: (text: string) => void) {
  // Looked up once, before the app can rename anything. The hubs are searched in order, so the
  // first device with a name wins.
  const devices = simulator.cloud.hubs.flatMap((hub) => hub.devices);
  return keys.map(({ key, description, device = "", run }) => {
    // `PkId` is 0 for a key without a device and for a name that isn't found.
    const { PkId = 0 } = devices.find(({ Name }) => Name === device) ?? {};
    return {
      key,
      description,
      // The house is chosen at each press, so the keys follow the app when it switches to another
      // hub.
      action: () => {
        try {
          const home = simulator.houseInUse();
          // If the hub in use doesn't have the device, the name from the start is passed on.
          say(run(home, home.hub.findDevice(PkId)?.Name ?? device));
        } catch (error) {
          // Failures such as "There is no hub" end up as text in the terminal instead of leaving
          // the action as an exception.
          say((error as Error).message);
        }
      },
    };
  });
}
