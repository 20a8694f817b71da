/*
 * Handles commands to a hub's Z-Wave controller and devices. Longer work is accepted at once and
 * goes on in named timers of the hub, whose results show up later as reports, progress or changed
 * devices. Commands to the controller itself pass through `atController`; adding, removing and
 * replacing devices goes to `begin` and `stop` of the simulated network. Commands to a single
 * device look it up first and refuse if it's missing.
 */
import type { DeviceRecord } from "../../src/wire/devices";
import type { Id } from "../../src/wire/reply";
import type { ZwaveActions } from "../../src/wire/zwave";
import { int, json, just } from "../checks";
import { deviceTypes, refuse } from "../codes";
import { newZwave } from "../devices";
import { emailHubAccount, hubAccount, operation, request } from "../endpoint";
import type { Hub } from "../hub";
import { observe } from "../polling";
import { begin, findController, removeNode, report, stop } from "../zwave_network";
import { execute, isKnown } from "../zwave_nodes";

/** Simulates an update of the routes in a Z-Wave network: first the network, then its devices. */
function updateNetwork(hub: Hub, controller: DeviceRecord) {
  const setProgress = (processPercentage: number, processState: number) => {
    hub.progress = { processPercentage, processType: 2, processState };
  };
  setProgress(0, 0);
  // Both timers count from the start, so the phase of the devices lasts from step 3 to step 6. The
  // percentage goes from 0 to 50 and ends at -1, not at 100.
  hub.after("network update: devices", 3 * hub.stepTime, () => setProgress(50, 1));
  hub.after("network update: end", 6 * hub.stepTime, () => {
    setProgress(-1, 2);
    const results = { NETWORK_UPDATE_STATUS: "Done", NETWORK_UPDATE_STATUS_FAILED_DEVICES: "" };
    report(hub, controller, results);
  });
}

/**
 * Removes the Z-Wave devices that share the controller's `PanelId`, but not the controller itself.
 * Other kinds of devices and those of another panel stay.
 */
function forgetNetwork(hub: Hub, controller: DeviceRecord) {
  hub.devices = hub.devices.filter(
    ({ Type, PanelId, Id }) =>
      Type !== deviceTypes.zwave || PanelId !== controller.PanelId || Id === controller.Id,
  );
}

function resetController(hub: Hub, controller: DeviceRecord) {
  // The devices vanish at once, while the report of success follows 5 seconds later.
  forgetNetwork(hub, controller);
  hub.after("controller reset", 5, () =>
    report(hub, controller, { RESET_FACTORY_SETTINGS_STATUS: "Ok" }),
  );
}

/** Attributes of a controller in its own network, and below as a member of another network. */
const ownNetwork = {
  CONTROLLER_IS_REAL_PRIMARY: "True",
  CONTROLLER_IS_SECONDARY: "False",
  CONTROLLER_ON_OTHER_NETWORK: "False",
  NETWORK_JOIN_STATUS: "DongleSuccessfullyExcluded",
};
const otherNetwork = {
  CONTROLLER_IS_REAL_PRIMARY: "False",
  CONTROLLER_IS_SECONDARY: "True",
  CONTROLLER_IS_SUC: "False",
  CONTROLLER_NODE_ID_SERVER_PRESENT: "False",
  CONTROLLER_ON_OTHER_NETWORK: "True",
  NETWORK_JOIN_STATUS: "DongleSuccessfullyIncluded",
};

/**
 * `operation`: 4 joins another network, whose controller becomes a device of the house; 5 leaves
 * it; 6 stops joining.
 */
function changeNetwork(hub: Hub, controller: DeviceRecord, operation: number) {
  // A new operation replaces one that is still waiting; for 6 this is all there is to do.
  hub.cancel("other network");
  if (operation === 6) return;
  const isJoining = operation === 4;
  hub.after("other network", 3 * hub.stepTime, () => {
    // The old devices go when the change takes effect and not before, so an operation stopped in
    // time leaves them in place.
    forgetNetwork(hub, controller);
    report(hub, controller, isJoining ? otherNetwork : ownNetwork);
    if (!isJoining) return;
    const host = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER" };
    hub.devices.push(newZwave(hub, "Other controller", 1, "BASIC", host, { Id: 1 }));
  });
}

/**
 * Returns a handler for a command to a hub's Z-Wave controller. It refuses the request if there is
 * no controller.
 */
function atController<B extends { panelId: Id }>(
  run: (hub: Hub, controller: DeviceRecord, body: B) => void,
) {
  return (body: B, { hub }: { hub: Hub }) => {
    const controller = findController(hub, body.panelId);
    if (!controller) return refuse.NoRecordFound;
    // The result of `run` is ignored, so it can't refuse: the request is accepted once the
    // controller is found.
    run(hub, controller, body);
    return hub.accept();
  };
}

const path = "zwave/InvokeApi";

export const zwave = [
  operation(
    path,
    "StartRediscoveryNetwork",
    "command",
    emailHubAccount,
    atController(updateNetwork),
  ),
  operation(
    path,
    "ResetDongleToFactory",
    "command",
    emailHubAccount,
    atController(resetController),
  ),
  operation(path, "RemoveDevice", "command", emailHubAccount, ({ panelId }, { hub }) =>
    begin(hub, panelId, "exclusion"),
  ),
  operation(path, "AbortRemoveDevice", "command", emailHubAccount, (_, { hub }) => {
    stop(hub);
  }),
  operation(path, "AddDevice", "command", emailHubAccount, ({ panelId }, { hub }) =>
    begin(hub, panelId, "inclusion"),
  ),
  operation(path, "AbortAddDevice", "command", emailHubAccount, (_, { hub }) => {
    stop(hub);
  }),
  operation(
    path,
    "ForceRemoveDevice",
    "command",
    { ...emailHubAccount, deviceId: int },
    ({ panelId, deviceId }, { hub }) => {
      // Here `deviceId` is looked up together with the panel and the device type. The requests
      // below that use `findDevice` take an id that suffices alone, the kind that rules call
      // `DevicePkId`.
      const node = hub.findNumbered(panelId, deviceTypes.zwave, deviceId);
      if (!node) return refuse.NoRecordFound;
      // A node that still responds has to be excluded instead.
      if (!node.hasSupervisionFault) return refuse.WrongDeviceType;
      // Arm type 3 is the one state in which a node may be removed by force.
      if (hub.state.ArmType !== 3) return refuse.PanelArmed;
      removeNode(hub, node);
    },
  ),
  operation(
    path,
    "ChangeDongleRole",
    "command",
    { ...emailHubAccount, role: just(0) },
    atController((hub, controller) =>
      hub.after("controller role", hub.stepTime, () =>
        report(hub, controller, {
          CONTROLLER_IS_REAL_PRIMARY: "True",
          CONTROLLER_IS_SECONDARY: "False",
        }),
      ),
    ),
  ),
  operation(
    path,
    "ManageControllerProcess",
    "command",
    { ...emailHubAccount, operation: int },
    atController((hub, controller, body) => changeNetwork(hub, controller, body.operation)),
  ),
  operation(
    "zwave/InvoKeAPI",
    "ExecuteShortAction",
    "command",
    { ...emailHubAccount, deviceId: int, actions: just("Refresh") },
    ({ panelId, deviceId }, { hub }) => {
      const node = hub.findNumbered(panelId, deviceTypes.zwave, deviceId);
      if (!node) return refuse.NoRecordFound;
      // A refresh sets the time alone; the attributes keep their values.
      node.updateTime = hub.clock.time();
      return hub.accept();
    },
  ),
  request(
    "zwavedevices/replacefailingnode",
    "command",
    { ...hubAccount, deviceId: int },
    ({ deviceId }, { hub }) => {
      const node = hub.findDevice(deviceId);
      // Replacing a node is begun as an inclusion, with the old node passed along.
      return node ? begin(hub, node.PanelId, "inclusion", node) : refuse.NoRecordFound;
    },
  ),
  request(
    "ZWaveDevices/ExecuteActions",
    "command",
    { ...hubAccount, deviceId: int, actions: json },
    ({ deviceId, actions }, { hub }) => {
      const device = hub.findDevice(deviceId);
      if (!device) return refuse.NoRecordFound;
      const { ZwaveActions: commands } = JSON.parse(actions) as ZwaveActions;
      // The whole list is checked first, so one unknown command keeps the others from running.
      if (!commands.every(isKnown)) return refuse.WrongCommandCode;
      if (hub.nodesMood === "refusing") return refuse.PanelReturnedErrorCode;
      // The answer means that the hub took the commands, not that they ran. In the mood "willing"
      // they run one step later; in a mood other than that and "refusing", the request is accepted
      // and nothing follows.
      const answer = hub.accept();
      if (hub.nodesMood === "willing") {
        hub.after(`command ${answer.Value}`, hub.stepTime, () => {
          for (const command of commands) execute(hub, device, command);
          observe(hub);
        });
      }
      return answer;
    },
  ),
];
