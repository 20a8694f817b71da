import { isEqual, pick } from "underscore";
import type { SettingRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { ask, showMessage } from "@/lib/messages";
import { tellOfSilence } from "@/modules/main/smart_home/opening";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { type SmokeCannonEndpoints, ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import {
  getClosedOutputs,
  getEndpoints,
  hasCloseOutput,
  setSmokeCannonConfigurations,
} from "@/services/devices/smoke_cannon";
import { runOnHub } from "@/services/hub/hub_process";
import { isDone } from "@/services/requests/refusal_table";
import { rules } from "@/services/rules/rules";
import { untilSessionEnds } from "@/services/session/lifetime";
import { commandTimeout, controlDevice } from "@/services/smart_home/zwave/requests";
import { type DevicePage, leaveFor, type Part, rows, type Setting } from "./device_page";
import { saveNotes } from "./notes";
import { tellRefusal } from "./refusals";

type Kind = "input" | "output";

/** Modules with fewer endpoints can't drive a smoke cannon. */
const canBeSmokeCannon = (module: ZwaveMimo) => getEndpoints(module).length === 4;

export const drivesCannon = (device: Device): device is ZwaveMimo =>
  device instanceof ZwaveMimo && canBeSmokeCannon(device) && device.isSmokeCannon();

/** "Input #1" */
export const endpointName = (kind: Kind, number: number) => `${texts.smokeCannon[kind]} #${number}`;

/** Returns whether an input or an output serves this function of a smoke cannon. */
export const kindOfUse = (use: keyof SmokeCannonEndpoints): Kind =>
  use === "liquid" || use === "error" ? "input" : "output";

/**
 * Returns the number of the first input or output. The outputs are numbered after the two inputs.
 */
export const firstOf = (kind: Kind) => (kind === "input" ? 1 : 3);

const ofModule =
  (define: (module: ZwaveMimo) => SettingRow): Setting["row"] =>
  ({ device }) =>
    device instanceof ZwaveMimo ? define(device) : undefined;

const useOf = (device: Device | undefined) =>
  device instanceof ZwaveMimo && [
    device.isSmokeCannon(),
    device.getSmokeCannonEndpointsConfigurations(),
  ];

/** The outputs that arm and fire the smoke cannon, if the module drives one. */
const cannonOutputs = (device: Device | undefined) =>
  device &&
  drivesCannon(device) &&
  pick(device.getSmokeCannonEndpointsConfigurations(), "arm", "fire");

/**
 * Opens the module's closed outputs, and waits until polls show them open: the server also accepts
 * commands that never reach the module. If that fails, the user is told.
 */
async function openOutputs(module: ZwaveMimo): Promise<boolean> {
  const open = (output: Device) =>
    runOnHub({
      send: () => controlDevice(output, { SWITCH_BINARY_Value: 0 }),
      find: () => !getClosedOutputs(module).some(({ id }) => id === output.id) || undefined,
      patience: commandTimeout,
      // Like the rest of the save, this goes on if the user leaves the page.
      ended: untilSessionEnds(),
    });
  // All at once, so that no interruption leaves only the one closed that lets the smoke out.
  const outcomes = await Promise.all(getClosedOutputs(module).map(open));
  const failed = outcomes.find(({ kind }) => kind !== "done");
  if (failed) tellRefusal(failed);
  if (failed?.kind === "timeUp") tellOfSilence(module);
  return !failed;
}

/** Saves whether the module drives a smoke cannon, and which endpoint has which function. */
async function saveUse(page: DevicePage): Promise<boolean> {
  const { device } = page;
  if (!(device instanceof ZwaveMimo)) return true;
  const held = devicesManager.getDeviceByPkId(device.id);
  const isChanged = !isEqual(useOf(device), useOf(held));
  // A rule may have been made on another phone since the user's choice.
  if (isChanged && isKeptByRules(device)) return false;
  if (drivesCannon(device)) {
    // An output that stays closed while it becomes "Smoke" would let the smoke out as soon as the
    // other one arms the cannon.
    const isMoved = !isEqual(cannonOutputs(device), cannonOutputs(held));
    if (isMoved && hasCloseOutput(device)) {
      if (!(await openOutputs(device))) return false;
      // That took a while, so everything is checked again.
      return saveUse(page);
    }
    const outcomes = await setSmokeCannonConfigurations(device);
    if (!outcomes.every((outcome) => isDone(outcome, {}))) return false;
  }
  return saveNotes(page, (notes) => ({
    ...notes,
    isSmokeCannon: drivesCannon(device),
    smokeCannonEndpointsConfigurations: device.getSmokeCannonEndpointsConfigurations(),
  }));
}

const smokeCannon: Setting = {
  save: saveUse,
  row(page) {
    const { device } = page;
    if (!(device instanceof ZwaveMimo) || !canBeSmokeCannon(device)) return undefined;
    const { setAsSmokeCannonTitle, setAsOtherMIMOSubTitle, setAsSmokeCannonSubtitle } =
      texts.devicesSection;
    const isOn = device.isSmokeCannon();
    return {
      label: setAsSmokeCannonTitle,
      note: isOn ? setAsOtherMIMOSubTitle : setAsSmokeCannonSubtitle,
      flag: {
        isOn,
        onChange(isSmokeCannon) {
          if (canChange(page, device, isSmokeCannon)) {
            editedDevice.changeAdditionalData({ isSmokeCannon });
          } else page.redraw();
        },
      },
    };
  },
};

/**
 * Whether rules use the module. If so, tells the user that the functions of its endpoints can't be
 * changed, since the rules depend on them.
 */
export function isKeptByRules(module: ZwaveMimo): boolean {
  if (!rules.isDeviceHasRules(module)) return false;
  const { smokeCannonErrorPopup } = texts.devicesSection.popups;
  showMessage({ ...smokeCannonErrorPopup, button: smokeCannonErrorPopup.Ok });
  return true;
}

/**
 * Whether the switch "Set as smoke cannon" may be changed. A closed output would fire the cannon,
 * so the user has to open it first.
 */
function canChange(page: DevicePage, module: ZwaveMimo, isSmokeCannon: boolean): boolean {
  const { smokeCannonErrorOutputsClosePopup } = texts.devicesSection.popups;
  if (isKeptByRules(module)) return false;
  if (!isSmokeCannon || !hasCloseOutput(module)) return true;
  const { title, message, buttonOk: ok, buttonCancel: cancel } = smokeCannonErrorOutputsClosePopup;
  void ask({ title, message, ok, cancel }).then((opens) => {
    if (opens) void leaveFor(page, `#zwaves/${module.id}`);
  });
  return false;
}

const use = (name: keyof SmokeCannonEndpoints): Setting => ({
  save: saveUse,
  row: ofModule((module) => {
    const kind = kindOfUse(name);
    const endpoint = module.getSmokeCannonEndpointsConfigurations()[name];
    return {
      label: texts.smokeCannon[name],
      value: endpointName(kind, endpoint - firstOf(kind) + 1),
      href: `#controls/${kind}/${name}/${module.id}`,
      isDisabled: false,
    };
  }),
});

const pages = { input: "generalInput", output: "generalOutput" };

const endpoint = (kind: Kind, number: number, id: number): Setting => ({
  isSavedThere: true,
  row: ofModule((module) => ({
    label: endpointName(kind, number),
    href: `#controls/${pages[kind]}/${module.id}/${id}`,
    isDisabled: false,
  })),
});

const uses = rows(use("arm"), use("fire"), use("liquid"), use("error"));
const fourEndpoints = rows(
  endpoint("input", 1, 1),
  endpoint("input", 2, 2),
  endpoint("output", 1, 3),
  endpoint("output", 2, 4),
);
/**
 * A module with two endpoints can't drive a smoke cannon. Saving the page stores this in the
 * module's notes.
 */
const twoEndpoints: Part = {
  ...rows(endpoint("input", 1, 1), endpoint("output", 1, 2)),
  saves: [saveUse],
};

export function moduleSettings(module: ZwaveMimo): Part[] {
  if (!canBeSmokeCannon(module)) return [twoEndpoints];
  return [rows(smokeCannon), drivesCannon(module) ? uses : fourEndpoints];
}
