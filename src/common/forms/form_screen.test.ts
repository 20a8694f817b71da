import { expect, test, vi } from "vitest";
import { navigationState } from "@/services/navigation/navigation_state";
import { type FormField, FormScreen } from "./form_screen";

let isRefused = true;
let answer = () => {};

class CodeForm extends FormScreen<"code"> {
  /** The value that polls return. */
  reported = "1";
  #typed: string | undefined;

  override fields(): FormField<"code">[] {
    const onInput = (text: string) => {
      this.#typed = text;
      this.render();
    };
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
    const whileSaving = asks();
    answer();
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
  expect(type("2")).toBe(true);
  form.remove();
  expect(asks()).toBeUndefined();
});

test("a busy form isn't saved twice, although its button stays enabled and so keeps the focus", () => {
  const form = new CodeForm().render();
  const save = vi.spyOn(form, "save");
  for (const _ of [1, 2]) {
    form.find("form")?.dispatchEvent(new SubmitEvent("submit"));
    form.render();
    expect(form.find<HTMLButtonElement>("[type=submit][aria-busy]")?.disabled).toBe(false);
  }
  expect(save).toHaveBeenCalledOnce();
  form.remove();
});
