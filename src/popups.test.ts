/*
 * Opens the app's real popups in a test page and checks their texts, their buttons and the
 * callback that each button calls. A test opens a popup with `open`, which waits until it is shown
 * and records the callbacks, then acts on the page's elements and compares the record. The tests
 * share one popup manager, so each of them closes what it has opened.
 */
import { beforeEach, expect, test, vi } from "vitest";
import * as appPages from "@/lib/app_pages";
import { openPopup, type PopupName, type PopupOptions } from "@/lib/popups";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { popupManager } from "@/services/popups/popup_manager";
import { popups } from "./popups";

document.body.innerHTML = `<div class="popups-container"></div>`;
popupManager.start(popups);
/**
 * The type of the hub's setting that decides about codes for tags: the value "0000" makes the
 * popup ask for 4 digits, and an empty value turns codes off.
 */
const qb7AccessCode = 3;

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
});

/** Opens a popup. Returns a list to which each call of the popup's callbacks is added. */
async function open(name: PopupName, options?: PopupOptions) {
  const heard: unknown[][] = [];
  // A call without an answer is noted as ["accept"], one with an answer as ["accept", "2580"].
  const note = (callback: string) => (answer?: unknown) =>
    void heard.push([callback, ...(answer === undefined ? [] : [answer])]);
  openPopup(name, note("accept"), note("cancel"), options);
  // The view isn't there as soon as `openPopup` returns, so this tries again until the first popup
  // on the stack has one.
  await vi.waitFor(() => expect(popupManager.popupStack[0]?.view).toBeDefined());
  return heard;
}

const find = <E extends Element>(selector: string) => [...document.querySelectorAll<E>(selector)];
/**
 * Runs of white space become one space, so line breaks in a template don't matter to the
 * comparison.
 */
const textOf = (selector: string) =>
  find(selector).map((el) => el.textContent?.replace(/\s+/g, " ").trim());

const no = "cancel";
const yes = "accept";

// The buttons stand in the order in which the page shows them, which differs between popups: "Yes"
// comes first for deleting a rule and last for leaving a hub. The title "<b>" has to appear
// literally, which shows that texts aren't read as markup, and the error code 504 is added after a
// colon.
test.each<
  [string, PopupName, PopupOptions, title: string, message: string, buttons: [string, string][]]
>([
  [
    "the question whether the user accepts the terms",
    "eula",
    {},
    "Terms And Conditions",
    "Please read and accept the End-User License Agreement in the following link",
    [
      ["Cancel", no],
      ["Accept", yes],
    ],
  ],
  [
    "the message that the session has ended",
    "credentialsFail",
    {},
    "Session Ended",
    "Your session has ended - please log in again",
    [["Accept", yes]],
  ],
  [
    "a message about a failed request with an HTTP error code",
    "httpError",
    { modelParams: { title: "<b>", message: "No <i>answer", httpError: 504, button: "Close" } },
    "<b>",
    "No <i>answer: 504",
    [["Close", no]],
  ],
  [
    "a message about a failed request without an HTTP error code",
    "httpError",
    { modelParams: { title: "Camera", message: "No answer", button: "Close" } },
    "Camera",
    "No answer",
    [["Close", no]],
  ],
  [
    "the question whether to leave a hub",
    "leavePanel",
    {},
    "Leave Hub",
    "Are you sure you want to remove this place?",
    [
      ["No", no],
      ["Yes", yes],
    ],
  ],
  [
    "the question whether to delete a rule",
    "deleteRule",
    {},
    "Delete",
    "Are you sure you want to delete?",
    [
      ["Yes", yes],
      ["No", no],
    ],
  ],
  [
    "the message that a rule needs an action",
    "deleteRuleAction",
    {},
    "Attention:",
    "Rule requires at least one action.",
    [
      ["Continue", yes],
      ["Cancel", no],
    ],
  ],
  [
    "the question about unsaved changes of a rule",
    "exitRuleConfig",
    {},
    "Smart Rules",
    "Your changes will be lost",
    [
      ["Cancel", no],
      ["OK", yes],
    ],
  ],
  [
    "the question about a new user who isn't saved yet",
    "exitUserConfig",
    {},
    "User Not Saved",
    "To add the user, tap Apply, otherwise tap Cancel.",
    [
      ["APPLY", yes],
      ["Cancel", no],
    ],
  ],
  [
    "the question about unsaved settings of a device",
    "exitDeviceConfig",
    {},
    "Settings",
    "Do you want to save changes?",
    [
      ["Yes", yes],
      ["No", no],
    ],
  ],
])(
  "%s shows its texts and reports the tapped button",
  async (_case, name, options, title, message, buttons) => {
    // A tap closes the popup, so it is opened anew for each button.
    for (const [index, [label, answer]] of buttons.entries()) {
      const heard = await open(name, options);
      expect([textOf("h2"), textOf(".dialog-message")]).toEqual([[title], [message]]);
      // The order is compared too, so the index on the next line is sure to pick the button with
      // this label.
      expect(textOf("button")).toEqual(buttons.map(([label]) => label));
      find<HTMLElement>("button")[index]?.click();
      // The label is on both sides only so that a failure shows which button it concerns. The
      // record must hold exactly one call, without an answer.
      expect([label, heard]).toEqual([label, [[answer]]]);
      expect(popupManager.isPopupOpen()).toBe(false);
    }
  },
);

test("the link to the license agreement opens the agreement, and the question about the terms stays open", async () => {
  // The mock keeps the page from really opening, and the test only looks at the address.
  const openPage = vi.spyOn(appPages, "openAppPage").mockReturnValue();
  await open("eula");
  find<HTMLElement>("a")[0]?.click();
  expect(openPage).toHaveBeenCalledWith("/app/eula.html");
  expect(popupManager.isPopupOpen("eula")).toBe(true);
  popupManager.leaveTop();
  expect(popupManager.isPopupOpen()).toBe(false);
});

test("a tag's code is accepted only with as many digits as the hub's setting says", async () => {
  panelConfigurationsService.updateData([{ type: qb7AccessCode, value: "0000" }]);
  const heard = await open("setAccessCodePopup");
  expect(textOf(".dialog-message")).toEqual([
    "Enter a 4 digit code for the tag. It is recommended to use 4 different numbers that are not sequential",
  ]);
  const [input] = find<HTMLInputElement>("input");
  expect(input?.maxLength).toBe(4);
  const type = async (code: string) => {
    // Setting a value from a script fires no event, so the popup would not notice the code without
    // this one.
    Object.assign(input as HTMLInputElement, { value: code }).dispatchEvent(new Event("input"));
    await vi.waitFor(() => expect(textOf(".field-note")).toEqual([faults[code] ?? ""]));
    // Unlike `submit`, this fires the form's submit event, as a tap on its button would.
    find<HTMLFormElement>("form")[0]?.requestSubmit();
  };
  // `type` reads this only when it is called, so it may stand below it. A code that isn't listed,
  // such as "2580" or an empty one, must show no note.
  const faults: Record<string, string> = {
    "12a4": "Code can only include numbers",
    "123": "Code needs to be 4 digits",
  };
  // The empty code shows no note and still must not be accepted.
  for (const code of ["12a4", "123", ""]) await type(code);
  expect(heard).toEqual([]);
  expect(popupManager.isPopupOpen()).toBe(true);
  // The same popup is still in use, so this also shows that refused codes don't keep a good one
  // from being accepted.
  await type("2580");
  expect(heard).toEqual([["accept", "2580"]]);
  expect(popupManager.isPopupOpen()).toBe(false);
});

test("if the hub's setting allows no codes for tags, the popup for a tag's code has no field", async () => {
  panelConfigurationsService.updateData([{ type: qb7AccessCode, value: "" }]);
  const heard = await open("setAccessCodePopup");
  expect(textOf(".dialog-message")).toEqual(["Access code length: Disabled"]);
  expect(find("input")).toEqual([]);
  expect(textOf("button")).toEqual(["Cancel"]);
  // Leaving the popup without a tap on its button counts as a cancel.
  popupManager.leaveTop();
  expect(heard).toEqual([["cancel"]]);
  expect(popupManager.isPopupOpen()).toBe(false);
});
