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

test("a form asks about what was typed there, until it is on its way or saved", async () => {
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
    const isAskedMeanwhile = asks();
    answer();
    await new Promise((resolve) => setTimeout(resolve));
    return [isAskedMeanwhile, asks()];
  };
  form.reported = "2";
  form.render();
  expect(asks()).toBe(false);
  expect([type("7"), type("2"), type("7")]).toEqual([true, false, true]);
  expect(await submit()).toEqual([false, true]);
  isRefused = false;
  expect(await submit()).toEqual([false, false]);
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
