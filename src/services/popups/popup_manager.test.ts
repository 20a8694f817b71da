/*
 * Runs the popup manager on a page that all tests share: they open popups, press buttons or
 * publish events, and then compare the names in `popupStack` with what the container shows. The
 * manager is started once, so whatever a test leaves open or set carries over unless it is undone.
 * Most popups come from the app's own table, but `changeHub` gets its view from the mock
 * `fetchPopup`, with which a test decides when the popup's code arrives, or whether it does.
 * Callbacks that run in a microtask become visible only after `settle`.
 */
import Backbone from "backbone";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openPage } from "@/app";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { ask, showMessage } from "@/lib/messages";
import { openPopup, type PopupName, type PopupOptions } from "@/lib/popups";
import { ScreenRouter } from "@/lib/screen_router";
import { popups } from "@/popups";
import { errorManager } from "@/services/requests/error_manager";
import { endHub } from "@/services/session/lifetime";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";
import type { PopupView } from "./popup_entry";
import { type PopupRow, popupManager } from "./popup_manager";

vi.mock("@/base/report_error", () => ({ reportError: vi.fn() }));

// Like in a browser, this function can't be called as a method of another object.
vi.hoisted(() => {
  // Hoisted code runs before the imports, so a module that takes its own reference to
  // `queueMicrotask` while it loads gets the strict version, too.
  const { queueMicrotask } = globalThis;
  globalThis.queueMicrotask = function (this: unknown, run) {
    // A plain call has `this` undefined, and so has a call through `forEach(queueMicrotask)`, as
    // in `PopupEntry`. Only a call on some other object throws.
    if (this !== undefined && this !== globalThis) throw new TypeError("Illegal invocation");
    queueMicrotask(run);
  };
});

// Has to come before `openPage`: setting `innerHTML` afterwards would wipe out the popup container
// that the page has just got.
document.body.innerHTML = `<button id="opener"></button>`;
openPage();
const container = document.querySelector(".popups-container") as HTMLElement;
const fetchPopup = vi.fn<PopupRow["make"]>();
// The row for `changeHub` follows the spread, so it wins over one of the same name in `popups`.
// With the rank "other", the popup doesn't wait for messages or questions.
popupManager.start({ ...popups, changeHub: { rank: "other", make: fetchPopup } });
new ScreenRouter().addRoute("next", "next", () => {});
// With `silent`, Backbone doesn't run a route for the current address at the start. It has to be
// started before a test can call `loadUrl`.
Backbone.history.start({ silent: true });

const opener = document.querySelector("#opener") as HTMLButtonElement;
/**
 * Lists the lowest popup first and the topmost last, the reverse of the order of the elements in
 * the container. Popups that still wait for their turn are missing.
 */
const stack = () => popupManager.popupStack.map(({ name }) => name).join(" ");
/**
 * Presses a button of the topmost popup, which is the container's first child. If there is no such
 * button, nothing happens and nothing fails, so a check has to follow.
 */
const press = (control: string) =>
  container.querySelector<HTMLElement>(`:scope > :first-child .js-${control}`)?.click();
const pressEscape = () => document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
/**
 * A timer fires only after all pending microtasks, so settled promises and `whenGone` callbacks
 * have run by then. While fake timers are on, this would never resolve unless the test advances
 * them.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
});

afterEach(() => {
  // It takes a loop because closing one popup can bring up another that waited behind it. The
  // `true` matters for popups with `preventClose`: they would stay open without it, and the loop
  // would not end.
  while (popupManager.isPopupOpen()) popupManager.closeCurrentPopup({}, true);
});

const onlyOnce = { singleton: true };
const keptOpen = { preventClose: true };
const nothing = () => {};

// Each row opens its popups in order, acts, and names what is left, the lowest first. In the third
// row, "spinner", "dialog", "message" and "loading" end up as "spinner loading dialog message":
// the rank decides first, and the order of opening only within a rank. Where a question is opened
// after a message, it isn't on the page yet; it appears when the message closes.
test.each<[string, (PopupName | [PopupName, PopupOptions])[], act: () => void, left: string]>([
  ["the same message opened twice is shown once", ["message", "message"], nothing, "message"],
  [
    "closing the spinner leaves questions and messages open",
    ["dialog", "spinner", "message", "spinner"],
    () => popupManager.closePopup("spinner"),
    "dialog message",
  ],
  [
    "a message lies above a question, and both above spinners, whichever opened first",
    ["spinner", "dialog", "message", "loading"],
    nothing,
    "spinner loading dialog message",
  ],
  [
    "a popup with `singleton` isn't opened a second time",
    [["loading", onlyOnce], "dialog", ["loading", onlyOnce]],
    nothing,
    "loading dialog",
  ],
  [
    "`closeCurrentPopup` with `doNotCloseDialog` closes the spinner, but not the question above it",
    ["spinner", "dialog"],
    () => popupManager.closeCurrentPopup({ doNotCloseDialog: true }),
    "dialog",
  ],
  [
    "`closeCurrentPopup` with `doNotCloseConnectionOffline` doesn't close the message that the hub is offline",
    ["message", "panelOffline"],
    () => popupManager.closeCurrentPopup({ doNotCloseConnectionOffline: true }),
    "panelOffline message",
  ],
  [
    "`closePopup` doesn't close a popup with `preventClose`",
    [["spinner", keptOpen]],
    () => popupManager.closePopup("spinner"),
    "spinner",
  ],
  [
    "`closeCurrentPopup` doesn't close a popup with `preventClose`",
    [["spinner", keptOpen]],
    () => popupManager.closeCurrentPopup(),
    "spinner",
  ],
  [
    "`closePopup` closes a popup with `preventClose` if the caller forces it",
    [["spinner", keptOpen]],
    () => popupManager.closePopup("spinner", true),
    "",
  ],
  [
    "a message's button closes the message, and the question below it stays",
    ["message", "dialog", "message"],
    () => press("cancel"),
    "dialog",
  ],
  [
    "a message with `preventClose` closes by its own button",
    [["message", keptOpen]],
    () => press("cancel"),
    "",
  ],
  [
    "a logout closes everything, even what has `preventClose`",
    ["dialog", ["message", keptOpen], "spinner"],
    () => PubSubService.publish("session:logout", {}),
    "",
  ],
  [
    "a hub switch closes everything, even what has `preventClose`",
    ["arming", ["spinner", keptOpen]],
    () => PubSubService.publish("hubSwitched", {}),
    "",
  ],
  [
    "when the app opens the home screen for an alarm, only questions and spinners stay open",
    ["dialog", ["panelOffline", keptOpen], "spinner"],
    () => popupManager.closeWork(),
    "spinner dialog",
  ],
])("%s", (_title, opened, act, left) => {
  for (const popup of opened) {
    // A bare name stands for a popup without options.
    const [name, options] = typeof popup === "string" ? [popup, {}] : popup;
    openPopup(name, undefined, undefined, options);
  }
  act();
  expect(stack()).toBe(left);
  // The stack alone could be right while a closed popup's element is still on the page, or a
  // listed one is missing. None of the rows uses a container of its own, so the two counts must
  // agree.
  expect(container.childElementCount).toBe(popupManager.popupStack.length);
});

test("after a hub switch, the tutorial about a new extender is no longer due, but a new user's still is", () => {
  const isDue = (isRepeater: boolean) => {
    // The second argument tells the two tutorials apart: `true` is the one about the extender,
    // which the hub switch on the next line cancels.
    popupManager.setDashboardTutorialShown(true, isRepeater);
    PubSubService.publish("hubSwitched", {});
    return Boolean(popupManager.isDashboardTutorialShown().showTutorial);
  };
  expect([isDue(true), isDue(false)]).toEqual([false, true]);
  // This state belongs to the shared manager, and the hook after each test closes only popups.
  popupManager.setDashboardTutorialShown(false, false);
});

test("whoever opens the spinner or a `singleton` a second time is told at once that this opening is over", async () => {
  const told = vi.fn();
  for (const name of ["spinner", "loading"] as const) {
    openPopup(name, undefined, undefined, onlyOnce);
    // The second spinner is opened without `singleton` on purpose: it is shared even so, whereas
    // "loading" needs the option. Only the second handles get `told`, so two calls mean one for
    // each name, and none for the popups that stay open.
    openPopup(name, undefined, undefined, name === "loading" ? onlyOnce : {}).whenGone(told);
  }
  await settle();
  expect(told).toHaveBeenCalledTimes(2);
  expect(stack()).toBe("spinner loading");
});

test("several messages are shown one after the other, as the user closes them", async () => {
  const heard: string[] = [];
  const say = (message: string, by = "") =>
    showMessage({ title: "", message }, () => heard.push(message + by));
  say("Move interrupted");
  say("No connection");
  // Closed while it still waits behind the first message, so it never appears and its callback is
  // missing from the list below.
  say("Door open").close();
  popupManager.openPopup("dialog", () => heard.push("accepted"));
  // Has the same title and text as the waiting message, so it joins that one instead of queueing
  // again. A single press then runs both callbacks, in the order in which they were added.
  say("No connection", " again");
  say("Battery low").whenGone(() => heard.push("gone"));
  expect(container.textContent).toContain("Move interrupted");
  press("cancel");
  expect(container.textContent).toContain("No connection");
  press("cancel");
  press("cancel");
  // The question was opened before "Battery low" but is answered after it, because messages
  // outrank questions.
  press("accept");
  expect(stack()).toBe("");
  await settle();
  // "Battery low" closes before the question is accepted, yet "gone" comes last: `whenGone`
  // callbacks are queued as microtasks, and these run only once the test awaits something.
  expect(heard).toEqual([
    "Move interrupted",
    "No connection",
    "No connection again",
    "Battery low",
    "accepted",
    "gone",
  ]);
});

test("a button that is disabled while a message closes gets the focus back after the next message", () => {
  opener.focus();
  // A browser takes the focus from a button that is disabled.
  opener.disabled = true;
  opener.blur();
  showMessage({ title: "", message: "Door opened" });
  press("cancel");
  expect(document.activeElement).toBe(document.body);
  // The page itself has the focus now. The new message still finds the button, because closing the
  // first one noted it as the last focused element and it is disabled.
  showMessage({ title: "", message: "Not armed" });
  // Enabled only after the second message has opened; otherwise that message wouldn't recognize it
  // as the element that lost the focus by being disabled.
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
  // The spinner goes first, from beneath the message, so what counts is the opener that the
  // message noted. For a covered button that is the button itself; for a text field outside a form
  // it is just whatever has the focus then.
  spinner.close();
  press("cancel");
  expect(document.activeElement === el).toBe(isFocused);
  el.remove();
});

test("a form that was submitted with the Enter key and refused has the focus on its button", () => {
  const form = document.createElement("form");
  // The `type` has to be written out. A button without it would submit the form as well, but the
  // search for `[type=submit]` wouldn't find it.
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

test("an error that every poll reports is shown once, and again only after the user has closed the message", () => {
  for (let poll = 0; poll < 100; poll += 1) errorManager.triggerGeneralError({});
  // One press is enough for all 100 reports, since equal messages share one popup. Once it has
  // closed there is nothing left to join, so the next report opens a new one.
  press("cancel");
  expect(stack()).toBe("");
  errorManager.triggerGeneralError({});
  expect(stack()).toBe("message");
});

test("a message opened by two callers stays until both have closed it", () => {
  const own = showMessage({ title: "", message: "No connection" });
  const other = showMessage({ title: "", message: "No connection" });
  own.close();
  // A second close of the same handle must not count for the other caller. `close` returns early
  // if its opener is already gone.
  own.close();
  expect(stack()).toBe("message");
  other.close();
  expect(stack()).toBe("");
});

test("a message in a container of its own is shown at once, even while the same message is open elsewhere", () => {
  const above = document.createElement("div");
  showMessage({ title: "", message: "Session ended" });
  // Both messages say the same, but popups are compared only within one container. Otherwise this
  // one would join the first and `above` would stay empty.
  showMessage({ title: "", message: "Session ended" }, undefined, { container: above });
  expect(above.textContent).toContain("Session ended");
});

test("a message in a container of its own comes to the front when it or another one is opened while something covers it", () => {
  const above = document.createElement("div");
  const tell = (message: string) =>
    showMessage({ title: "", message }, undefined, { container: above });
  document.body.append(above);
  // The spy still runs the real `prepend`, and the test itself calls it for `lock`. That is why
  // the calls are cleared before the last step.
  const moved = vi.spyOn(above, "prepend");
  tell("Session ended");
  const own = above.firstElementChild;
  // The first text joins the open message, while the second has to wait behind it. In both cases
  // it is the message already on the page that must come to the front, above `lock`.
  for (const message of ["Session ended", "Account locked"]) {
    const lock = document.createElement("div");
    above.prepend(lock);
    tell(message);
    expect(above.firstElementChild).toBe(own);
    lock.remove();
  }
  moved.mockClear();
  // Nothing covers it now. If it moved, a tap on its button could get lost.
  tell("Session ended");
  expect(moved).not.toHaveBeenCalled();
  above.remove();
});

test("a message that disappears by itself is announced before, unless the user can't have seen it", async () => {
  const seen: (string | null)[] = [];
  const { remove } = PubSubService.subscribe("popupWithdrawn", () => {
    // Reads the container at the moment of the event. The text is found only if the popup is still
    // on the page, which proves that the announcement comes before the removal.
    seen.push(container.textContent?.match(/first|second|third/)?.[0] ?? null);
  });
  const first = showMessage({ title: "", message: "first" });
  // Longer than the 100 milliseconds below which a popup counts as unseen. "second" is closed
  // right away and so isn't announced.
  await new Promise((resolve) => setTimeout(resolve, 150));
  first.close();
  showMessage({ title: "", message: "second" }).close();
  showMessage({ title: "", message: "third" });
  await new Promise((resolve) => setTimeout(resolve, 150));
  // Putting a message off takes it from the page as well, so it is announced like a closed one,
  // although `bringBack` shows it again.
  popupManager.putOff();
  popupManager.bringBack();
  expect(seen).toEqual(["first", "third"]);
  remove();
});

test("a question that closes without an answer counts as answered with No", async () => {
  const question = { title: "Remove?", message: "It can't be undone." };
  const answers = async (act: () => void) => {
    // The promise is awaited only after `act`: it stays open until the question is answered or
    // closed.
    const answer = ask(question);
    act();
    return answer;
  };
  expect(await answers(() => press("accept"))).toBe(true);
  expect(await answers(() => press("cancel"))).toBe(false);
  expect(await answers(() => PubSubService.publish("hubSwitched", {}))).toBe(false);
});

test("a question with `outlivesHub` survives a hub switch, even while it waits for the end of an alarm", async () => {
  const options = { outlivesHub: true, modelParams: { title: "Cottage rings" } };
  const switchHub = () => PubSubService.publish("hubSwitched", {});
  popupManager.openPopup("dialog", undefined, undefined, options);
  // Waits behind the first question, as both have the same rank and container. It lacks
  // `outlivesHub`, so the switch drops it, and the stack still holds a single "dialog".
  void ask({ title: "Arm?", message: "" });
  switchHub();
  expect(stack()).toBe("dialog");
  popupManager.putOff();
  expect(stack()).toBe("");
  // This switch comes while the question is put off. Afterwards the question is on the page again,
  // although nobody has called `bringBack`.
  switchHub();
  expect(container.textContent).toContain("Cottage rings");
  PubSubService.publish("session:logout", {});
  expect(stack()).toBe("");
});

test("a question that two callers ask at once is shown once, and only the first caller gets the answer", async () => {
  const first = ask({ title: "Arm?", message: "" });
  const same = ask({ title: "Arm?", message: "" });
  const second = ask({ title: "Remove?", message: "" });
  press("accept");
  expect(container.textContent).toContain("Remove?");
  press("accept");
  // `same` has joined the first question, and an answer calls only the first opener's callback.
  // Its promise still settles, with `false`, because the popup is over for every opener. The
  // question with other words waited for its turn and got its own answer.
  expect(await Promise.all([first, same, second])).toEqual([true, false, true]);
});

test.each<[what: string, leave: () => void, left: string]>([
  ["the user has gone to another screen", () => Backbone.history.loadUrl("next"), "Told"],
  ["a hub switch", () => PubSubService.publish("hubSwitched", {}), ""],
  ["a logout", () => PubSubService.publish("session:logout", {}), ""],
])("a question behind a message isn't asked any more after %s", async (_what, leave, left) => {
  const heard = vi.fn();
  showMessage({ title: "Told", message: "" }, heard);
  const answer = ask({ title: "Remove?", message: "" });
  leave();
  // The question was never on the page, since the message outranks it. Its caller must get an
  // answer all the same, or it would wait forever.
  expect(await answer).toBe(false);
  expect(container.textContent).not.toContain("Remove?");
  expect(container.textContent?.includes("Told")).toBe(left !== "");
  // Even where the message has closed, its callback doesn't run, as nobody has pressed its button.
  expect(heard).not.toHaveBeenCalled();
});

test("Escape presses the button that changes nothing, and doesn't close a spinner", () => {
  const keep = vi.fn();
  const remove = vi.fn();
  // Here `keep` is the accept callback and `remove` the cancel callback, so Escape can't simply
  // stand for "cancel": which button is harmless depends on the popup.
  openPopup("deleteRuleTrigger", keep, remove);
  pressEscape();
  expect(keep).toHaveBeenCalledOnce();
  expect(remove).not.toHaveBeenCalled();

  openPopup("spinner");
  pressEscape();
  expect(stack()).toBe("spinner");
});

const testedDevice = { device: 7 };

test.each<[string, event: string, argument: unknown, answer: unknown, left: string]>([
  [
    "the text that was typed in a popup goes to its accept callback",
    "popup:acceptWithInput",
    "anna@example.com",
    ["accept", "anna@example.com"],
    "dialog",
  ],
  [
    "a popup calls its cancel callback with each new value of its checkbox, and stays open",
    "popup:checkboxChange",
    true,
    ["cancel", true],
    "dialog",
  ],
  [
    "a finished signal test closes its popup and passes the tested device to the accept callback",
    "popup:checkSignalDone",
    testedDevice,
    ["accept", testedDevice],
    "",
  ],
])("%s", (_title, event, argument, answer, left) => {
  let heard: unknown;
  const accept = (data: unknown) => (heard = ["accept", data]);
  const cancel = (data: unknown) => (heard = ["cancel", data]);
  popupManager.openPopup("dialog", accept, cancel);
  // Triggers the event on the view directly. The reaction is looked up by the event's name, so a
  // plain "dialog" can stand in for the popups that trigger these events themselves.
  popupManager.popupStack[0]?.view?.triggerMethod(event, argument);
  expect(heard).toEqual(answer);
  expect(stack()).toBe(left);
});

test("a popup that is closed before its code has loaded is never shown, and other popups stay", async () => {
  // A real view under the name of another popup, built in advance so that the test can watch what
  // becomes of it.
  const late = popups.message.make({}) as PopupView;
  fetchPopup.mockResolvedValue(late);
  const render = vi.spyOn(late, "render");
  openPopup("spinner");
  openPopup("changeHub").close();
  popupManager.openPopup("dialog");
  await settle();
  expect(stack()).toBe("spinner dialog");
  expect(render).not.toHaveBeenCalled();
  // The view arrives although nobody wants it any more. It has to be removed then, not just left
  // unused.
  expect(late.isRemoved).toBe(true);
});

test("if a popup's code can't be loaded, the user is asked whether to try again or give up", async () => {
  const cancelled = vi.fn();
  fetchPopup.mockRejectedValue(new TypeError("Failed to fetch https://app.example/assets/x-1.js"));
  openPopup("changeHub", undefined, cancelled);
  await settle();
  expect(stack()).toBe("changeHub loadingFailed");
  // The question names only the file: `askToRetry` picks the first part of the error that looks
  // like a script's name, and a slash can't belong to it.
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
  // The count covers both rounds: once for the button of the popup that loaded at the second try,
  // once for giving up on the one that didn't load.
  expect(cancelled).toHaveBeenCalledTimes(2);

  const left = vi.fn();
  openPopup("changeHub", undefined, cancelled, { leave: left });
  await settle();
  press("cancel");
  await settle();
  expect(stack()).toBe("");
  expect(left).toHaveBeenCalledOnce();
  // Still two: a popup with `leave` gets that call instead of the cancel callback when the user
  // gives up.
  expect(cancelled).toHaveBeenCalledTimes(2);

  // An alarm closes the popup. The question whether to load it again must not come back afterwards.
  openPopup("changeHub");
  await settle();
  popupManager.putOff();
  popupManager.closePopup("changeHub");
  popupManager.bringBack();
  expect(stack()).toBe("");
});

test.each<[string, () => void]>([
  ["the app's lock closes the popup", () => popupManager.closeCurrentPopup()],
  ["the popup closes for an alarm", () => popupManager.closeWork()],
  ["the back key closes the popup", () => popupManager.leaveTop()],
])("the process that a popup is about ends if %s", (_who, act) => {
  const [cancelled, left] = [vi.fn(), vi.fn()];
  // This promise never settles, so the popup has no view yet. Each way of closing it has to work
  // without one and still call `leave`.
  fetchPopup.mockReturnValue(new Promise(() => {}));
  openPopup("changeHub", undefined, cancelled, { leave: left });
  act();
  expect(stack()).toBe("");
  expect(left).toHaveBeenCalledOnce();
  expect(cancelled).not.toHaveBeenCalled();
});

test.each([
  [
    "a message that comes during an alarm waits for the alarm's end, even if the user has unlocked the app",
    true,
    "",
  ],
  [
    'a message that comes during an alarm is shown at once if the user has entered the PIN for "Disarm"',
    false,
    "message",
  ],
])("%s", (_title, notShowCancel, shownBeforeTheEnd) => {
  const lock = new (class extends View {
    override tagName(): string {
      return "button";
    }
  })();
  blockingLayerPopupManager.start({ askPincode: () => lock } as never);
  popupManager.putOff();
  blockingLayerPopupManager.openPopup("askPincode", undefined, undefined, { notShowCancel });
  // Both cases tap and close the prompt alike and differ only in `notShowCancel`. If it is
  // `false`, messages stop waiting from here on; if it is `true`, they wait until `bringBack`.
  lock.el.click();
  blockingLayerPopupManager.closePopup("askPincode");
  // One tap too many: the PIN pad has closed already, so the tap lands on the page behind it, beside
  // all buttons.
  document.body.click();
  showMessage({ title: "Service level update", message: "" });
  expect(stack()).toBe(shownBeforeTheEnd);
  popupManager.bringBack();
  expect(stack()).toBe("message");
});

test("if a signal test can't reach the device, a message says so before the test goes on", () => {
  const accept = vi.fn();
  const cancel = vi.fn();
  const leave = vi.fn();
  for (const diySignalStrengthTest of [true, false]) {
    popupManager.openPopup("dialog", accept, cancel, { leave });
    const data = { diySignalStrengthTest, device: "siren" };
    popupManager.popupStack[0]?.view?.triggerMethod("popup:checkSignalNoConnectivity", data);
    // Has no effect on this message: the next line still finds its text. Only its own button
    // closes it.
    popupManager.closePopup("message");
    expect(container.textContent).toContain("Can't connect to the device.");
    // The user's own test ends at once, as the first round shows. In the second round, an
    // installation, the test goes on until the user has pressed the message's button.
    expect(leave).toHaveBeenCalledOnce();
    press("cancel");
  }
  // Over both rounds, each callback has run exactly once, with the `device` from the data and not
  // with the whole object.
  expect(accept.mock.calls).toEqual([["siren"]]);
  expect(cancel.mock.calls).toEqual([["siren"]]);
});

test("a toast that replaces another is shown for its full time, and a hub switch closes it", () => {
  vi.useFakeTimers();
  const toast = document.querySelector(".general-toast-element") as HTMLElement;
  expect(toast.parentElement?.getAttribute("role")).toBe("status");
  PubSubService.publish("openToast", "First");
  vi.advanceTimersByTime(4500);
  // After 4.5 seconds the first toast is already on its way out, the worst moment for another one
  // to arrive.
  expect(toast.className).toContain("is-leaving");
  PubSubService.publish("openToast", "<b>Second</b>");
  vi.advanceTimersByTime(3999);
  // The tags show up as text, so a toast's message isn't read as HTML. 3999 milliseconds after the
  // second toast opened, timers left from the first would have hidden it long ago.
  expect(toast.textContent).toBe("<b>Second</b>");
  expect(toast.className).not.toMatch(/is-(leaving|hidden)/);
  vi.advanceTimersByTime(1001);
  expect(toast.classList).toContain("is-hidden");

  PubSubService.publish("openToast", "Front door locked");
  endHub();
  expect(toast.classList).toContain("is-hidden");
  // Fake timers left on would keep `settle` from ever resolving in a later test.
  vi.useRealTimers();
});

test("a toast moves up when it would cover a button, even one that appears later", () => {
  vi.useFakeTimers();
  const toast = document.querySelector(".general-toast-element") as HTMLElement;
  // Fixed numbers instead of a real layout: the toast reaches from 700 to 740 down the page and
  // from 40 to 340 across.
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
  // Starts at 780, below the toast's lower edge at 740, so the toast stays where it is.
  addButton(20, 780, 300, 50);
  PubSubService.publish("openToast", "Saved");
  expect(lift()).toBe("0px");
  // Covers 710 to 760 and so overlaps the toast. Moving above it would put the toast at 710 - 12 -
  // 40 = 658, right onto the next button, which covers 640 to 690.
  addButton(20, 710, 150, 50);
  addButton(180, 640, 150, 50);
  // Begins at 360, right of the toast's edge at 340, so it doesn't push the toast any higher.
  addButton(360, 560, 20, 50);
  vi.advanceTimersByTime(200);
  // The toast ends up 12 pixels above the button at 640: its top is at 588, which is 112 less than
  // 700, so the lift is -112px.
  expect(lift()).toBe(`${640 - 12 - 40 - 700}px`);
  screen.remove();
  vi.useRealTimers();
});
