import { html, render, type TemplateResult } from "lit-html";
import { expect, test, vi } from "vitest";
import { controlRow, dialog, field, listRow, parted, passwordField } from ".";

function draw(
  template: TemplateResult,
  place: HTMLElement = document.body.appendChild(document.createElement("div")),
): HTMLElement {
  render(template, place);
  return place;
}

test("a switch goes back to its reported state when a wish was refused", () => {
  const onChange = vi.fn();
  const row = () => controlRow({ control: "switch", title: "Siren", checked: false, onChange });
  const place = draw(row());
  const input = place.querySelector("input") as HTMLInputElement;
  input.click();
  expect(onChange).toHaveBeenCalledWith(true);
  draw(row(), place);
  expect(input.checked).toBe(false);
});

test("a row that only shows something takes no tap but for the button beside it", () => {
  const [onTap, buttonTap] = [vi.fn(), vi.fn()];
  const tap = (options: object) =>
    draw(listRow({ title: "Cottage", onTap, ...options }))
      .querySelector<HTMLElement>(".row")
      ?.click();
  tap({ still: true });
  expect(onTap).not.toHaveBeenCalled();
  tap({ still: true, buttonTap });
  tap({ still: false });
  expect([onTap.mock.calls.length, buttonTap.mock.calls.length]).toEqual([1, 1]);
});

test("a link that leads nowhere for a while stays the same element", () => {
  const row = (still: boolean) => listRow({ title: "Siren", href: "#controls/device/1", still });
  const place = draw(row(false));
  const link = place.querySelector("a");
  draw(row(true), place);
  expect([place.querySelector(".row"), place.querySelector("[href]")]).toEqual([link, null]);
  draw(row(false), place);
  expect(place.querySelector("[href]")).toBe(link);
});

test("names from outside stay text", () => {
  const name = "<img src=x onerror=alert(1)>";
  const place = draw(listRow({ title: name, subtitle: name, value: name }));
  draw(dialog({ title: name, message: name }), place.appendChild(document.createElement("div")));
  expect(place.querySelector("img")).toBeNull();
  expect(place.querySelector(".row-title")?.textContent).toBe(name);
});

test("a field without a given value keeps what was typed when its error is drawn", () => {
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

test.each([{ inputMode: "numeric" }, { isProposal: true }] as const)(
  "what a field with %j comes with is replaced, until a second tap",
  (options) => {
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
    tap();
    expect(selected()).toEqual([0, 4]);
    tap();
    expect(selected()).toEqual([2, 2]);
  },
);

test("a serial number is typed in capitals, and no dictionary mends it", () => {
  const input = draw(field({ name: "serial", label: "Serial", isSerial: true })).querySelector(
    "input",
  );
  const names = ["autocapitalize", "autocorrect", "spellcheck"];
  expect(names.map((name) => input?.getAttribute(name))).toEqual(["characters", "off", "false"]);
});

test("a fixed field without a value says so, and one to be filled stays empty", () => {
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
  eye.click();
  expect([input.type, eye.getAttribute("aria-pressed")]).toEqual(["text", "true"]);
  eye.click();
  expect([input.type, eye.getAttribute("aria-pressed")]).toEqual(["password", "false"]);
});

test.each([
  ["Door/Window Sensor", "Door/|Window Sensor"],
  ["demo@example.com", "demo|@example.com"],
  ["12/25/2026", "12/25/2026"],
])("a line with %s may end at %s", (text, parts) => {
  const place = draw(html`${parted(text)}`);
  expect(place.textContent).toBe(text);
  for (const end of place.querySelectorAll("wbr")) end.replaceWith("|");
  expect(place.textContent).toBe(parts);
});
