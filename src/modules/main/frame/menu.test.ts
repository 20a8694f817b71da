import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { userStorage } from "@/services/session/storageserver_savedata";
import type { Restrictions } from "@/wire/plan";
import { Menu } from "./menu";

const close = vi.fn();
const popups: OpenPopupMessage[] = [];
PubSubService.subscribe("openPopup", (message) => popups.push(message));

let menu: Menu;
beforeEach(() => {
  popups.length = 0;
  menu = new Menu({ close });
});
afterEach(() => {
  menu.remove();
  panelServicePackage.clear();
  globalThis.appProperties = { ...globalThis.appProperties, ...product };
  location.hash = "";
});

const product = {
  isReferFriendLinkEnabled: true,
  referFriendLink: "https://friends.example",
  isSupportShown: true,
  supportLink: "https://support.example",
};

function names(): (string | undefined)[] {
  menu.render();
  const found = menu.el.querySelectorAll(".menu-tile, .row-title");
  return Array.from(found, (el) => el.textContent?.trim().toLowerCase());
}

function tap(name: string): void {
  menu.render();
  const found = Array.from(menu.el.querySelectorAll<HTMLElement>("a, button"));
  found.find((el) => el.textContent?.trim().toLowerCase().startsWith(name))?.click();
}

const always = ["history", "settings", "logout", "service package:"];
const entries = ["devices", "history", "smart rules", "users", ...always.slice(1)];
const tiles = ["refer a friend", "emergency contacts", "support"];
const closed = {
  AllowDisplayDevicesInApplication: "",
  AllowDisplayRulesInApplication: "",
  AllowDisplayUsersInApplication: "",
};

test.each<[string, Restrictions, object, string[]]>([
  ["all", { MaxEmergencyContact: "4" }, {}, [...tiles, ...entries]],
  ["few", { MaxEmergencyContact: "4", ...closed }, {}, [...tiles, ...always]],
  [
    "no emergency contacts",
    { MaxEmergencyContact: "0" },
    {},
    [tiles[0], tiles[2], ...entries] as string[],
  ],
  [
    "no links that lead nowhere",
    {},
    { referFriendLink: "", supportLink: "javascript:alert(1)" },
    ["emergency contacts", ...entries],
  ],
])("a plan and a product with %s", (_what, userRestrictedActions, settings, expected) => {
  panelServicePackage.set({ userRestrictedActions });
  Object.assign(globalThis.appProperties ?? {}, product, settings);
  expect(names()).toEqual(expected);
});

test.each([
  ["0", ""],
  ["-1", ""],
  ["30", "#history"],
  [undefined, "#history"],
])("with a history of %s days its entry leads to %j", (MaxDaysViewLog, hash) => {
  panelServicePackage.set({ userRestrictedActions: { MaxDaysViewLog } as Restrictions });
  tap("history");
  expect(location.hash).toBe(hash);
  expect(popups).toHaveLength(hash ? 0 : 1);
});

test("an entry is written small, also where the table has capitals", () => {
  menu.render();
  const rows = Array.from(menu.el.querySelectorAll(".row-title"), (el) => el.textContent?.trim());
  expect(rows).toEqual(expect.arrayContaining(["Smart rules", "Users", "Logout"]));
});

test("the entry of the screen on show only closes the menu", () => {
  tap("users");
  expect(close).not.toHaveBeenCalled();
  tap("users");
  expect(close).toHaveBeenCalledOnce();
});

test("the installation tool takes the place of a link, and explains itself before it opens", () => {
  vi.spyOn(installationToolService, "isPermittedForInstallationMode").mockReturnValue(true);
  const isOn = vi.spyOn(installationToolService, "isInInstallationMode").mockReturnValue(false);
  const start = vi.spyOn(installationToolService, "startInstallationMode").mockResolvedValue();
  const skip = vi.spyOn(pollingRecord, "getSkipInstallationToolAttentionMessage");
  const keep = vi.spyOn(userStorage, "setSkipInstallationToolAttentionMessage").mockReturnValue();
  expect(names().slice(0, 3)).toEqual(["installation tool", "emergency contacts", "support"]);

  skip.mockReturnValue(false);
  tap("installation tool");
  expect(start).toHaveBeenCalledOnce();
  installationToolService.trigger("openInstallationToolDashboard");
  const [attention] = popups;
  expect(attention?.popupName).toBe("messageCheckbox");
  attention?.cancelCb?.(true as never);
  expect(keep).toHaveBeenCalledExactlyOnceWith(true);
  attention?.acceptCb?.();
  expect(popups.at(-1)?.popupName).toBe("installationToolDashboard");

  isOn.mockReturnValue(true);
  tap("installation tool");
  expect(start).toHaveBeenCalledOnce();
  expect(popups).toHaveLength(3);
  expect(menu.find(".menu-tile")?.classList).toContain("is-alarm");
});
