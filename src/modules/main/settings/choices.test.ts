/*
 * Checks the choice screens of the settings by drawing them, tapping rows and looking at the
 * marked row and at the services behind them. The helpers read the shared variable screen, so a
 * test has to assign it before it calls them, and the last one assigned is removed afterwards. The
 * services and the storage are shared by the tests too, so a test sets the state it depends on.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { View } from "@/base/view";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { storage } from "@/platform/storage";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { runtimeService } from "@/services/phone/runtime_service";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import {
  checkLogsStatusOnLogin,
  zolLogsIsEnabled,
  zolLogsSetEnabled,
} from "@/services/requests/debug_log";
import { pincodeService } from "@/services/session/pincode_service";
import { generalService } from "@/services/settings/general_service";
import { hubPlace } from "@/services/settings/hub_place";
import { createSimulator } from "../../../../simulator/simulator";
import AppLanguage from "./app_language";
import ChangeTimeZone from "./change_time_zone";
import Countries from "./countries";
import LogsTimeSelect from "./logs_time_select";
import SetCurrentHub from "./set_current_hub_view";
import SettingsExitDelay from "./settings_exit_delay";
import SettingsProtectionLevel from "./settings_protection_level";

// The PIN popup that the protection level tests open and close is run by this manager.
blockingLayerPopupManager.start(blockingPopups);
const back = vi.fn();
PubSubService.subscribe("routeBack", back);

let screen: View;
const rows = () => Array.from(screen.el.querySelectorAll<HTMLElement>(".row"));
/**
 * Gives undefined if no row is marked, which differs from a marked row with an empty title.
 */
const marked = () => screen.el.querySelector("[aria-current] .row-title")?.textContent;
/**
 * The label has to match the whole trimmed text of the row. If no row matches, nothing is tapped
 * and no error is thrown, so the checks after a tap have to prove its effect.
 */
const tap = (label: string) =>
  rows()
    .find((row) => row.textContent?.trim() === label)
    ?.click();

// The subscription lasts for the whole run, so without this the calls of earlier tests would count
// as well.
beforeEach(() => back.mockClear());
afterEach(() => screen.remove());

test('the list of exit delays has "None" and the delays that the hub offers', () => {
  const send = vi.spyOn(generalService, "exitDelay").mockResolvedValue();
  // Only two delays come from the hub. "None" is added by the screen, which makes three rows.
  panelSettings.set({ Value: { AvailableDelayTimes: [15, 30] } as never });
  panelConfigurationsService.setEnableExitDelay(true);
  panelConfigurationsService.setExitDelayTime(30);
  screen = new SettingsExitDelay({}).render();
  expect(rows().map((row) => row.textContent?.trim())).toEqual(["None", "15", "30"]);
  expect(marked()).toBe("30");
  tap("15");
  // This second tap comes while the first choice is being handled and must have no effect: the
  // mark stays at "15", one value is sent and the screen goes back once.
  tap("None");
  expect(marked()).toBe("15");
  expect(send.mock.calls).toEqual([["15"]]);
  expect(back).toHaveBeenCalledOnce();
});

test.each([
  [
    "the phone's language is added, and marked if the user has chosen no other",
    "fi-FI",
    null,
    "suomi",
    true,
  ],
  [
    "the phone's language is added, but the language that the user has chosen stays marked",
    "fi-FI",
    "da",
    "Dansk",
    true,
  ],
  [
    "the phone's regional variant of a language is added and marked as chosen",
    "es-CO",
    null,
    "español (Colombia)",
    true,
  ],
  ["the phone's language isn't added a second time", "da-DK", null, "Dansk", false],
  [
    "English is marked as chosen if the app has no texts in the phone's language",
    "ko-KR",
    null,
    "English",
    false,
  ],
])("in the list of languages, %s", (_name, phone, stored, current, isAdded) => {
  // The phone's language is read through a getter, so the getter is replaced rather than the
  // value.
  vi.spyOn(navigator, "language", "get").mockReturnValue(phone);
  // With three supported languages, a fourth row can only be the phone's own. For "ko-KR" the app
  // falls back to English, which is listed already, so the count stays at three.
  vi.spyOn(runtimeService, "get").mockReturnValue(["en", "es", "da"]);
  // The storage keeps the value of the previous row of the table, so a row without a stored
  // language has to remove it.
  if (stored) storage.set("app-locale", stored);
  else storage.remove("app-locale");
  screen = new AppLanguage({}).render();
  expect(marked()).toBe(current);
  expect(rows()).toHaveLength(isAdded ? 4 : 3);
});

test.each([
  ["countries", Countries],
  ["time zones", ChangeTimeZone],
])(
  "if the server refuses the list of %s, an error message takes its place",
  async (_list, List) => {
    vi.spyOn(console, "log").mockReturnValue();
    // The HTTP status is the default 200, so the refusal lies in the body alone. A new Response is
    // made for each call, because a body can be read only once.
    vi.stubGlobal("fetch", async () => new Response(JSON.stringify({ Response: 999 })));
    const choices = new List({}).render();
    screen = choices;
    // Waits until the refusal has been handled, since the message takes the place of the list only
    // then.
    await choices.onShow();
    expect(choices.el.textContent).toContain("Unknown error occurred");
  },
);

test("the list of places goes on waiting while its first answer is lost", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  // Here the request itself fails with status 500, unlike the refusal in the test above, which
  // arrives as a regular answer.
  const answer = vi.fn(async () => new Response("", { status: 500 }));
  vi.stubGlobal("fetch", answer);
  screen = new SetCurrentHub({}).render();
  await screen.onShow?.();
  await vi.waitFor(() => expect(answer).toHaveBeenCalled());
  // Lets the waiting promise callbacks run first. Otherwise the next check could pass merely
  // because the failure hadn't been handled yet.
  await new Promise((resolve) => setTimeout(resolve));
  // An answer that was lost says nothing about the number of hubs, so the list must not claim that
  // there are none.
  expect(screen.el.textContent).not.toContain("No configured Hubs");
});

test("the list of time zones waits for the countries, since it is for the hub's own", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  panelSettings.set({ Value: simulator.house().hub.settings as never });
  // The settings load the time zones of all countries.
  await timeZonesManager.recoverData();
  // Holds back the answer with the countries until the returned function is called.
  const answer = simulator.faults.hold("GetCountries");
  void hubPlace.loadTimeZoneNames();
  const zones = new ChangeTimeZone({}).render();
  screen = zones;
  // Not awaited here, because the countries arrive only after answer() is called below. Awaiting
  // it now would block the test.
  const shown = zones.onShow();
  await new Promise((resolve) => setTimeout(resolve));
  // The manager holds the zones of all countries by now, so an empty list shows that the screen
  // doesn't offer them while the hub's country is unknown.
  expect(rows()).toEqual([]);
  answer();
  await shown;
  expect(rows().map((row) => row.textContent?.trim())).toEqual(["London"]);
});

test("the debug log stays on for the chosen time, counted from the tap", () => {
  // With the clock at 0, the stored end time equals the length of the period: 180 minutes times
  // 60,000 ms is 10,800,000.
  vi.useFakeTimers({ now: 0 });
  screen = new LogsTimeSelect().render();
  expect(marked()).toBe("None");
  tap("3 Hours");
  expect(zolLogsIsEnabled()).toBe(true);
  expect(JSON.parse(storage.get("loggingTime") ?? "")).toEqual({
    endTime: 10_800_000,
    duration: 180,
  });
  // A new screen has only the stored period to go by, so this shows that the mark is read back
  // from it.
  screen = new LogsTimeSelect().render();
  expect(marked()).toBe("3 Hours");
  tap("None");
  expect(zolLogsIsEnabled()).toBe(false);

  screen = new LogsTimeSelect().render();
  tap("3 Hours");
  // The phone sleeps, so its timers stand still.
  vi.setSystemTime(10_700_000);
  // The clock now stands 100,000 ms before the end. The 99,000 ms that follow lead to 10,799,000,
  // one second short of it, so the log must still be on.
  checkLogsStatusOnLogin();
  vi.advanceTimersByTime(99_000);
  expect(zolLogsIsEnabled()).toBe(true);
  // Setting the clock runs no timers, so it is the check on the next line that has to notice the
  // end of the period.
  vi.setSystemTime(10_800_000);
  checkLogsStatusOnLogin();
  expect(zolLogsIsEnabled()).toBe(false);
});

test("if a user without a PIN raises the protection level, a message about the default PIN opens", async () => {
  const popups = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", popups);
  // Without a PIN by default and with none set, the user has no PIN yet that could be asked for.
  vi.spyOn(runtimeService, "isPinCodeEnabledByDefault").mockReturnValue(false);
  pincodeService.protectionLevel = "none";
  pincodeService.isPincodeMissing = true;
  screen = new SettingsProtectionLevel({}).render();
  // The second row is Medium, the level kept as "disarm".
  screen.find<HTMLElement>(".list li:nth-child(2) .row")?.click();
  remove();
  // Only the title is compared, so other fields of the popup may change freely.
  expect(popups.mock.calls).toMatchObject([[{ options: { modelParams: { title: "PIN CODE" } } }]]);
  expect(pincodeService.getProtectionLevel()).toBe("disarm");
  // The default PIN is stored a moment later. It would replace the PIN of the next test.
  await vi.waitFor(() => expect(pincodeService.isPincodeMissing).toBe(false));
});

/**
 * Maps the word shown in a row to the value that the PIN service keeps for it.
 */
const levels = { Low: "none", Medium: "disarm", High: "application" } as const;

test.each<[string, present: keyof typeof levels, chosen: keyof typeof levels, takesPin: boolean]>([
  ["raising the protection level from Medium to High asks for the PIN", "Medium", "High", true],
  ["lowering the protection level from Medium to Low asks for the PIN", "Medium", "Low", true],
  ["lowering the protection level from High to Medium asks for the PIN", "High", "Medium", true],
  ["choosing the present protection level again doesn't ask for the PIN", "High", "High", false],
  [
    "raising the protection level from Low, where nothing needs the PIN, doesn't ask for the PIN",
    "Low",
    "High",
    false,
  ],
])("%s", async (_name, present, chosen, takesPin) => {
  // Starts away from "#settings", so that the last check on the address proves that the screen was
  // left.
  location.hash = "#settings/protection-level";
  // The service keeps a digest, while the keys typed below are the plain digits.
  pincodeService.storedPincode = await digestPincode("1234");
  pincodeService.protectionLevel = levels[present];
  screen = new SettingsProtectionLevel({}).render();
  const choose = () =>
    rows()
      .find((row) => row.textContent?.includes(chosen))
      ?.click();
  choose();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(takesPin);
  if (takesPin) {
    // First closes the popup without a PIN. The level and the mark must both be the old ones again
    // before the second attempt enters the digits.
    blockingLayerPopupManager.closePincodePopup();
    await vi.waitFor(() => expect(marked()).toBe(present));
    expect(pincodeService.getProtectionLevel()).toBe(levels[present]);
    choose();
    for (const key of "1234") document.dispatchEvent(new KeyboardEvent("keydown", { key }));
  }
  // The screen is left in every row of the table, even if the same level was chosen again.
  await vi.waitFor(() => expect(location.hash).toBe("#settings"));
  expect(pincodeService.getProtectionLevel()).toBe(levels[chosen]);
});

test("the debug log is switched off if the stored time at which it should end can't be read", () => {
  // The log starts switched on, so the final check shows that drawing the screen switched it off.
  zolLogsSetEnabled(true);
  // A lone brace isn't valid JSON, so parsing it fails.
  storage.set("loggingTime", "{");
  screen = new LogsTimeSelect().render();
  expect(marked()).toBe("None");
  expect(zolLogsIsEnabled()).toBe(false);
});
