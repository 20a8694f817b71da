/*
 * Checks how a view with date and time inputs behaves in a browser and on a phone, where a field
 * before each input shows the formatted value and opens the native picker. A small schedule view
 * supplies the inputs, and a pretend phone supplies the picker's answers. The last tests cover the
 * limit on years and the text for weekdays.
 */
import { html } from "lit-html";
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { type PretendPhone, pretendPhone } from "@/testing/pretend_phone";
import { DatetimeView, weekdaysText } from "./datetime_view";

class ScheduleView extends DatetimeView {
  override emptyDateIds() {
    return ["until"];
  }
  override template() {
    return html`<label for="from"> Start </label><input type="date" id="from" class="wide js-from" value="2026-03-09" />
      <input type="date" id="until" />
      <input type="time" id="at" value="07:05" />`;
  }
}

let phone: PretendPhone | undefined;
// Takes the phone away even after a failed test, so that the next one starts in a browser.
afterEach(() => phone?.remove());

const input = (view: ScheduleView, id: string) => view.find<HTMLInputElement>(`#${id}`);
/**
 * On a phone, the visible field stands directly before its input.
 */
const field = (view: ScheduleView, id: string) =>
  input(view, id)?.previousElementSibling as HTMLInputElement | null;

test("in a browser, a screen keeps the browser's own date and time inputs", () => {
  const view = new ScheduleView().render();
  expect(view.el.querySelectorAll("input")).toHaveLength(3);
});

test("on a phone, a date is shown in the user's format, but the input's value stays in the form yyyy-mm-dd", async () => {
  phone = pretendPhone({
    answers: { "DatePicker.present": { value: "2027-11-30T18:40:00" } },
  });
  // Drawn twice on purpose: the count of six below, three inputs and three fields, shows that a
  // second drawing adds no further fields.
  const view = new ScheduleView().render().render();
  const heard: string[] = [];
  view.el.addEventListener("change", ({ target }) => {
    const { id, value } = target as HTMLInputElement;
    heard.push(`${id} ${value}`);
  });
  expect(view.el.querySelectorAll("input")).toHaveLength(6);
  expect(field(view, "from")?.className).toBe("wide type-date");
  expect(field(view, "from")?.getAttribute("aria-label")).toBe("Start");
  expect(field(view, "from")?.value).toBe("03/09/2026");
  expect(field(view, "until")?.value).toBe("");

  const press = (id: string, key: string) =>
    field(view, id)?.dispatchEvent(
      new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }),
    );
  // `dispatchEvent` returns false if a handler prevented the default. So Tab still moves on, while
  // Enter and the space bar are taken to open the picker.
  expect(press("until", "Tab")).toBe(true);
  expect(press("from", "Enter")).toBe(false);
  expect(press("at", " ")).toBe(false);
  // Both pickers get the same answer, from which the time input keeps 18:40 and the date input
  // 2027-11-30.
  await vi.waitFor(() => expect(input(view, "at")?.value).toBe("18:40"));
  expect(input(view, "from")?.value).toBe("2027-11-30");
  expect(field(view, "from")?.value).toBe("11/30/2027");
  expect(heard).toEqual(["from 2027-11-30", "at 18:40"]);

  const from = input(view, "from");
  // Setting a value in code fires no event, so the field can follow only at the next drawing.
  if (from) from.value = "2028-01-02";
  view.render();
  expect(field(view, "from")?.value).toBe("01/02/2028");
  expect(field(view, "until")?.value).toBe("");
});

test("the time 2:30 can be picked even on the day when the clocks jump from 2:00 to 3:00", async () => {
  vi.stubEnv("TZ", "Europe/Copenhagen");
  // Months count from 0, so this is 29 March. Only `Date` is faked, so real timers go on running.
  vi.useFakeTimers({ now: new Date(2026, 2, 29, 12), toFake: ["Date"] });
  phone = pretendPhone({
    answers: { "DatePicker.present": ({ date }: Record<string, unknown>) => ({ value: date }) },
  });
  const view = new ScheduleView().render();
  const at = input(view, "at");
  if (at) at.value = "02:30";
  const heard = new Promise((resolve) => at?.addEventListener("change", resolve));
  field(view, "at")?.click();
  await heard;
  expect([at?.value, field(view, "at")?.value]).toEqual(["02:30", "2:30 AM"]);
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test("a screen's own handler gets the picked date, and isn't called if the user cancels the date picker", async () => {
  // An answer without a value means that the user cancelled.
  phone = pretendPhone({ answers: { "DatePicker.present": {} } });
  const view = new ScheduleView().render();
  const picked = vi.fn();
  const tap = { target: field(view, "from"), preventDefault() {} } as unknown as Event;
  await view.showDatepicker(tap, picked);
  expect(picked).not.toHaveBeenCalled();
  phone.answer("DatePicker.present", { value: "2027-11-30T00:00:00" });
  await view.showDatepicker(tap, picked);
  expect(picked).toHaveBeenCalledExactlyOnceWith(tap, new Date(2027, 10, 30));
  // With a handler of its own, the screen decides what to do with the date, and the input keeps
  // its old value.
  expect(input(view, "from")?.value).toBe("2026-03-09");
});

test("a disabled date field opens no picker", () => {
  phone = pretendPhone();
  const view = new ScheduleView().render();
  const from = input(view, "from");
  if (from) from.disabled = true;
  // The field takes over the input's disabled state when the view is drawn again.
  view.render();
  expect(field(view, "from")?.disabled).toBe(true);
  field(view, "from")?.click();
  expect(phone.calls.filter(({ call }) => call.startsWith("DatePicker"))).toEqual([]);
});

test("a schedule can't begin or end more than ten years ahead", () => {
  const messages: string[] = [];
  PubSubService.subscribe("openPopup", ({ options }) => {
    messages.push(options?.modelParams.message);
  });
  const view = new ScheduleView();
  const year = new Date().getFullYear();
  const inYear = (ahead: number) => new Date(year + ahead, 5, 1);
  // Ten years ahead is the last year allowed, and eleven is refused, for the end as well as the
  // beginning. True means refused.
  expect(view.notValidYear({ date: inYear(10) })).toBe(false);
  expect(view.notValidYear({ date: inYear(0), endDate: inYear(11) })).toBe(true);
  expect(view.notValidYear({ date: "no date" })).toBe(true);
  expect(view.notValidYear({})).toBe(true);
  // Three messages for four calls, since the valid date opens no popup.
  expect(messages).toEqual([
    `Date exceeds year ${year + 10}. Select another date`,
    "Select a valid, future date and time.",
    "Select a valid, future date and time.",
  ]);
});

test("the chosen weekdays are listed by their first three letters", () => {
  // The flags may be texts or numbers: "1" and 1 both count as chosen, "0" doesn't.
  expect(weekdaysText({ IsCyclic: "1", Monday: "1", Tuesday: "0", Sunday: 1 })).toBe("Mon, Sun");
  expect(weekdaysText()).toBe("Tap to select");
});
