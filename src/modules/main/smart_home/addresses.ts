/*
 * Maps the addresses of the smart home to screens. Handlers with an id look the device up in
 * devicesManager when the address is visited, and redirect to "zwaves" if it isn't there. For a
 * single device, control() finds the screen by the device's kind and adds title, way back and
 * settings. The screens themselves are imported on demand.
 */
import { codes } from "@/codes";
import { findText, getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { infraredExtenders, isManufacturerSpecificDevices } from "@/lib/zwave_util";
import { nameOf } from "@/modules/main/devices/device_title";
import { type Addresses, type FramedScreen, redirect, screen } from "@/modules/main/screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editorScratch } from "@/services/devices/edit/editor_scratch";
import { navigationState } from "@/services/navigation/navigation_state";
import { infraredAddresses } from "./infrared/addresses";

const { deviceTypes, subdeviceTypes } = codes;

/**
 * Returns the screen that controls a device. A device without one, such as the hub's own
 * controller, leads back to the list.
 */
async function control(device: Device): Promise<FramedScreen | undefined> {
  const kind = device.getSubTypeName();
  // Read before the first await, so that the page before is still the one that led here.
  const back = kind === "ZWaveMIMO" ? beforeModule() : navigationState.getPageBefore();
  const { controlOf } = await import("./kinds");
  const load = controlOf(device);
  if (!load) return redirect("zwaves");
  // These kinds are titled with the device's own name. The others get the text for their kind,
  // looked up by a function when the title is needed.
  const isNamed = kind === "ZWaveLEDBulb" || device.get("Type") === deviceTypes.NestThermostat;
  const hasSettings = isManufacturerSpecificDevices(device, infraredExtenders);
  return screen({
    load,
    options: () => ({ model: device }),
    title: isNamed ? nameOf(device) : () => findText(kind),
    back,
    animation: "level",
    settingsOf: hasSettings ? String(device.get("PkId")) : undefined,
  });
}

/**
 * Returns the page from which a module was opened. That isn't always the last page, since the
 * module's outputs lead back to the module.
 */
function beforeModule(): string | undefined {
  const fromPage = navigationState.getPageBefore();
  // Opened from "zwaves", the module stores that page. On the return from "zwaves/7/3" the page
  // before contains "zwaves/", so the stored "zwaves" stays and is returned. Without this, module
  // and output would lead back to each other.
  if (!fromPage?.includes("zwaves/")) editorScratch.set({ fromPage });
  return editorScratch.get("fromPage");
}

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
    return device ? control(device) : redirect("zwaves");
  },
  "zwaves/:id/:outputId": ({ params: { id, outputId } }) => {
    // The number of endpoints also sets the title below: with four of them, the output with Id 3
    // is shown as 3 - 4 / 2 = 1. So the list has to hold inputs and outputs alike.
    const endpoints = childrenOf(id);
    // The output is searched among the children of this module, because its Id alone doesn't say
    // which module it belongs to.
    const output = endpoints.find((device) => sameId(device.get("Id"), outputId));
    if (!output) return redirect("zwaves");
    return screen({
      load: () => import("./zwave_mimo_output_detail"),
      options: () => ({ model: output }),
      // The first half of the endpoints are inputs.
      title: () => `${getText("mimoOutput")}${Number(outputId) - endpoints.length / 2}`,
      back: "zwaves/:id",
      animation: "level",
      section: "zwaves",
    });
  },
  ...infraredAddresses,
};
