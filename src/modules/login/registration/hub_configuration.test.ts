/*
 * Checks which entries the hub's form refuses, and what the choice of a country does to the time
 * zone. The tests use the real `panelSettings` and `ftrManager`, which keep their data from one
 * test to the next. Messages to the user are caught on the bus and kept in `told`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import HubCountry from "./countries_list_view";
import HubConfiguration from "./hub_configuration";

const { errors } = texts;
let told: string | undefined;

PubSubService.subscribe("openPopup", ({ options }) => {
  told = options?.modelParams.message;
});

// Starts each case with complete data, so that only the case's own change can cause a refusal.
beforeEach(() => {
  told = undefined;
  panelSettings.setPanelCountryName("Norway");
  panelSettings.setTimeZoneId("5");
  panelSettings.setTimeZoneName("Oslo");
  ftrManager.addData({ registerType: "new", password: "Secret1", confirmPasword: "Secret1" });
});

// Each row has a title, the hub's name, a change to the shared data and the expected message.
// Undefined means that the form accepts the entries.
test.each<[string, string, () => void, string | undefined]>([
  ["a hub's name can't consist of spaces", "  ", () => {}, errors.plzFillHubName],
  ["a hub's name can't have 41 characters", "x".repeat(41), () => {}, errors.upToMax],
  [
    "a country has to be chosen",
    "Hut",
    () => panelSettings.setPanelCountryName(""),
    errors.plzSelectaCountry,
  ],
  [
    "a time zone has to be chosen",
    "Hut",
    () => panelSettings.setTimeZoneName(""),
    errors.plzSelectaTimeZone,
  ],
  [
    "the two passwords of a new account have to be the same",
    "Hut",
    () => ftrManager.addData({ registerType: "new", password: "Secret1", confirmPasword: "Se" }),
    errors.ConfirmPasswordNoMatch,
  ],
  [
    "the password of an existing account needs no confirmation",
    "Hut",
    () => ftrManager.addData({ registerType: "existing", password: "Secret1" }),
    undefined,
  ],
  [
    "spaces around a hub's name don't count towards its 40 characters",
    ` ${"x".repeat(40)} `,
    () => {},
    undefined,
  ],
])("%s", (_title, hubName, prepare, message) => {
  prepare();
  const faults = new HubConfiguration({} as never).check({ hubName });
  expect(told).toBe(message);
  // An empty list means that nothing is wrong. Therefore even faults outside of the name's field
  // have to return something, which is "elsewhere".
  expect(faults.length > 0).toBe(message !== undefined);
  const isAboutName = message === errors.plzFillHubName || message === errors.upToMax;
  expect(faults.includes("hubName")).toBe(isAboutName);
});

test("choosing a country clears the time zone chosen before, and the country's own is chosen automatically if there is only one", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const zone = (TimeZoneId: number, Name: string) => ({ TimeZoneId, Name });
  // By the country's ID: the first country has one time zone, the second has two.
  const zones = { 1: [zone(5, "Oslo")], 2: [zone(6, "Lisbon"), zone(7, "Azores")] };
  // Answers with the zones of the country named in the request, so a request for the wrong country
  // would fail the test.
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: string }) => {
    const { countryId } = JSON.parse(body) as { countryId: "1" | "2" };
    return new Response(JSON.stringify({ Response: 0, TimeZones: zones[countryId] }));
  });
  const chosen = () => [panelSettings.getTimeZoneId(), panelSettings.getTimeZoneName()];
  // The country's ID, then the time zone's ID and name expected in the end. With two zones both
  // stay empty, since the choice is left to the user.
  for (const [id, ...zone] of [
    [1, "5", "Oslo"],
    [2, "", ""],
  ] as const) {
    new HubCountry({}).choose({ id, name: "Another", code: "" });
    expect(chosen()).toEqual(["", ""]);
    const screen = new HubConfiguration({}).render();
    screen.onShow();
    // Waits for the reply first. Otherwise the next check would pass for the second country before
    // the screen had any zones to choose from.
    await expect.poll(() => timeZonesManager.TimeZones).toEqual(zones[id]);
    await expect.poll(chosen).toEqual(zone);
    // Ends this screen's listeners before the next country gets a screen of its own.
    screen.remove();
  }
});
