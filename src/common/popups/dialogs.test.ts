import { expect, test } from "vitest";
import { DialogPopup } from "./dialog_popup";
import { dialogs } from "./dialogs";

const evil = "<img src=x>";

test.each<[name: keyof typeof dialogs, options: object, text: string]>([
  ["message", { modelParams: { title: "<br>", message: evil } }, `<br>${evil}`],
  ["exitConfiguration", { modelParams: { title: "Mine" } }, "Not SavedYour changes"],
  ["deleteRuleTrigger", {}, "will be deleted.CancelOK"],
])("%s with %j", (name, options, text) => {
  const { el } = new DialogPopup(dialogs[name], options).render();
  expect(el.textContent?.replace(/\s*\n\s*/g, "")).toContain(text);
  expect(el.querySelector("img")).toBeNull();
});

test.each([
  ["#rules/7/actions", "Smart Rules"],
  ["#controls/device/7", "Not Saved"],
])("who leaves %s with changes is asked under the title %s", (address, title) => {
  location.hash = address;
  const { el } = new DialogPopup(dialogs.exitConfiguration, {}).render();
  expect(el.querySelector("h2")?.textContent?.trim()).toBe(title);
});
