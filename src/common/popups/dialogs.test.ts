import { expect, test } from "vitest";
import { DialogPopup } from "./dialog_popup";
import { dialogs } from "./dialogs";

const evil = "<img src=x>";

test.each<[name: keyof typeof dialogs, options: object, text: string]>([
  ["message", { modelParams: { title: "<br>", message: evil } }, `<br>${evil}`],
  ["httpError", { modelParams: { message: "No answer", httpError: 504 } }, "No answer: 504"],
  ["httpError", { modelParams: { message: "No answer" } }, "No answer"],
  ["exitConfiguration", { page: "rules:details" }, "Smart RulesYour changes have not been saved"],
  ["exitConfiguration", { modelParams: { title: "Mine" } }, "Not SavedYour changes"],
  ["deleteRuleTrigger", {}, "will be deleted.CancelOK"],
])("%s with %j", (name, options, text) => {
  const { el } = new DialogPopup(dialogs[name], options).render();
  expect(el.textContent?.replace(/\s*\n\s*/g, "")).toContain(text);
  expect(el.querySelector("img")).toBeNull();
});
