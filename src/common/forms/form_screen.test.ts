/*
 * Tests a form through the DOM events it listens to. A small form class stands in for a real
 * screen: its value, the outcome of a save and the moment the save ends are set from outside, by a
 * field and two variables that the first two tests share. The tests then read the leave guard, the
 * calls of `save` and the input itself. Each test removes its form at the end.
 */
import { expect, test, vi } from "vitest";
import { navigationState } from "@/services/navigation/navigation_state";
import { type FormField, FormScreen } from "./form_screen";

let isRefused = true;
/**
 * Ends the pending save. Each `save` puts its own `resolve` here.
 */
let answer = () => {};

class CodeForm extends FormScreen<"code"> {
  /** The value that polls return. */
  reported = "1";
  /**
   * Separate from the `#typed` of `FormScreen`, since private names belong to the class that
   * declares them.
   */
  #typed: string | undefined;

  override fields(): FormField<"code">[] {
    const onInput = (text: string) => {
      this.#typed = text;
      this.render();
    };
    // Since `onInput` is given, every render applies `value`, so a new `reported` reaches the
    // field until something is typed.
    return [{ name: "code", label: "Code", value: this.#typed ?? this.reported, onInput }];
  }

  override check = () => [];

  override async save(): Promise<undefined> {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    if (!isRefused) this.keepEntries();
  }
}

test("a form asks before unsaved entries are lost, but not while they are being saved or afterwards", async () => {
  const form = new CodeForm().render();
  const asks = () => navigationState.guard?.hasOwnEdits?.();
  const type = (text: string) => {
    const input = form.find<HTMLInputElement>("input");
    if (input) input.value = text;
    input?.dispatchEvent(new InputEvent("input", { bubbles: true }));
    return asks();
  };
  const submit = async () => {
    form.find("form")?.dispatchEvent(new SubmitEvent("submit"));
    // The handler runs up to the wait in `save` before `dispatchEvent` returns, so the form is
    // already busy and `answer` is set.
    const whileSaving = asks();
    answer();
    // A timer fires after all pending promise steps, so `isBusy` is false again by then.
    await new Promise((resolve) => setTimeout(resolve));
    return { whileSaving, afterwards: asks() };
  };
  form.reported = "2";
  form.render();
  expect(asks()).toBe(false);
  expect(type("7")).toBe(true);
  expect(type("2")).toBe(false);
  expect(type("7")).toBe(true);
  expect(await submit()).toEqual({ whileSaving: false, afterwards: true });
  isRefused = false;
  expect(await submit()).toEqual({ whileSaving: false, afterwards: false });
  // "2" was the kept value before, but the save replaced it with "7".
  expect(type("2")).toBe(true);
  form.remove();
  expect(asks()).toBeUndefined();
});

test("a busy form isn't saved twice, although its button stays enabled and so keeps the focus", () => {
  const form = new CodeForm().render();
  const save = vi.spyOn(form, "save");
  // `answer` isn't called here, so the first save is still pending at the second submit.
  for (const _ of [1, 2]) {
    form.find("form")?.dispatchEvent(new SubmitEvent("submit"));
    form.render();
    expect(form.find<HTMLButtonElement>("[type=submit][aria-busy]")?.disabled).toBe(false);
  }
  expect(save).toHaveBeenCalledOnce();
  form.remove();
});

const paste = "insertFromPaste";

// Columns: name, text, expected result (`undefined` if unchanged) and `inputType`. Two texts have
// exactly 20 characters, the field's `maxLength`; only the one that ends with U+202C is cleaned.
// "43 660" has 6 characters, the most that still count as typed.
test.each([
  ["pasted from an address book", "\u202a(555)\u00a0123\u20114567\u202c", "(555)123-4567", paste],
  ["pasted with a 0 that isn't dialled from abroad", "+49 (0) 30 555018", "+4930555018", paste],
  ["pasted with a 0 that is dialled from abroad, too", "+39 (0)6 555018", "+39(0)6555018", paste],
  ["pasted with the 0 of a switchboard", "030 5550-(0)", "0305550-(0)", paste],
  [
    "whole, though as long as the field",
    "\u202d+7 (912) 345-67-89\u202c",
    "+7(912)345-67-89",
    paste,
  ],
  ["as long as the field, which may have cut it,", "0049 (0) 30 555 0182", undefined, paste],
  ["filled in by the browser", "030 555018", "030555018", ""],
  ["inserted as a whole by the keyboard", "030 555018", "030555018", "insertText"],
  ["typed with a blank", "43 660", undefined, "insertText"],
  ["from which something was deleted", "030 555", undefined, "deleteContentBackward"],
])(
  "a phone number %s loses only what nobody could see or dial",
  (_what, text, cleaned, inputType) => {
    const onInput = vi.fn();
    const form = new CodeForm();
    form.fields = () => [{ name: "code", label: "Phone", type: "tel", maxLength: 20, onInput }];
    const input = form.render().find<HTMLInputElement>("input") as HTMLInputElement;
    input.value = text;
    // The event doesn't bubble, but the form listens in the capture phase and so cleans the value
    // before `onInput` gets it.
    input.dispatchEvent(new InputEvent("input", { inputType, data: text }));
    expect(onInput).toHaveBeenCalledWith(cleaned ?? text);
    expect(input.value).toBe(cleaned ?? text);
    form.remove();
  },
);
