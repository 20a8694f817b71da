/*
 * Checks which taps and key presses `guardTaps` lets through when the controls change between
 * them. A test draws controls with `show`, sends events with `tap` or `press`, draws something
 * else and compares the labels collected in `done`. Time is faked and moves on when a test or
 * `tap` advances it, so the limits of 500 and 1000 milliseconds can be met exactly. The guard is
 * installed once and keeps its state from test to test, which is why the setup lets its old taps
 * expire.
 */
import { html, render, type TemplateResult } from "lit-html";
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import {
  button,
  controlRow,
  dialog,
  field,
  listRow,
  type PinPadOptions,
  pinPad,
  slider,
} from "@/common/templates";
import { guardTaps } from "./tap_guard";

let done: string[] = [];
const does = (what: string) => () => void done.push(what);
const plain = (label: string) => button(label, { onTap: does(label) });
const row = (title: string, more = {}) => listRow({ title, onTap: does(title), ...more });
const link = (label: string) => html`<a href="#rules" @click=${does("rules")}>${label}</a>`;
const lamp = (checked: boolean) =>
  controlRow({ control: "switch", title: "Lamp", checked, onChange: does("switched") });
const question = (message: string) =>
  dialog({ id: "ask", title: "Attention", message, buttons: [plain("OK")] });

/**
 * An input inside a label isn't counted, so a switch and its label take up one place.
 */
const controls = "label, a, button, input:not(label input)";
const find = (place: number) => document.querySelectorAll<HTMLElement>(controls)[place];

/** Draws the content, with its controls below each other, each 50 pixels high. */
function show(...content: TemplateResult[]): void {
  render(html`${content}`, document.body);
  document.querySelectorAll(controls).forEach((el, index) => {
    // Gives the guard known places to compare: the control at place 2 covers 100 to 150, and
    // `tap(2)` touches it at 120.
    el.getBoundingClientRect = () => new DOMRect(0, index * 50, 390, 50);
  });
}

/** Taps the control at a place, counted from above. */
function tap(place = 0, wait = 150): void {
  const finger = { clientX: 99, clientY: place * 50 + 20, bubbles: true, cancelable: true };
  // The control is looked up anew for each event, so a redraw during `pointerup` sends the click
  // to whatever is there by then.
  find(place)?.dispatchEvent(new PointerEvent("pointerdown", finger));
  find(place)?.dispatchEvent(new PointerEvent("pointerup", finger));
  // A `detail` of 1 marks a click by finger. The guard lets clicks with 0 pass as coming from
  // keys.
  find(place)?.dispatchEvent(new MouseEvent("click", { ...finger, detail: 1 }));
  vi.advanceTimersByTime(wait);
}

vi.useFakeTimers({ toFake: ["performance"] });
// Events get the fake time, too.
for (const name of ["pointerdown", "keydown"]) {
  const stamp = (event: Event) =>
    Object.defineProperty(event, "timeStamp", { value: performance.now() });
  // Has to be registered before `guardTaps` runs: listeners on the window are called in the order
  // they were added, and the guard must read the fake time.
  window.addEventListener(name, stamp, true);
}
guardTaps();

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  // Longer than the guard's longest refusal of one second, so taps of the previous test no longer
  // count.
  vi.advanceTimersByTime(2000);
  // The address is part of a button's meaning, and some cases change it.
  location.hash = "#zwaves";
  done = [];
});

// The optional last value is the address that the page changes to between the two taps.
test.each<[string, TemplateResult, TemplateResult, string?]>([
  ["another button", row("Front door"), plain("Unlock")],
  ["the same button with another label", plain("Lock"), plain("Unlock")],
  ["another row", row("Desk", { key: 1 }), row("Desk", { key: 2 })],
  ['the "OK" of the next question', question("Delete the rule?"), question("Forget the device?")],
  ["the same button on another page", plain("Next"), plain("Next"), "#rules"],
  ["a link that has replaced a row", row("Rules"), link("Rules")],
  ["a switch that has replaced a row", row("Lamp"), lamp(false)],
  ["the switch that the first tap has turned on", lamp(false), lamp(true)],
])("the second tap of a double tap does nothing if it hits %s", (_what, before, after, address) => {
  show(before);
  tap();
  if (address) location.hash = address;
  show(after);
  tap();
  expect(done).toHaveLength(1);
  // The refused tap at 150 ms prolonged the wait to 650. The next one comes at 800 and counts.
  vi.advanceTimersByTime(500);
  tap();
  expect(done).toHaveLength(2);
});

// These targets keep their meaning: a row is known by its title, a link by its address alone.
// Digits of the PIN pad are exempt from the check.
test.each<[string, TemplateResult, TemplateResult, string?]>([
  ["the same button after it was redrawn", plain("Disarm"), html`<div>${plain("Disarm")}</div>`],
  [
    "a row whose value the first tap has changed",
    row("Fan", { value: 1 }),
    row("Fan", { value: 2 }),
  ],
  [
    "the same link after the first tap has opened its page",
    link("Home, armed"),
    link("Home, disarmed"),
    "#rules",
  ],
  [
    "a digit of the PIN prompt that the first tap has opened",
    plain("Disarm"),
    pinPad({ title: "PIN", count: 0, onDigit: does("1") }),
  ],
])("the second tap of a double tap works if it hits %s", (_what, before, after, address) => {
  show(before);
  tap();
  if (address) location.hash = address;
  show(after);
  tap();
  expect(done).toHaveLength(2);
});

test("several buttons can be tapped quickly, but not a button that has just moved under the finger", () => {
  const rows = ["Hall", "Desk", "Attic"].map((title, key) => row(title, { key }));
  show(...rows);
  for (const place of [0, 1, 2]) tap(place);
  expect(done).toEqual(["Hall", "Desk", "Attic"]);
  // "Desk" moves up to place 0. It was there before, but not under the finger, so its known
  // meaning isn't enough.
  show(...rows.slice(1));
  tap(0);
  expect(done).toHaveLength(3);
});

test("if the user goes on tapping quickly, a new button under the finger reacts only after a second", () => {
  show(plain("Disarm"));
  tap();
  show(plain("Arm"));
  // These taps come at 150 to 750 ms. Each prolongs the wait, but not beyond 1000 ms after the
  // first tap ended, so the tap at 900 is refused and the one at 1050 works.
  for (let taps = 0; taps < 5; taps += 1) tap();
  expect(done).toEqual(["Disarm"]);
  tap();
  tap();
  expect(done).toContain("Arm");
});

test('one quick tap too many on "Delete" in the PIN prompt doesn\'t press the "Cancel" that replaces it', () => {
  const pad = (start: PinPadOptions["start"]) => pinPad({ title: "PIN", count: 1, start });
  show(pad({ label: "Delete", onTap: does("deleted") }));
  tap(9);
  tap(9);
  // The class `js-cancel` takes this button out of the pad's exemption.
  show(pad({ label: "Cancel", class: "js-cancel", onTap: does("left") }));
  tap(9);
  expect(done).toEqual(["deleted", "deleted"]);
});

test("lifting the finger doesn't press a button of a popup that opened while the finger was down", () => {
  show(row("Desk"));
  // The guard listens on the window in the capture phase, so it has handled `pointerup` before the
  // question is drawn. The click must then be checked again.
  find(0)?.addEventListener("pointerup", () => show(question("Delete the rule?")), { once: true });
  tap();
  expect(done).toEqual([]);
});

test("browser extensions that click at no place can press every button", () => {
  const click = () => {
    // Without coordinates the events are at 0, 0, and scripted events are untrusted. The guard
    // takes both together as a click without a finger.
    const nowhere = { bubbles: true, cancelable: true, detail: 1 };
    for (const name of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"]) {
      find(0)?.dispatchEvent(new MouseEvent(name, nowhere));
    }
  };
  show(row("Front door"));
  click();
  show(plain("Unlock"));
  click();
  expect(done).toEqual(["Front door", "Unlock"]);
});

test("a tap or a key meant for a message that has just closed by itself doesn't press the button below it", () => {
  show(question("Force Arm?"));
  // Must come before the redraw, since the guard notes the buttons present at this moment.
  // "Disarm" would otherwise count as known.
  PubSubService.publish("popupWithdrawn");
  show(plain("Disarm"));
  tap();
  expect([done, press("Enter")]).toEqual([[], false]);
  // The refused tap hasn't prolonged the wait, which ends 500 ms after the message closed.
  vi.advanceTimersByTime(500);
  expect(press("Enter")).toBe(true);
  tap();
  expect(done).toEqual(["Disarm"]);
});

test("a quick tap doesn't move a slider that has just appeared, but puts the cursor into a new field", () => {
  show(row("Dimmer"));
  tap();
  const onSlide = does("slid");
  show(
    slider({ label: "Brightness", value: 40, onSlide, onChange: onSlide }),
    html`<div>${field({ name: "name", label: "Name" })}</div>`,
  );
  // Returns what `mousedown` reports: false if its default was prevented, so that no cursor would
  // be placed. No time passes here, so the first tap still holds.
  const isTaken = (place: number) => {
    const options = { clientX: 99, clientY: place * 50 + 20, bubbles: true, cancelable: true };
    find(place)?.dispatchEvent(new PointerEvent("pointerdown", options));
    return find(place)?.dispatchEvent(new MouseEvent("mousedown", options));
  };
  expect(isTaken(0)).toBe(false);
  const input = find(0) as HTMLInputElement;
  // The guard restores 40 after each event, so the new value is set again for the next one.
  for (const event of ["input", "change"]) {
    input.value = "80";
    input.dispatchEvent(new Event(event, { bubbles: true }));
  }
  expect(input.value).toBe("40");
  expect(done).toEqual(["Dimmer"]);
  // The finger has scrolled the page instead, and a key moves the slider.
  input.dispatchEvent(new PointerEvent("pointercancel", { bubbles: true }));
  input.value = "50";
  input.dispatchEvent(new Event("change", { bubbles: true }));
  expect(input.value).toBe("50");
  expect(done).toEqual(["Dimmer", "slid"]);
  expect(isTaken(2)).toBe(true);
});

const held = true;

/** Presses a key. Returns whether the focused button receives it. */
function press(key: string, repeat = false): boolean {
  // The guard looks at the focused element, not at the event's target.
  find(0)?.focus();
  const event = new KeyboardEvent("keydown", { key, repeat, bubbles: true, cancelable: true });
  return find(0)?.dispatchEvent(event) ?? false;
}

test("a key that is held or pressed twice doesn't press a button that has just appeared", () => {
  show(row("Front door"));
  tap();
  show(plain("Lock"));
  expect(press("Enter")).toBe(true);
  // Pressing again is fine, as "Lock" was already there at the first press.
  expect(press("Enter")).toBe(true);
  expect(press("Enter", held)).toBe(true);
  // Stands in for the click that a browser makes from a key press. A scripted `keydown` makes
  // none.
  find(0)?.click();
  expect(done).toEqual(["Front door", "Lock"]);
  show(plain("Unlock"));
  expect(press("Enter")).toBe(false);
  vi.advanceTimersByTime(600);
  // The 500 ms are over, so this is refused purely because the key is still held.
  expect(press("Enter", held)).toBe(false);
  // Another key makes the guard forget the last press.
  press("Tab");
  expect(press("Enter")).toBe(true);
});
