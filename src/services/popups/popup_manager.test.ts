import Backbone from "backbone";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openPage } from "@/app";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { ask, showMessage } from "@/lib/messages";
import { openPopup, type PopupName } from "@/lib/popups";
import { ScreenRouter } from "@/lib/screen_router";
import { popups } from "@/popups";
import { errorManager } from "@/services/requests/error_manager";
import { endHub } from "@/services/session/lifetime";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";
import type { PopupView } from "./popup_entry";
import { type PopupRow, popupManager } from "./popup_manager";

vi.mock("@/base/report_error", () => ({ reportError: vi.fn() }));

document.body.innerHTML = `<button id="opener"></button>`;
openPage();
const container = document.querySelector(".popups-container") as HTMLElement;
const fetchPopup = vi.fn<PopupRow["make"]>();
popupManager.start({ ...popups, changeHub: { rank: "other", make: fetchPopup } });
new ScreenRouter().addRoute("next", "next", () => {});
Backbone.history.start({ silent: true });

const opener = document.querySelector("#opener") as HTMLButtonElement;
const stack = () => popupManager.popupStack.map(({ name }) => name).join(" ");
const press = (control: string) =>
  container.querySelector<HTMLElement>(`:scope > :first-child .js-${control}`)?.click();
const pressEscape = () => document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
const settle = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
});

afterEach(() => {
  while (popupManager.isPopupOpen()) popupManager.closeCurrentPopup({}, true);
});

test.each<[opened: string, act: () => void, left: string]>([
  ["message message", () => {}, "message"],
  ["dialog spinner message spinner", () => popupManager.closePopup("spinner"), "dialog message"],
  ["spinner dialog message loading", () => {}, "spinner loading dialog message"],
  ["loading! dialog loading!", () => {}, "loading dialog"],
  ["spinner dialog", () => popupManager.closeCurrentPopup({ doNotCloseDialog: true }), "dialog"],
  [
    "message panelOffline",
    () => popupManager.closeCurrentPopup({ doNotCloseConnectionOffline: true }),
    "panelOffline message",
  ],
  ["spinner+", () => popupManager.closePopup("spinner"), "spinner"],
  ["spinner+", () => popupManager.closeCurrentPopup(), "spinner"],
  ["spinner+", () => popupManager.closePopup("spinner", true), ""],
  ["message dialog message", () => press("cancel"), "dialog"],
  ["message+", () => press("cancel"), ""],
  ["dialog message+ spinner", () => PubSubService.publish("session:logout", {}), ""],
  ["arming spinner+", () => PubSubService.publish("hubSwitched", {}), ""],
  ["dialog panelOffline+ spinner", () => popupManager.closeWork(), "spinner dialog"],
])("opened %s", (names, act, left) => {
  for (const name of names.split(" ")) {
    const options = { singleton: name.endsWith("!"), preventClose: name.endsWith("+") };
    openPopup(name.replace(/\W/, "") as PopupName, undefined, undefined, options);
  }
  act();
  expect(stack()).toBe(left);
  expect(container.childElementCount).toBe(popupManager.popupStack.length);
});

test("the tour of a new repeater isn't due on the next hub, a new user's is", () => {
  const isDue = (isRepeater: boolean) => {
    popupManager.setDashboardTutorialShown(true, isRepeater);
    PubSubService.publish("hubSwitched", {});
    return Boolean(popupManager.isDashboardTutorialShown().showTutorial);
  };
  expect([isDue(true), isDue(false)]).toEqual([false, true]);
  popupManager.setDashboardTutorialShown(false, false);
});

test("messages are read one after the other, each closed by its own button", async () => {
  const heard: string[] = [];
  const say = (message: string, by = "") =>
    showMessage({ title: "", message }, () => heard.push(message + by));
  say("Move interrupted");
  say("No connection");
  say("Door open").close();
  popupManager.openPopup("dialog", () => heard.push("accepted"));
  say("No connection", " again");
  say("Battery low").whenGone(() => heard.push("gone"));
  expect(container.textContent).toContain("Move interrupted");
  press("cancel");
  expect(container.textContent).toContain("No connection");
  press("cancel");
  press("cancel");
  press("accept");
  expect(stack()).toBe("");
  await settle();
  expect(heard).toEqual([
    "Move interrupted",
    "No connection",
    "No connection again",
    "Battery low",
    "accepted",
    "gone",
  ]);
});

test("a busy button gets the focus back after the message that found it busy and the next one", () => {
  opener.focus();
  // A browser takes the focus from a button that is disabled.
  opener.disabled = true;
  opener.blur();
  showMessage({ title: "", message: "Door opened" });
  press("cancel");
  expect(document.activeElement).toBe(document.body);
  showMessage({ title: "", message: "Not armed" });
  opener.disabled = false;
  press("cancel");
  expect(document.activeElement).toBe(opener);
});

test.each([
  ["a button gets", "button", true],
  ["a text field, which would open the keyboard, doesn't get", "input", false],
])("%s the focus back after a message that opened above a spinner", (_what, name, isFocused) => {
  const el = document.createElement(name);
  opener.after(el);
  el.focus();
  const spinner = openPopup("spinner");
  // A browser takes the focus from an element that is covered.
  el.blur();
  showMessage({ title: "", message: "No connection" });
  spinner.close();
  press("cancel");
  expect(document.activeElement === el).toBe(isFocused);
  el.remove();
});

test("a form that was submitted with the Enter key and refused has the focus on its button", () => {
  const form = document.createElement("form");
  form.innerHTML = "<input><button type='submit'></button>";
  opener.after(form);
  const input = form.querySelector("input");
  input?.focus();
  const spinner = openPopup("spinner");
  // A browser takes the focus from an element that is covered.
  input?.blur();
  showMessage({ title: "", message: "No such user" });
  spinner.close();
  press("cancel");
  expect(document.activeElement).toBe(form.querySelector("button"));
  form.remove();
});

test("a hub that refuses all the time is told of once, until the user has read it", () => {
  for (let poll = 0; poll < 100; poll += 1) errorManager.triggerGeneralError({});
  press("cancel");
  expect(stack()).toBe("");
  errorManager.triggerGeneralError({});
  expect(stack()).toBe("message");
});

test("who takes back what others say as well leaves it to them", () => {
  const own = showMessage({ title: "", message: "No connection" });
  const other = showMessage({ title: "", message: "No connection" });
  own.close();
  own.close();
  expect(stack()).toBe("message");
  other.close();
  expect(stack()).toBe("");
});

test("what is told in a place above waits for nothing below it", () => {
  const above = document.createElement("div");
  showMessage({ title: "", message: "Session ended" });
  showMessage({ title: "", message: "Session ended" }, undefined, { container: above });
  expect(above.textContent).toContain("Session ended");
});

test("a question is answered by its buttons, and by No when it goes without an answer", async () => {
  const question = { title: "Remove?", message: "It can't be undone." };
  const answers = async (act: () => void) => {
    const answer = ask(question);
    act();
    return answer;
  };
  expect(await answers(() => press("accept"))).toBe(true);
  expect(await answers(() => press("cancel"))).toBe(false);
  expect(await answers(() => PubSubService.publish("hubSwitched", {}))).toBe(false);
});

test("a question that names its own hub is there after a hub switch, also one held back by an alarm", async () => {
  const options = { outlivesHub: true, modelParams: { title: "Cottage rings" } };
  const switchHub = () => PubSubService.publish("hubSwitched", {});
  popupManager.openPopup("dialog", undefined, undefined, options);
  void ask({ title: "Arm?", message: "" });
  switchHub();
  expect(stack()).toBe("dialog");
  popupManager.putOff();
  expect(stack()).toBe("");
  switchHub();
  expect(container.textContent).toContain("Cottage rings");
  PubSubService.publish("session:logout", {});
  expect(stack()).toBe("");
});

test("a second question is asked after the first, and the same one counts once", async () => {
  const first = ask({ title: "Arm?", message: "" });
  const same = ask({ title: "Arm?", message: "" });
  const second = ask({ title: "Remove?", message: "" });
  press("accept");
  expect(container.textContent).toContain("Remove?");
  press("accept");
  expect(await Promise.all([first, same, second])).toEqual([true, false, true]);
});

test.each<[what: string, leave: () => void, left: string]>([
  ["another address", () => Backbone.history.loadUrl("next"), "Told"],
  ["a hub switch", () => PubSubService.publish("hubSwitched", {}), ""],
  ["a logout", () => PubSubService.publish("session:logout", {}), ""],
])("%s takes along what waits for its turn", async (_what, leave, left) => {
  const heard = vi.fn();
  showMessage({ title: "Told", message: "" }, heard);
  const answer = ask({ title: "Remove?", message: "" });
  leave();
  expect(await answer).toBe(false);
  expect(container.textContent).not.toContain("Remove?");
  expect(container.textContent?.includes("Told")).toBe(left !== "");
  expect(heard).not.toHaveBeenCalled();
});

test("Escape presses the button that leaves things as they are", () => {
  const keep = vi.fn();
  const remove = vi.fn();
  openPopup("deleteRuleTrigger", keep, remove);
  pressEscape();
  expect(keep).toHaveBeenCalledOnce();
  expect(remove).not.toHaveBeenCalled();

  openPopup("spinner");
  pressEscape();
  expect(stack()).toBe("spinner");
});

const given = { device: 7 };

test.each<[event: string, argument: unknown, answer: unknown, left: string]>([
  ["popup:acceptWithInput", "anna@example.com", ["accept", "anna@example.com"], "dialog"],
  ["popup:checkboxChange", true, ["cancel", true], "dialog"],
  ["popup:checkSignalDone", given, ["accept", given], ""],
])("%s with %s", (event, argument, answer, left) => {
  let heard: unknown;
  const accept = (data: unknown) => (heard = ["accept", data]);
  const cancel = (data: unknown) => (heard = ["cancel", data]);
  popupManager.openPopup("dialog", accept, cancel);
  popupManager.popupStack[0]?.view?.triggerMethod(event, argument);
  expect(heard).toEqual(answer);
  expect(stack()).toBe(left);
});

test("a popup closed before it has loaded never shows, and closes nothing else", async () => {
  const late = popups.message.make({}) as PopupView;
  fetchPopup.mockResolvedValue(late);
  const render = vi.spyOn(late, "render");
  openPopup("spinner");
  openPopup("changeHub").close();
  popupManager.openPopup("dialog");
  await settle();
  expect(stack()).toBe("spinner dialog");
  expect(render).not.toHaveBeenCalled();
  expect(late.isRemoved).toBe(true);
});

test("a popup that can't be loaded says so, and is fetched again or given up", async () => {
  const cancelled = vi.fn();
  fetchPopup.mockRejectedValue(new TypeError("Failed to fetch https://app.example/assets/x-1.js"));
  openPopup("changeHub", undefined, cancelled);
  await settle();
  expect(stack()).toBe("changeHub loadingFailed");
  expect(container.textContent).toContain("contact your Service Provider (x-1.js)");
  fetchPopup.mockImplementation(async (options) => popups.message.make(options));
  press("accept");
  await settle();
  expect(stack()).toBe("changeHub");
  press("cancel");
  expect(cancelled).toHaveBeenCalledOnce();

  fetchPopup.mockRejectedValue(new Error("x-2.js"));
  openPopup("changeHub", undefined, cancelled);
  await settle();
  press("cancel");
  await settle();
  expect(stack()).toBe("");
  expect(cancelled).toHaveBeenCalledTimes(2);

  const left = vi.fn();
  openPopup("changeHub", undefined, cancelled, { leave: left });
  await settle();
  press("cancel");
  await settle();
  expect([stack(), left.mock.calls.length, cancelled.mock.calls.length]).toEqual(["", 1, 2]);

  // An alarm closes the popup. The question whether to load it again must not come back afterwards.
  openPopup("changeHub");
  await settle();
  popupManager.putOff();
  popupManager.closePopup("changeHub");
  popupManager.bringBack();
  expect(stack()).toBe("");
});

test.each<[string, () => void]>([
  ["the lock and the session's end", () => popupManager.closeCurrentPopup()],
  ["the way to an alarm", () => popupManager.closeWork()],
  ["the back key", () => popupManager.leaveTop()],
])("%s let a popup end what it has begun", (_who, act) => {
  const [cancelled, left] = [vi.fn(), vi.fn()];
  fetchPopup.mockReturnValue(new Promise(() => {}));
  openPopup("changeHub", undefined, cancelled, { leave: left });
  act();
  expect([stack(), left.mock.calls.length, cancelled.mock.calls.length]).toEqual(["", 1, 0]);
});

test.each([
  ["the app's lock", true, "", "message"],
  ['the pad that "Disarm" opens', false, "message", "message"],
])("in an alarm the keys of %s", (_pad, notShowCancel, left, inTheEnd) => {
  const lock = new (class extends View {
    override tagName(): string {
      return "button";
    }
  })();
  blockingLayerPopupManager.start({ askPincode: () => lock } as never);
  popupManager.putOff();
  blockingLayerPopupManager.openPopup("askPincode", undefined, undefined, { notShowCancel });
  lock.el.click();
  blockingLayerPopupManager.closePopup("askPincode");
  // The user taps the PIN pad once too often, and hits no button of the page behind it.
  document.body.click();
  showMessage({ title: "Service level update", message: "" });
  expect(stack()).toBe(left);
  popupManager.bringBack();
  expect(stack()).toBe(inTheEnd);
});

test("a device without a signal is told of, and its test goes on by the message's button", () => {
  const accept = vi.fn();
  const cancel = vi.fn();
  const leave = vi.fn();
  for (const diySignalStrengthTest of [true, false]) {
    popupManager.openPopup("dialog", accept, cancel, { leave });
    const data = { diySignalStrengthTest, device: "siren" };
    popupManager.popupStack[0]?.view?.triggerMethod("popup:checkSignalNoConnectivity", data);
    popupManager.closePopup("message");
    expect(container.textContent).toContain("Can't connect to the device.");
    // Only the user's own test has ended by now. In an installation, the message's button still has
    // to decide about the device.
    expect(leave).toHaveBeenCalledOnce();
    press("cancel");
  }
  expect(accept.mock.calls).toEqual([["siren"]]);
  expect(cancel.mock.calls).toEqual([["siren"]]);
});

test("a new toast gets its full time, unless its hub is left", () => {
  vi.useFakeTimers();
  const toast = document.querySelector(".general-toast-element") as HTMLElement;
  expect(toast.parentElement?.getAttribute("role")).toBe("status");
  PubSubService.publish("openToast", "First");
  vi.advanceTimersByTime(4500);
  expect(toast.className).toContain("is-leaving");
  PubSubService.publish("openToast", "<b>Second</b>");
  vi.advanceTimersByTime(3999);
  expect(toast.textContent).toBe("<b>Second</b>");
  expect(toast.className).not.toMatch(/is-(leaving|hidden)/);
  vi.advanceTimersByTime(1001);
  expect(toast.classList).toContain("is-hidden");

  PubSubService.publish("openToast", "Front door locked");
  endHub();
  expect(toast.classList).toContain("is-hidden");
  vi.useRealTimers();
});

test("a toast lies above the buttons of the screen, also of one that comes later", () => {
  vi.useFakeTimers();
  const toast = document.querySelector(".general-toast-element") as HTMLElement;
  const place = { offsetTop: 700, offsetLeft: 40, offsetWidth: 300, offsetHeight: 40 };
  for (const [name, value] of Object.entries(place)) {
    Object.defineProperty(toast, name, { value, configurable: true });
  }
  const screen = document.body.appendChild(document.createElement("div"));
  const addButton = (left: number, top: number, width: number, height: number) => {
    const button = screen.appendChild(document.createElement("button"));
    button.className = "button";
    button.getBoundingClientRect = () => new DOMRect(left, top, width, height);
  };
  const lift = () => toast.style.getPropertyValue("--lift");
  addButton(20, 780, 300, 50);
  PubSubService.publish("openToast", "Saved");
  expect(lift()).toBe("0px");
  addButton(20, 710, 150, 50);
  addButton(180, 640, 150, 50);
  addButton(360, 560, 20, 50);
  vi.advanceTimersByTime(200);
  expect(lift()).toBe(`${640 - 12 - 40 - 700}px`);
  screen.remove();
  vi.useRealTimers();
});
