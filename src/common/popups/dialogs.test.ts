/*
 * Renders rows of the dialog table through `DialogPopup` and reads the resulting elements: the
 * texts in order, the title for an address, and the button that Escape presses.
 */
import { expect, test } from "vitest";
import { DialogPopup } from "./dialog_popup";
import { dialogs } from "./dialogs";

const evil = "<img src=x>";

test.each<[string, name: keyof typeof dialogs, options: object, text: string]>([
  [
    "a message shows markup in its title and text as plain text",
    "message",
    { modelParams: { title: "<br>", message: evil } },
    `<br>${evil}`,
  ],
  [
    "a caller can't change the title of the question about unsaved changes",
    "exitConfiguration",
    { modelParams: { title: "Mine" } },
    "Not SavedYour changes",
  ],
  [
    'the question about deleting a rule\'s trigger has the buttons "Cancel" and "OK"',
    "deleteRuleTrigger",
    {},
    "will be deleted.CancelOK",
  ],
])("%s", (_title, name, options, text) => {
  const { el } = new DialogPopup(dialogs[name], options).render();
  // Line breaks and the spaces around them are dropped, so the texts of neighbouring elements run
  // together: "Not Saved" and "Your changes" become "Not SavedYour changes".
  expect(el.textContent?.replace(/\s*\n\s*/g, "")).toContain(text);
  expect(el.querySelector("img")).toBeNull();
});

test.each([
  ["#rules/7/actions", "Smart Rules"],
  ["#controls/device/7", "Not Saved"],
])('leaving %s with unsaved changes opens a question with the title "%s"', (address, title) => {
  // The title is read from the address during rendering, so the address has to be set first.
  location.hash = address;
  const { el } = new DialogPopup(dialogs.exitConfiguration, {}).render();
  expect(el.querySelector("h2")?.textContent?.trim()).toBe(title);
});

test("the Escape key closes the notice about a download, and doesn't lead to its progress", () => {
  const modelParams = { title: "", message: "", buttonCancel: "Show progress", buttonOk: "Ok" };
  const notice = new DialogPopup(dialogs.appCacheUpdateSeeProgressDialog, { modelParams }).render();
  // `wayOut` looks for `.js-accept` here, because the row sets `escape`. By default it would find
  // "Show progress".
  expect(notice.wayOut()?.textContent?.trim()).toBe("Ok");
});
