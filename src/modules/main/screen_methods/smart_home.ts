import { codes } from "@/codes";
import { findText, getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { Params } from "@/lib/screen_router";
import {
  infraredExtenders,
  isMainZWaveController,
  isManufacturerSpecificDevices,
} from "@/lib/zwave_util";
import { redirect } from "@/modules/main/redirect";
import {
  type Details,
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
  screenMethod,
} from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import { learningTitle } from "@/modules/main/smart_home/infrared/learning";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editorScratch } from "@/services/devices/edit/editor_scratch";
import { appState } from "@/services/navigation/app_state";

const { deviceTypes, subdeviceTypes } = codes;

const detailScreens: Partial<Record<string, ScreenName>> = {
  ZWaveThermostat: "zwave_thermostate_detail",
  ZWaveSwitch: "zwave_switch_detail",
  ZWaveDimmer: "zwave_dimmer_detail",
  ZWaveLEDBulb: "zwave_ledbulb_detail",
  ZWaveMIMO: "mimo/zwave_mimo_detail",
  ZWaveDoorLock: "zwave_doorlock_detail",
  ZWaveGlassBreakDetector: "zwave_glass_break_detector_detail",
  ZWaveGarageDoorController: "zwave_garage_door_controller_detail",
  ZWaveLockSensor: "zwave_lock_sensor_detail",
};

/** The hub's own controller and repeaters have no screen; other kinds are shown as switches. */
function zwaveDetail(device: Device): ScreenMethod | undefined {
  const kind = device.getSubTypeName();
  if (kind === "ZWaveExtender" || isMainZWaveController(device)) return undefined;
  const hasSettings = isManufacturerSpecificDevices(device, infraredExtenders);
  return screenMethod<ScreenName>({
    page: "zwaveDetail",
    screen: detailScreens[kind] ?? "zwave_switch_detail",
    options: () => ({ model: device }),
    animation: "level",
    section: "dimmer_detail",
    title: () => (kind === "ZWaveLEDBulb" ? device.get("Name") : findText(kind)),
    backLink: kind === "ZWaveMIMO" ? beforeModule() : appState.getLastPage(),
    settingsOf: hasSettings ? String(device.get("PkId")) : undefined,
  });
}

/** A module's outputs lead back to it, and it leads to where it was opened from. */
function beforeModule(): string | undefined {
  const fromPage = appState.getLastPage();
  if (!fromPage?.includes("zwaves/")) editorScratch.set({ fromPage });
  return editorScratch.get("fromPage");
}

function thermostatDetail(device: Device): ScreenMethod {
  return {
    page: "nestDetail",
    screen: "nest/nest_thermostat_control",
    options: () => ({ model: device }),
    animation: "level",
    section: "nest_detail",
    title: () => device.get("Name"),
    backLink: appState.getLastPage(),
  };
}

/** A step of setting up an infrared extender. */
function ofExtender<Name extends ScreenName>(
  screen: Name,
  describe: (params: Params, device: Device) => Details<Name> & Pick<ScreenMethod, "title">,
): FindScreen {
  return ({ params }) => {
    const model = devicesManager.getDeviceByPkId(params.id);
    if (!model) return redirect("zwaves");
    return screenMethod<Name>({
      screen,
      options: () => ({ model }) as never,
      animation: "fade",
      section: "zwaveIR_ZXT120",
      ...describe(params, model),
    });
  };
}

function childrenOf(id: string | undefined): Device[] {
  return devicesManager
    .getControllableDevices()
    .filter((device) => sameId(device.get("ParentDeviceId"), id));
}

/** Smart-home devices and the infrared extender. */
export const smartHomeScreens = {
  activateZWaves: {
    page: "zwaves",
    screen: "zwaves",
    animation: "level",
    section: "zwaves",
    toplevel: true,
    title: "smartHome",
    backLink: kept,
  },
  activateZWavesMultiChannel: ({ params: { id } }) => {
    const root = devicesManager.getDeviceByPkId(id);
    if (!root) return redirect("zwaves");
    const isStrip = root.get("subType") === subdeviceTypes.ZWavePowerStrip;
    return {
      page: "zwaves",
      screen: "zwaves_multi_channel",
      animation: "level",
      section: "zwaves",
      title: isStrip ? () => root.get("Name") : "controlMultiChannel",
      backLink: "zwaves",
    };
  },
  activateZWavesMimoOutput: ({ params: { id, outputId } }) => {
    const endpoints = childrenOf(id);
    const output = endpoints.find((device) => sameId(device.get("Id"), outputId));
    if (!output) return redirect("zwaves");
    return {
      page: "zwaves",
      screen: "mimo/zwave_mimo_output_detail",
      options: () => ({ model: output }),
      animation: "level",
      section: "zwaves",
      // The first half are inputs.
      title: () => `${getText("mimoOutput")}${Number(outputId) - endpoints.length / 2}`,
      backLink: "zwaves/:id",
    };
  },
  activateZWaveDetail: ({ params }) => {
    const device = devicesManager.getDeviceByPkId(params.id);
    if (!device) return redirect("zwaves");
    if (device.get("Type") === deviceTypes.NestThermostat) return thermostatDetail(device);
    return device.get("Type") === deviceTypes.ZWave ? zwaveDetail(device) : undefined;
  },
  activateZWaveIR_ZXT120Settings: ofExtender(
    "zwave_ir_zxt120/zwave_ir_zxt120_settings",
    (_params, device) => ({
      page: "zwaveIR_ZXT120Settings",
      title: "thermostatZXT120Settings",
      backLink: device.getDeviceAdditionalData().isConfigured && `zwaves/${device.id}`,
    }),
  ),
  activateZWaveIR_ZXT120SetCode: ofExtender("zwave_ir_zxt120/zwave_ir_zxt120_set_code", () => ({
    page: "zwaveIR_ZXT120SetCode",
    title: "thermostatZXT120IRCodeTitle",
  })),
  activateZWaveIR_ZXT120LearningModes: ofExtender(
    "zwave_ir_zxt120/zwave_ir_zxt120_learning_modes",
    () => ({
      page: "ZWaveIR_ZXT120LearningModes",
      title: "thermostatZXT120IRCodeLearningTitle",
    }),
  ),
  activateZWaveIR_ZXT120LearningTemperatures: ofExtender(
    "zwave_ir_zxt120/zwave_ir_zxt120_learning_temperatures",
    (params) => ({
      page: "activateZWaveIR_ZXT120LearningTemperatures",
      title: () => learningTitle(params),
    }),
  ),
  activateZWaveIR_ZXT120LearningSteps: ofExtender(
    "zwave_ir_zxt120/zwave_ir_zxt120_learning_steps",
    (params) => ({
      page: "ZWaveIR_ZXT120LearningSteps",
      title: () => learningTitle(params),
    }),
  ),
} satisfies ScreenMethods;
