/*
 * Checks the header above the screens: the number on the alerts button, what appears on the right
 * side, the title with its choice of a hub, and the lock during the exit delay. Most tests put
 * data into the shared services, announce a screen through `show`, which also runs the fake timers
 * for the postponed render, and then read the labels from the DOM. The counter is tested directly
 * through `countAlerts`, without looking at the header.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { ContextButton } from "@/common/context_button";
import type { Look } from "@/modules/main/screen";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";
import type { DeviceRecord } from "@/wire/devices";
import type { HubEntry } from "@/wire/hubs";
import type { UserRecord } from "@/wire/users";
import { ApplicationHeader } from "./application_header";
import { countAlerts } from "./header_alerts";

/**
 * Resolves without loading anything, so the list of hubs holds only what a test puts into it. All
 * tests share this mock, hence the `mockClear` before each one.
 */
const recoverData = vi.fn<typeof hubsService.recoverData>(async () => {});
panelsSynchronizationService.connect({ devices: devicesManager });

let header: ApplicationHeader;

beforeEach(() => {
  vi.useFakeTimers();
  recoverData.mockClear();
  vi.spyOn(hubsService, "recoverData").mockImplementation(recoverData);
  header = new ApplicationHeader({ title: "Lumivar" }).render();
});

// Hub state, hub list and address are shared between tests. The header is removed first, so it
// doesn't react while they are emptied.
afterEach(() => {
  header.remove();
  hubState.clear();
  hubsService.reset();
  location.hash = "";
});

type Rest = Omit<Look, "title" | "section">;

function show(section: string, look: Rest = {}): void {
  // `look` comes last, so a test can replace the defaults, for example with `toplevel: false` to
  // get the back arrow.
  header.changeTitle({ section, title: () => "Title", toplevel: true, ...look });
  vi.runAllTimers();
}

/**
 * Names things as a screen reader would: the `aria-label` if there is one, otherwise the text with
 * its whitespace collapsed. Images are included because the battery isn't a button.
 */
const labels = () =>
  Array.from(header.el.querySelectorAll("button, [role=img]"), (el) =>
    (el.getAttribute("aria-label") ?? el.textContent ?? "").replace(/\s+/g, " ").trim(),
  );

describe("the alerts counter", () => {
  const { SmartRepeater } = codes.deviceTypes;
  const repeater = { PkId: 7, Type: SmartRepeater, panelState: { IsSynchronized: false } };
  const broken = [1, 2, 3].map((PkId) => ({ PkId, Type: 1, hasLowBattery: true }));

  // Empties the stores that the rows below fill; otherwise the alerts of one row would be added to
  // the count of the next.
  afterEach(() => {
    devicesManager.reset([]);
    panelServicePackage.clear();
    pollingRecord.pollingModel.clear();
    userManager.reset([]);
    dataModel.session.clear();
  });

  test.each<[string, number, () => void]>([
    ["is 0 without alerts", 0, () => {}],
    [
      "counts devices with a trouble, an offered plan and an extender that isn't synchronized",
      5,
      () => {
        // The expected 5 is made up of 1 for this offer, 3 for the devices with a low battery and
        // 1 for the repeater.
        pollingRecord.pollingModel.set({ userPackageOffering: [{ id: 1 }] as never });
        devicesManager.updateData([...broken, repeater] as unknown as DeviceRecord[], [], {
          overwrite: true,
        });
      },
    ],
    [
      "counts the hub's broken connection and its failed backup channel",
      2,
      () => {
        // Two entries are returned, but together they count as one broken connection. With 1 for
        // the failed backup channel, the sum is 2.
        vi.spyOn(hubState, "checkPanelStatusAndSettings").mockReturnValue([{}, {}] as never);
        hubState.set({ BackupChannelStatus: codes.backupChannelStatusCodes.Failed });
      },
    ],
    [
      "doesn't count troubles of the hub's connection if the product hides them",
      0,
      () => {
        // Answers `true` to whatever is asked, which includes the setting that hides these
        // troubles. The broken connection and the failed channel then add nothing.
        vi.spyOn(runtimeService, "get").mockReturnValue(true);
        vi.spyOn(hubState, "checkPanelStatusAndSettings").mockReturnValue([{}] as never);
        hubState.set({ BackupChannelStatus: codes.backupChannelStatusCodes.Failed });
      },
    ],
    [
      "counts new terms and a plan that ends soon",
      2,
      () => {
        // The name equals the email of the user below, which makes that record the current user's.
        // The unread terms count 1 and the grace period 1.
        dataModel.session.set({ username: "a@b.c" });
        userManager.reset([{ email: "a@b.c", userReadTermsAndConditions: false } as UserRecord]);
        panelServicePackage.set({ distributorId: 1, inGracePeriod: true });
      },
    ],
  ])("%s", (_title, count, setUp) => {
    // Runs inside the test and not while the table is built, so the cleanup after each row covers
    // it.
    setUp();
    expect(countAlerts()).toBe(count);
  });
});

describe("the right side of the header", () => {
  // Only one thing fits on the right, and the header takes the first that applies: `settingsOf` is
  // checked before `gallerybutton`, so the second row expects no "Gallery".
  test.each<[string, string, Rest, string[]]>([
    ["is empty in the settings", "settings", {}, []],
    [
      'has only "Settings" on a screen that asks for "Gallery", too',
      "videos",
      { settingsOf: "7", gallerybutton: true },
      ["Settings"],
    ],
    ['has "Send" for a clip', "video_player", { sendemailbutton: true }, ["Send"]],
    ['has no "Send" for live video', "video_player", { sendemailbutton: false }, []],
    ["leads from the videos to the gallery", "videos", { gallerybutton: true }, ["Gallery"]],
    ["leads from the home screen to the alerts", "dashboard", {}, ["Info Center"]],
  ])("%s", (_title, section, look, expected) => {
    show(section, look);
    expect(labels()).toEqual(["Menu", ...expected]);
    // The next screen asks for nothing, so the button of the previous one must be gone.
    show("users", { toplevel: false });
    expect(labels()).toEqual(["Back"]);
  });

  // The rows expect the battery between "Menu" and "Info Center". With mains power, level 3 is
  // hidden but level 0 is shown; without it, level 2 is shown unless the hub is offline.
  test.each<[string, object, string[]]>([
    [
      "hides a full battery while the hub has mains power",
      { IsMainPowerConnected: true, PanelBatteryLevel: 3 },
      [],
    ],
    [
      "shows a critical battery even if the hub has mains power",
      { IsMainPowerConnected: true, PanelBatteryLevel: 0 },
      ["Battery critical"],
    ],
    [
      "shows the battery if the hub has no mains power",
      { IsMainPowerConnected: false, PanelBatteryLevel: 2 },
      ["Battery low"],
    ],
    [
      "hides the battery of an offline hub",
      { IsMainPowerConnected: false, PanelBatteryLevel: 2, IsPanelOffline: true },
      [],
    ],
  ])("%s", (_title, state, expected) => {
    // The online state is set first so that the last row can override it.
    hubState.set({ IsPanelOffline: false, ...state });
    show("dashboard");
    expect(labels()).toEqual(["Menu", ...expected, "Info Center"]);
  });

  test("has the screen's own button until the screen hides it or the home screen opens", () => {
    const [first, second] = [new ContextButton({ text: "EDIT" }), new ContextButton({ icon: "x" })];
    const isShown = (button: ContextButton) => {
      vi.runAllTimers();
      return header.el.contains(button.el);
    };
    // The screen also asks for the gallery, which shows that its own button takes precedence.
    show("users", { gallerybutton: true });
    appState.trigger("ctxButton:show", first);
    expect(isShown(first)).toBe(true);
    appState.trigger("ctxButton:show", second);
    // This request comes late, when `second` has already replaced `first`. The `cid` no longer
    // matches the present button, so nothing may be hidden.
    appState.trigger("ctxButton:hide", first.cid);
    expect([first, second].map(isShown)).toEqual([false, true]);
    const tapped = vi.fn();
    second.on("tap", tapped);
    second.el.click();
    expect(tapped).toHaveBeenCalledExactlyOnceWith(second, undefined);

    // In this form the `cid` isn't compared: `isShortcuts` hides whichever button is there, here
    // `second`.
    appState.trigger("ctxButton:hide", { cid: first.cid, isShortcuts: true });
    expect(isShown(second)).toBe(false);
    appState.trigger("ctxButton:show", second);
    // The home screen drops the button instead of just covering it, so it must not return with the
    // next screen.
    show("dashboard");
    show("users");
    expect(isShown(second)).toBe(false);
  });
});

test("a screen reader announces the title of each new screen", () => {
  // With several hubs, the title can become a button on the dashboard, so its markup may change on
  // the way there and back.
  hubsService.reset([{ Id: 1 }, { Id: 2 }] as HubEntry[]);
  show("settings");
  const spoken = header.find("[aria-live]");
  expect(spoken?.textContent?.trim()).toBe("Title");
  for (const section of ["dashboard", "users"]) {
    show(section);
    // Must be the very same element: screen readers announce changes inside a live region they
    // already know, and may miss one that is newly inserted.
    expect(header.find("[aria-live]")).toBe(spoken);
  }
});

test("the title changes when the device or the hub in it is renamed", () => {
  devicesManager.updateData([{ PkId: 7, Type: 1, Name: "Door" } as DeviceRecord], [], {
    overwrite: false,
  });
  const door = devicesManager.getDeviceByPkId(7);
  const title = () => {
    vi.runAllTimers();
    return header.find("h1")?.textContent?.trim();
  };
  // The title is a function, so it is read again at every render. The second update has the same
  // `PkId` and renames the device that `door` refers to.
  header.changeTitle({ title: () => door?.get("Name") });
  expect(title()).toBe("Door");
  devicesManager.updateData([{ PkId: 7, Type: 1, Name: "Gate" } as DeviceRecord], [], {
    overwrite: false,
  });
  expect(title()).toBe("Gate");
  header.changeTitle({ title: panelSettings.getCurrentPanelName });
  panelSettings.setCurrentPanelName("Cottage");
  expect(title()).toBe("Cottage");
});

test("a tap on the home screen's title opens the choice of a hub if the user has several", () => {
  const opened = vi.fn();
  const subscription = PubSubService.subscribe("openPopup", ({ popupName }) => opened(popupName));
  const hubs = [{ Id: 1 }, { Id: 2 }] as HubEntry[];
  const tapTitle = () => header.find(".header-title")?.click();
  show("dashboard");
  hubsService.reset(hubs.slice(0, 1));
  tapTitle();
  // As long as the header waits for the new list before it opens the choice. A shorter time would
  // prove nothing about the popup.
  vi.advanceTimersByTime(100);
  expect(opened).not.toHaveBeenCalled();
  hubsService.reset(hubs);
  tapTitle();
  vi.advanceTimersByTime(100);
  expect(opened).toHaveBeenCalledExactlyOnceWith("changeHub");

  // The user leaves the home screen before the 100 ms are over, so the pending choice is dropped.
  // The tap in the settings does nothing at all.
  tapTitle();
  show("settings");
  tapTitle();
  vi.advanceTimersByTime(100);
  expect(opened).toHaveBeenCalledTimes(1);
  // Three of the four taps happened on the home screen and loaded the list, even the one with a
  // single hub. Just one of them opened the choice.
  expect(recoverData).toHaveBeenCalledTimes(3);
  subscription.remove();
});

test("on the home screen, the header can't be used during the exit delay", () => {
  const publish = (topic: "fadeoutDelayArming" | "fadeinDelayArming", hash: string) => {
    // Set before publishing, because the header looks at the address when the topic arrives.
    location.hash = hash;
    PubSubService.publish(topic);
    vi.runAllTimers();
    return header.el.inert;
  };
  expect(publish("fadeoutDelayArming", "#users")).toBe(false);
  expect(publish("fadeoutDelayArming", "#dashboard")).toBe(true);
  expect(publish("fadeinDelayArming", "#users")).toBe(false);
  expect(publish("fadeoutDelayArming", "#dashboard")).toBe(true);
  // No topic is published here: changing to a screen other than the dashboard is enough to make
  // the header usable again.
  show("users");
  expect(header.el.inert).toBe(false);
});
