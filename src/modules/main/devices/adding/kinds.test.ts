/*
 * Checks which kinds `canAdd` offers and what `takeFirstStep` does with a chosen kind, against a
 * simulated house. A first step can show up in three ways: words told to the user, a new address,
 * or a return value that lets the search begin. The tests collect the words in `told` and read the
 * address from `location.hash`, and both are reset after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { playDevicePlugins } from "@/platform/device_plugins";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { KindName } from "@/services/devices/kinds";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pincodeService } from "@/services/session/pincode_service";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { takeFirstStep } from "./first_step";
import { canAdd, kinds } from "./kinds";

const house = useSimulatedHouse();
/**
 * Holds the latest toast text or popup title. It stays undefined as long as the user has been told
 * nothing.
 */
let told: unknown;
PubSubService.subscribe("openToast", (text) => {
  told = text;
});
// Popups without `modelParams` are ignored, so they don't count as a message to the user.
PubSubService.subscribe("openPopup", ({ options }) => {
  if (options?.modelParams) told = options.modelParams.title;
});

// The hub state and the plan are shared by all tests here, so a restriction left in them would
// change the next test's list. They are cleared silently, without change events.
afterEach(() => {
  vi.restoreAllMocks();
  hubState.clear({ silent: true });
  panelServicePackage.clear({ silent: true });
  told = undefined;
  location.hash = "";
});

/**
 * Evaluated anew at each call, because `canAdd` depends on the current state of hub, plan and
 * installation mode.
 */
const listed = () => kinds.filter(canAdd);

test("the list of devices to add leaves out what the hub or its plan doesn't support", async () => {
  expect(listed()).not.toContain("Tag");
  expect(listed()).not.toContain("SmartRepeater");
  await house.takeDevices();
  panelCapabilitiesService.updateData([1024, 4096].map((type) => ({ type, value: true })));
  expect(listed()).toEqual(expect.arrayContaining(["Tag", "SmartRepeater", "ZWaveSwitch"]));
  // Taken while the hub is online, as the basis for the comparison after it goes offline.
  const all = listed();
  hubState.set({ IsPanelOffline: true });
  expect(listed()).toEqual(all.filter((kind) => !kind.startsWith("ZWave")));
  // The hub is still offline here, so the Z-Wave kinds stay out and the plan's restriction thins
  // out the rest.
  panelServicePackage.set({ userRestrictedActions: { ManageSecurityDevicesExceptTag: "" } });
  expect(listed()).toEqual(["ProvisionCamera", "NestThermostat", "Tag"]);
  // In installation mode the tool's own list decides alone: the siren is allowed although the plan
  // has just ruled it out, and the tag is not although the plan permits it.
  vi.spyOn(installationToolService, "isInInstallationMode").mockReturnValue(true);
  expect([canAdd("Siren"), canAdd("Tag")]).toEqual([true, false]);
});

const { popups, toastMessages } = texts.devicesSection;

test.each<[string, KindName, () => void, unknown, string]>([
  [
    "a siren begins with the choice between hub and extender",
    "Siren",
    () => {},
    undefined,
    "#addDeviceToPanel/Siren",
  ],
  [
    "a siren begins with the search if there is no extender",
    "Siren",
    removeRepeaters,
    undefined,
    "",
  ],
  [
    "a key fob begins with the choice of its owner",
    "KeyFob",
    removeRepeaters,
    undefined,
    "#controls/add/selectOwnerUser?isTag=false",
  ],
  [
    "a Z-Wave switch is refused if the hub has no Z-Wave controller",
    "ZWaveSwitch",
    removeController,
    popups.dongleNotFound.title,
    "",
  ],
  [
    "a cloud thermostat is refused in a browser",
    "NestThermostat",
    () => {},
    texts.toastUseMobile,
    "",
  ],
  [
    "an extender begins with its tutorial",
    "SmartRepeater",
    () => {},
    undefined,
    "#setupRepeaterTutorial",
  ],
  [
    "an extender is refused if the plan allows no more",
    "SmartRepeater",
    () => panelServicePackage.set({ userRestrictedActions: { MaxRepeaters: "1" } }),
    toastMessages.cannotAddDeviceSystemLimit,
    "",
  ],
])("adding %s", async (_, kind, prepare, words, address) => {
  await house.takeDevices();
  prepare();
  // Choices left from an earlier attempt must not leak into this one. The last check expects
  // `deviceType` to be the sole attribute afterwards.
  newDeviceChoices.set({ PanelId: "left by another" });
  const isReady = takeFirstStep(kind);
  // The step returns true just when there is neither a message nor another screen, as for a siren
  // without extenders.
  expect([told, location.hash, isReady]).toEqual([words, address, !words && !address]);
  if (!words) expect(newDeviceChoices.attributes).toEqual({ deviceType: kind });
});

test.each([
  ["the code to users who may disarm", true, "2580"],
  ["dots instead of the code to users who may not disarm", false, "••••"],
])("the message that two tags have the same code shows %s", async (_, mayDisarm, words) => {
  const home = house.simulator.house();
  // Two tags now share the code 2580, which blocks even the adding of an extender.
  home.change("Dana's tag", { accessCode: "2580" });
  home.add("tag", "Key ring", { accessCode: "2580" });
  await house.takeDevices();
  vi.spyOn(pincodeService, "mayDisarm").mockResolvedValue(mayDisarm);
  expect(takeFirstStep("SmartRepeater")).toBe(false);
  // The message waits for the answer of `mayDisarm`, so it comes after `takeFirstStep` has already
  // returned false.
  await vi.waitFor(() => expect(told).toMatch(new RegExp(`: ${words}$`)));
  expect(location.hash).toBe("");
});

test("a cloud camera can be added only if the hub has an account for cloud cameras with room for another", async () => {
  playDevicePlugins(() => {});
  const { hub } = house.simulator.house();
  // Clears `told` first, so that the result belongs to this tap, and hands the app a fresh copy of
  // the hub's accounts.
  const tap = () => {
    told = undefined;
    externalPartyAccountsService.updateData(structuredClone(hub.externalParties));
    takeFirstStep("CameramanagerCamera");
    return told;
  };
  expect(tap()).toBeDefined();
  house.simulator.house().add("cloudCamera", "Garden");
  expect(tap()).toBeUndefined();
  await vi.waitFor(() => expect(location.hash).toBe("#controls/add/findIpCamera"));
  // The first and the third tap are refused, and the count here is taken after two taps.
  expect(house.simulator.sent("ExternalPartyConnect")).toHaveLength(2);
  const plan = hub.externalParties.Cameramanager?.ServicePackage;
  // The garden camera already uses up a limit of one, so the next tap must be refused.
  if (plan) plan.MaximumNrCameras = 1;
  await house.takeDevices();
  expect(tap()).toBeDefined();
  // `afterEach` doesn't reset the plugins, so the test has to take them away itself.
  playDevicePlugins(undefined);
});

function removeRepeaters(): void {
  devicesManager.remove(devicesManager.getRepeaters());
}

/**
 * Without a controller the empty list makes this a removal of nothing.
 */
function removeController(): void {
  devicesManager.remove(devicesManager.getController() ?? []);
}
