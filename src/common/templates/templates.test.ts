/*
 * Draws the shared templates into the test document with lit-html and checks what users, browsers
 * and screen readers find there. Tests about changes draw twice into the same place: lit-html then
 * updates the elements it made before, and the test compares the old nodes with the new state.
 * Nothing takes a place out of the document afterwards, so each test searches only inside its own
 * place.
 */
import { html, render, type TemplateResult } from "lit-html";
import { expect, test, vi } from "vitest";
import {
  badge,
  button,
  controlRow,
  dialog,
  field,
  headerBar,
  listRow,
  parted,
  passwordField,
  progressBar,
  sectionHeader,
} from ".";
import { armControls, armState } from "./arm_state";

/**
 * Without a place, each call adds a new div to the body, since a default value is computed per
 * call. It has to be in the document, or fields couldn't take the focus and `isConnected` would be
 * false. Pass the returned place again to update a drawing.
 */
function draw(
  template: TemplateResult,
  place: HTMLElement = document.body.appendChild(document.createElement("div")),
): HTMLElement {
  render(template, place);
  return place;
}

test("a switch goes back to its reported state when the request to change it was refused", () => {
  const onChange = vi.fn();
  const row = () => controlRow({ control: "switch", title: "Siren", checked: false, onChange });
  const place = draw(row());
  const input = place.querySelector("input") as HTMLInputElement;
  input.click();
  expect(onChange).toHaveBeenCalledWith(true);
  // The row says `checked: false` as in the first draw, but the click has turned the input on. The
  // input has to be set although the bound value is the same: false, then true by the click, then
  // false again.
  draw(row(), place);
  expect(input.checked).toBe(false);
});

test("a tap on a row that leads nowhere presses the button beside the row, or does nothing if there is none", () => {
  const [onTap, buttonTap] = [vi.fn(), vi.fn()];
  // `onTap` is passed in every case, so the first tap shows that a still row ignores it. The
  // totals at the end then belong to one tap each: `buttonTap` to the second, `onTap` to the
  // third.
  const tap = (options: object) =>
    draw(listRow({ title: "Cottage", onTap, ...options }))
      .querySelector<HTMLElement>(".row")
      ?.click();
  tap({ still: true });
  expect(onTap).not.toHaveBeenCalled();
  tap({ still: true, buttonTap });
  tap({ still: false });
  expect(onTap).toHaveBeenCalledOnce();
  expect(buttonTap).toHaveBeenCalledOnce();
});

test("a row isn't drawn anew when its link is switched off and on again", () => {
  const row = (still: boolean) => listRow({ title: "Siren", href: "#controls/device/1", still });
  const place = draw(row(false));
  const link = place.querySelector("a");
  draw(row(true), place);
  // `toBe` asks for the same element, not an equal one: a row with an `href` stays a link while it
  // is still and only loses the attribute.
  expect(place.querySelector(".row")).toBe(link);
  expect(place.querySelector("[href]")).toBeNull();
  draw(row(false), place);
  expect(place.querySelector("[href]")).toBe(link);
});

test("markup in a name is shown as plain text", () => {
  const name = "<img src=x onerror=alert(1)>";
  const place = draw(listRow({ title: name, subtitle: name, value: name }));
  // The dialog goes into a div inside the first place, so that the one search for an image covers
  // both drawings.
  draw(dialog({ title: name, message: name }), place.appendChild(document.createElement("div")));
  expect(place.querySelector("img")).toBeNull();
  expect(place.querySelector(".row-title")?.textContent).toBe(name);
});

test("a field keeps what was typed when an error appears below it", () => {
  const place = draw(field({ name: "email", label: "Email", hint: "As in your login" }));
  const hint = place.querySelector(".field-note");
  const input = place.querySelector("input") as HTMLInputElement;
  expect(input.value).toBe("");
  input.value = "anna@";
  draw(field({ name: "email", label: "Email", error: "Email format is invalid" }), place);
  expect(input.value).toBe("anna@");
  const note = place.querySelector("[role=alert]");
  expect(input.getAttribute("aria-describedby")).toBe(note?.id);
  // Screen readers read out an alert only if its element is new.
  expect([note?.textContent, hint?.isConnected]).toEqual(["Email format is invalid", false]);
});

test.each([
  ["a number field", { inputMode: "numeric" }],
  ["a field with a proposed value", { isProposal: true }],
] as const)(
  "the first tap on %s selects its value, the second one places the cursor",
  (_kind, options) => {
    // Four characters make the outcomes easy to tell apart: [0, 4] is the whole value and [2, 2] a
    // cursor in its middle.
    const place = draw(field({ name: "code", label: "Code", value: "0000", ...options }));
    const input = place.querySelector("input") as HTMLInputElement;
    const selected = () => [input.selectionStart, input.selectionEnd];
    const tap = () => {
      // Browsers put the cursor where the user taps.
      input.setSelectionRange(2, 2);
      input.click();
    };
    input.focus();
    expect(selected()).toEqual([0, 4]);
    // The tap puts the cursor at 2, and the field has to select everything again in answer to the
    // click. The next tap must leave the cursor there.
    tap();
    expect(selected()).toEqual([0, 4]);
    tap();
    expect(selected()).toEqual([2, 2]);
  },
);

test("a serial number is typed in capitals, and the phone corrects neither it nor a technical name or a password that is shown", () => {
  const helpFor = (template: TemplateResult) => {
    const input = draw(template).querySelector("input");
    const names = ["autocapitalize", "autocorrect", "spellcheck"];
    return names.map((name) => input?.getAttribute(name));
  };
  const serial = field({ name: "serial", label: "Serial", isSerial: true });
  expect(helpFor(serial)).toEqual(["characters", "off", "false"]);
  const accessPoint = field({ name: "apnName", label: "APN Name", isExact: true });
  expect(helpFor(accessPoint)).toEqual(["none", "off", "false"]);
  const password = passwordField({ name: "password", label: "Password" });
  expect(helpFor(password)).toEqual(["none", "off", "false"]);
});

test("browsers keep the user's own login out of a password field that doesn't ask for it", () => {
  const hintOf = (autocomplete?: "current-password") =>
    draw(passwordField({ name: "password", label: "Password", autocomplete }))
      .querySelector("input")
      ?.getAttribute("autocomplete");
  expect([hintOf(), hintOf("current-password")]).toEqual(["one-time-code", "current-password"]);
});

test('an empty field shows "–" if it can\'t be edited, and nothing if it can', () => {
  const placeholder = (fixed: boolean) =>
    draw(field({ name: "phone", label: "Phone", value: "", fixed })).querySelector("input")
      ?.placeholder;
  expect([placeholder(true), placeholder(false)]).toEqual(["–", ""]);
});

test("the eye shows the password and hides it again", () => {
  const place = draw(
    passwordField({ name: "password", label: "Password", showLabel: "Show password" }),
  );
  const input = place.querySelector("input") as HTMLInputElement;
  const eye = place.querySelector("button") as HTMLButtonElement;
  // There is no second draw: the click alone has to change the input's type and the state of the
  // eye together.
  eye.click();
  expect([input.type, eye.getAttribute("aria-pressed")]).toEqual(["text", "true"]);
  eye.click();
  expect([input.type, eye.getAttribute("aria-pressed")]).toEqual(["password", "false"]);
});

test.each([
  ["a line can break after a slash between words", "Door/Window Sensor", "Door/|Window Sensor"],
  ["a line can break before the @ of an email address", "demo@example.com", "demo|@example.com"],
  ["a date isn't broken across two lines", "12/25/2026", "12/25/2026"],
])("%s", (_title, text, parts) => {
  const place = draw(html`${parted(text)}`);
  expect(place.textContent).toBe(text);
  // A break has no text of its own, so `textContent` can't show where it is until a bar takes its
  // place. The list found is fixed, so replacing its elements skips none.
  for (const end of place.querySelectorAll("wbr")) end.replaceWith("|");
  expect(place.textContent).toBe(parts);
});

/** Does what translators and reading aids do to a page. */
function replaceTexts(place: HTMLElement): void {
  // All texts are collected first, since replacing the walker's current node would take it out of
  // the tree and end the walk there.
  const walker = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts.filter(({ data }) => data.trim())) {
    const replacement = document.createElement("font");
    replacement.textContent = text.data;
    text.replaceWith(replacement);
  }
}

test.each<[string, (text: string) => TemplateResult]>([
  ["the state of the house", (word) => armState({ state: "away", word, detail: word })],
  ["a button of the home screen", (label) => armControls([{ label, icon: "icon-ic_disarm" }])],
  ["a button", (label) => button(label)],
  ["a screen's title", (title) => headerBar({ title })],
  ["a section's title", (title) => sectionHeader(title)],
  ["a progress bar", (label) => progressBar(label)],
  ["a field's message", (error) => field({ name: "code", label: "Code", error })],
  ["a row", (text) => listRow({ title: text, subtitle: text, value: text, signs: badge(text) })],
])("%s changes even if a reading aid has put elements in the place of its texts", (_what, make) => {
  // The second pair has slashes, where `parted` puts breaks, so that a text in several pieces is
  // replaced too.
  for (const [before, after] of [
    ["Armed Away", "Disarmed"],
    ["Door/Window", "Motion/Light"],
  ] as const) {
    const place = draw(make(before));
    replaceTexts(place);
    expect(place.textContent).toContain(before);
    draw(make(after), place);
    // Compared with a fresh drawing, a leftover of the old text would show: "Armed Away" must be
    // gone and not just followed by "Disarmed".
    expect(place.textContent).toBe(draw(make(after)).textContent);
  }
});

test("a text that changes while the mouse button is down on it doesn't take the click with it", () => {
  const place = draw(button("Lock"));
  // Browsers send no click if the element under the mouse has been removed meanwhile.
  const pressed = place.querySelector(".fitted");
  draw(button("Unlock"), place);
  expect(pressed?.isConnected).toBe(true);
});
