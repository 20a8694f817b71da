import type { AnyView } from "@/base/view";
import { codes } from "@/codes";
import { findText, getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { LoadScreen } from "@/lib/screen_router";
import {
  infraredExtenders,
  isMainZWaveController,
  isManufacturerSpecificDevices,
} from "@/lib/zwave_util";
import { nameOf } from "@/modules/main/devices/device_title";
import { type Addresses, type FramedScreen, redirect, screen } from "@/modules/main/screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editorScratch } from "@/services/devices/edit/editor_scratch";
import { navigationState } from "@/services/navigation/navigation_state";
import { infraredAddresses } from "./infrared/addresses";

const { deviceTypes, subdeviceTypes } = codes;

/** Other kinds are shown as switches. */
const controls: Partial<Record<string, LoadScreen<new (options: { model: Device }) => AnyView>>> = {
  ZWaveThermostat: () => import("./zwave_thermostate_detail"),
  ZWaveDimmer: () => import("./zwave_dimmer_detail"),
  ZWaveLEDBulb: () => import("./zwave_ledbulb_detail"),
  ZWaveMIMO: () => import("./zwave_mimo_detail"),
  ZWaveDoorLock: () => import("./zwave_doorlock_detail"),
  ZWaveGlassBreakDetector: () => import("./zwave_glass_break_detector_detail"),
  ZWaveGarageDoorController: () => import("./zwave_garage_door_controller_detail"),
  ZWaveLockSensor: () => import("./zwave_lock_sensor_detail"),
};

/** The hub's own controller and repeaters have no screen. */
function zwaveControl(device: Device): FramedScreen | undefined {
  const kind = device.getSubTypeName();
  if (kind === "ZWaveExtender" || isMainZWaveController(device)) return undefined;
  const hasSettings = isManufacturerSpecificDevices(device, infraredExtenders);
  return screen({
    load: controls[kind] ?? (() => import("./zwave_switch_detail")),
    options: () => ({ model: device }),
    title: kind === "ZWaveLEDBulb" ? nameOf(device) : () => findText(kind),
    back: kind === "ZWaveMIMO" ? beforeModule() : navigationState.getLastPage(),
    animation: "level",
    settingsOf: hasSettings ? String(device.get("PkId")) : undefined,
  });
}

/** A module's outputs lead back to it, and it leads to where it was opened from. */
function beforeModule(): string | undefined {
  const fromPage = navigationState.getLastPage();
  if (!fromPage?.includes("zwaves/")) editorScratch.set({ fromPage });
  return editorScratch.get("fromPage");
}

const thermostatControl = (device: Device) =>
  screen({
    load: () => import("@/modules/main/nest/nest_thermostat_control"),
    options: () => ({ model: device }),
    title: nameOf(device),
    back: navigationState.getLastPage(),
    animation: "level",
  });

function childrenOf(id: string | undefined): Device[] {
  return devicesManager
    .getControllableDevices()
    .filter((device) => sameId(device.get("ParentDeviceId"), id));
}

export const smartHomeAddresses: Addresses = {
  zwaves: screen({
    load: () => import("./zwaves"),
    title: "smartHome",
    toplevel: true,
    animation: "level",
  }),
  "zwavesMultiChannel&:id": ({ params: { id } }) => {
    const root = devicesManager.getDeviceByPkId(id);
    if (!root) return redirect("zwaves");
    const isStrip = root.get("subType") === subdeviceTypes.ZWavePowerStrip;
    return screen({
      load: () => import("./zwaves_multi_channel"),
      title: isStrip ? nameOf(root) : "controlMultiChannel",
      back: "zwaves",
      animation: "level",
      section: "zwaves",
    });
  },
  "zwaves/:id": ({ params }) => {
    const device = devicesManager.getDeviceByPkId(params.id);
    if (!device) return redirect("zwaves");
    if (device.get("Type") === deviceTypes.NestThermostat) return thermostatControl(device);
    return device.get("Type") === deviceTypes.ZWave ? zwaveControl(device) : undefined;
  },
  "zwaves/:id/:outputId": ({ params: { id, outputId } }) => {
    const endpoints = childrenOf(id);
    const output = endpoints.find((device) => sameId(device.get("Id"), outputId));
    if (!output) return redirect("zwaves");
    return screen({
      load: () => import("./zwave_mimo_output_detail"),
      options: () => ({ model: output }),
      // The first half are inputs.
      title: () => `${getText("mimoOutput")}${Number(outputId) - endpoints.length / 2}`,
      back: "zwaves/:id",
      animation: "level",
      section: "zwaves",
    });
  },
  ...infraredAddresses,
};
