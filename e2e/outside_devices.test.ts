/*
 * Tests two kinds of devices that are reached in different ways: an HD camera through the phone's
 * `ProvisionPlugin`, and a Nest thermostat through requests to the server. For the camera,
 * prepared answers stand in for the plugin, and the recorded calls show what the app asked of it
 * and in which order. For the thermostat, the simulator's record of sent requests is compared.
 * Both tests end by checking that neither the simulator nor the page has reported a problem.
 */
import { afterAll, afterEach, expect, test } from "vitest";
import { settings, settingsForTests } from "../simulator/settings";
import type { PretendPhoneOptions } from "../src/testing/pretend_phone";
import { type App, closeApps, closeBrowser, goTo, holdTimers, openApp, tap } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * The camera's expected name, "Camera 001A", ends with the last four characters of this UID.
 */
const uid = "LVHD0000000001A";
/**
 * This password differs from the default one that `addCamera` is called with. The later calls must
 * use it, which shows that the app has kept the plugin's answer.
 */
const login = { cameraId: uid, cameraUsername: "admin", cameraPassword: "new-password" };
const phone: PretendPhoneOptions = {
  answers: {
    "ProvisionPlugin.addCamera": { ...login, cameraMac: "M1" },
    "ProvisionPlugin.getCurrentWifi": { ssid: "Home" },
    "ProvisionPlugin.sdCardGetSettings": { sdCardStatus: 1 },
    "ProvisionPlugin.searchWifi": [{ ssid: "Attic <1>", security: 4, mac: "M2", dbm0: 50 }],
    "ProvisionPlugin.setWifi": {},
    "ProvisionPlugin.playLiveVideo": { state: "started" },
  },
};

/**
 * Calls to other plugins are left out, so positions such as "the last two" count just these.
 */
const calls = ({ page }: App) =>
  page.evaluate(() =>
    window.pretendPhone.calls
      .filter(({ call }) => call.startsWith("ProvisionPlugin."))
      .map(({ call, options }) => ({
        action: call.slice("ProvisionPlugin.".length),
        data: options.data as Record<string, unknown> | undefined,
      })),
  );

test("an HD camera can be added by its UID and put on a Wi-Fi, and a logout ends its live video", async () => {
  const app = await openApp({ loggedIn: true, address: "#controls/add/manualIpCamera", phone });
  const { page, simulator, errors } = app;
  // Typed in lower case, the UID must still reach the plugin in upper case, as checked below.
  await page.getByRole("textbox", { name: "UID" }).fill(uid.toLowerCase());
  await tap(page, "Accept");
  await tap(page, "Configure");
  await page.getByRole("button", { name: /^Wi-Fi Network/ }).tap();
  // The name has to appear literally, with its angle brackets, and not be taken for markup.
  await page.getByRole("button", { name: /^Attic <1>/ }).tap();
  await page.getByRole("textbox", { name: "Password" }).fill("attic-pass");
  await tap(page, "OK");
  await page.getByText("Disconnect the network cable").waitFor();
  await page.getByRole("alertdialog").getByRole("button", { name: "OK" }).tap();
  await page.getByText(uid).waitFor();
  await goTo(page, "#videos");
  await page.getByRole("button", { name: /^Play: Camera 001A/ }).tap();
  await expect.poll(async () => (await calls(app)).at(-1)?.action).toBe("playLiveVideo");
  await goTo(page, "#logout");
  await page.getByRole("button", { name: "Log in" }).waitFor();

  // Read after the login screen has appeared, so that the calls made by the logout are included.
  const made = await calls(app);
  const dataOf = (action: string) => made.findLast((call) => call.action === action)?.data;
  expect(dataOf("addCamera")).toMatchObject({
    cameraId: uid,
    cameraPassword: settings.provisionCameraDefaultPassword,
  });
  // "M2" is the address of the chosen network, not "M1", the camera's own. `toEqual` also rules
  // out additional values.
  expect(dataOf("setWifi")).toEqual({
    cameraType: 2,
    ...login,
    mac: "M2",
    password: "attic-pass",
  });
  expect(dataOf("playLiveVideo")).toMatchObject({ ...login, cameraName: "Camera 001A" });
  // The order matters here: the video is stopped before the camera is disconnected.
  expect(made.slice(-2).map(({ action }) => action)).toEqual(["stopLiveVideo", "disconnectCamera"]);
  expect(simulator.sent("ExternalPartyConnect")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the new mode and temperatures of a Nest thermostat are sent in one request", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#zwaves" });
  await page.getByRole("button", { name: /^Basement/ }).tap();
  const mode = page.getByRole("button", { name: /^MODE/ });
  await mode.waitFor();
  // The app sends the changes when the user hasn't tapped for this time.
  const stopTapping = await holdTimers(page, settingsForTests.nestDeviceControlSendDelay);
  await mode.tap();
  await page.getByRole("button", { name: "18°" }).tap();
  // One step up is half a degree, so the chosen 18 becomes the 18.5 expected below, while the
  // upper limit stays at 24.
  await page.getByRole("button", { name: "Up" }).tap();
  await stopTapping();
  await expect.poll(() => simulator.sent("ExternalPartyControl").length).toBe(1);
  // The list must match in length and order: the mode comes first, then both temperatures in a
  // single command.
  expect(simulator.sent("ExternalPartyControl")[0]).toMatchObject({
    ExternalPartyControlDetails: {
      ExternalPartyControlType: "Nest",
      Commands: [
        { CommandType: "Hvac", NestDeviceId: "thermostat-1", HvacMode: "HeatCool" },
        {
          CommandType: "Temperature",
          Scale: "Celsius",
          TemperatureLowValue: 18.5,
          TemperatureHighValue: 24,
        },
      ],
    },
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
