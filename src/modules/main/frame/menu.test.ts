/*
 * Renders the menu on its own and checks which entries it shows for a plan and a product, and what
 * a tap on them does. Plan, product settings and address are global, so they are reset after each
 * test. Popups aren't opened here: their messages are collected in a list, from which the tests
 * also call the callbacks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { zolLogsSetEnabled } from "@/services/requests/debug_log";
import { userStorage } from "@/services/session/storageserver_savedata";
import type { Restrictions } from "@/wire/plan";
import { Menu } from "./menu";

const close = vi.fn();
const popups: OpenPopupMessage[] = [];
// Subscribed once for all tests, which is why the list is emptied in place before each one and not
// replaced.
PubSubService.subscribe("openPopup", (message) => popups.push(message));

let menu: Menu;
beforeEach(() => {
  popups.length = 0;
  menu = new Menu({ close });
});
afterEach(() => {
  menu.remove();
  panelServicePackage.clear();
  // Puts back the links that a case may have overwritten. Without this, a hidden tile would be
  // missing in later tests, too.
  globalThis.appProperties = { ...globalThis.appProperties, ...product };
  location.hash = "";
});

const product = {
  isReferFriendLinkEnabled: true,
  referFriendLink: "https://friends.example",
  isSupportShown: true,
  supportLink: "https://support.example",
};

/**
 * Returns the tiles and rows in the order of the document. Lower case makes the comparison
 * independent of texts that are written in capitals.
 */
function names(): (string | undefined)[] {
  menu.render();
  const found = menu.el.querySelectorAll(".menu-tile, .row-title");
  return Array.from(found, (el) => el.textContent?.trim().toLowerCase());
}

/**
 * Renders first, so that the menu reflects the plan and spies set just before. Comparing only the
 * start of the text allows for entries that contain more than their name.
 */
function tap(name: string): void {
  menu.render();
  const found = Array.from(menu.el.querySelectorAll<HTMLElement>("a, button"));
  found.find((el) => el.textContent?.trim().toLowerCase().startsWith(name))?.click();
}

const always = ["history", "settings", "logout", "service package:"];
/**
 * History moves up behind the devices, and the rest of the list above follows the users: settings,
 * logout, service package.
 */
const entries = ["devices", "history", "smart rules", "users", ...always.slice(1)];
const tiles = ["refer a friend", "emergency contacts", "support"];
const closed = {
  AllowDisplayDevicesInApplication: "",
  AllowDisplayRulesInApplication: "",
  AllowDisplayUsersInApplication: "",
};

// Each case gives the plan's restrictions, the product settings that differ and the expected
// entries in order. The last case sets no limit for emergency contacts, and their tile is still
// expected. Its support link has a script address, which doesn't count as a web address.
test.each<[string, Restrictions, object, string[]]>([
  [
    "has all entries if the plan and the product allow them",
    { MaxEmergencyContact: "4" },
    {},
    [...tiles, ...entries],
  ],
  [
    "hides devices, rules and users if the plan excludes them",
    { MaxEmergencyContact: "4", ...closed },
    {},
    [...tiles, ...always],
  ],
  [
    "hides the emergency contacts if the plan allows none",
    { MaxEmergencyContact: "0" },
    {},
    [tiles[0], tiles[2], ...entries] as string[],
  ],
  [
    "hides links without a web address",
    {},
    { referFriendLink: "", supportLink: "javascript:alert(1)" },
    ["emergency contacts", ...entries],
  ],
])("the menu %s", (_what, userRestrictedActions, settings, expected) => {
  panelServicePackage.set({ userRestrictedActions });
  // The case's settings come last, so that they win over the defaults.
  Object.assign(globalThis.appProperties ?? {}, product, settings);
  expect(names()).toEqual(expected);
});

// Limits of 0 and -1 days both count as no history, while a missing limit allows it.
test.each([
  ["opens a message if the plan has no history (0 days)", "0", ""],
  ["opens a message if the plan has no history (-1 days)", "-1", ""],
  ["leads to the history if the plan allows 30 days", "30", "#history"],
  ["leads to the history if the plan has no limit", undefined, "#history"],
])('"History" %s', (_what, MaxDaysViewLog, hash) => {
  panelServicePackage.set({ userRestrictedActions: { MaxDaysViewLog } as Restrictions });
  tap("history");
  expect(location.hash).toBe(hash);
  // Either the address changes or one message opens, never both.
  expect(popups).toHaveLength(hash ? 0 : 1);
});

test("menu entries whose texts are in capitals are shown with only the first letter as a capital", () => {
  menu.render();
  const rows = Array.from(menu.el.querySelectorAll(".row-title"), (el) => el.textContent?.trim());
  expect(rows).toEqual(expect.arrayContaining(["Smart rules", "Users", "Logout"]));
});

test('"Settings" has another icon as long as the debug log is on', async () => {
  menu.render();
  const icon = () => menu.find("a[href='#settings'] [data-icon]")?.dataset.icon;
  zolLogsSetEnabled(true);
  // Polled, because the icon needn't have changed yet when the setter returns.
  await expect.poll(icon).toBe("tools");
  zolLogsSetEnabled(false);
  await expect.poll(icon).toBe("settings");
});

test("a tap on the menu entry of the current screen only closes the menu", () => {
  // The first tap leads to the users, so the second one finds their address already open. Only
  // then does the menu have to close itself.
  tap("users");
  expect(close).not.toHaveBeenCalled();
  tap("users");
  expect(close).toHaveBeenCalledOnce();
});

test('for users who may install devices, the menu has the installation tool in place of "Refer a friend"', () => {
  vi.spyOn(installationToolService, "isPermittedForInstallationMode").mockReturnValue(true);
  const isOn = vi.spyOn(installationToolService, "isInInstallationMode").mockReturnValue(false);
  // Starting is replaced by a stub, so the event that asks for the dashboard has to be triggered
  // by hand further down.
  const start = vi.spyOn(installationToolService, "startInstallationMode").mockResolvedValue();
  const skip = vi.spyOn(pollingRecord, "getSkipInstallationToolAttentionMessage");
  const keep = vi.spyOn(userStorage, "setSkipInstallationToolAttentionMessage").mockReturnValue();
  expect(names().slice(0, 3)).toEqual(["installation tool", "emergency contacts", "support"]);

  // The user hasn't opted out of the attention message, so it has to come before the dashboard.
  skip.mockReturnValue(false);
  tap("installation tool");
  expect(start).toHaveBeenCalledOnce();
  installationToolService.trigger("openInstallationToolDashboard");
  const [attention] = popups;
  expect(attention?.popupName).toBe("messageCheckbox");
  // The message hands the state of its checkbox to this callback, and true has to be stored as the
  // wish to skip it.
  attention?.cancelCb?.(true as never);
  expect(keep).toHaveBeenCalledExactlyOnceWith(true);
  attention?.acceptCb?.();
  expect(popups.at(-1)?.popupName).toBe("installationToolDashboard");

  isOn.mockReturnValue(true);
  // With the mode already on, a tap must not start it again: the count of starts stays at one, and
  // a third popup follows the message and the dashboard.
  tap("installation tool");
  expect(start).toHaveBeenCalledOnce();
  expect(popups).toHaveLength(3);
  expect(menu.find(".menu-tile")?.classList).toContain("is-alarm");
});
