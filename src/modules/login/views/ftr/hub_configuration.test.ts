/*
 * Checks which message the user gets for each fault in the new hub's configuration, and that
 * something is marked exactly when there is a message. The view isn't rendered: `check` is called
 * on a fresh one, and the message is caught from the bus topic that opens popups. Each case starts
 * from complete data and then changes at most one thing in it.
 */
import { beforeEach, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { ftrManager } from "@/services/ftr/ftr_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import HubConfiguration from "./hub_configuration";

const { errors } = texts;
let told: string | undefined;

PubSubService.subscribe("openPopup", ({ options }) => {
  told = options?.modelParams.message;
});

beforeEach(() => {
  // Without this, a case that expects no message would still see that of the case before.
  told = undefined;
  panelSettings.setPanelCountryName("Norway");
  panelSettings.setTimeZoneName("Oslo");
  ftrManager.addData({ registerType: "new", password: "Secret1", confirmPasword: "Secret1" });
});

// The limit is tested from both sides: 41 letters are refused, while 40 letters with a blank at
// each end, 42 characters in all, pass. Blanks around a name therefore don't count.
test.each<[string, string, () => void, string | undefined]>([
  ["a name of blanks", "  ", () => {}, errors.plzFillHubName],
  ["a long name", "x".repeat(41), () => {}, errors.upToMax],
  ["no country", "Hut", () => panelSettings.setPanelCountryName(""), errors.plzSelectaCountry],
  ["no time zone", "Hut", () => panelSettings.setTimeZoneName(""), errors.plzSelectaTimeZone],
  [
    "a new account's two passwords",
    "Hut",
    () => ftrManager.addData({ registerType: "new", password: "Secret1", confirmPasword: "Se" }),
    errors.ConfirmPasswordNoMatch,
  ],
  [
    "an old account's one password",
    "Hut",
    () => ftrManager.addData({ registerType: "existing", password: "Secret1" }),
    undefined,
  ],
  ["a name that just fits", ` ${"x".repeat(40)} `, () => {}, undefined],
])("%s", (_name, hubName, prepare, message) => {
  prepare();
  const marked = new HubConfiguration({} as never).check({ hubName });
  expect(told).toBe(message);
  expect(marked.length > 0).toBe(message !== undefined);
});
