/*
 * Checks which markup becomes elements and which is shown as plain text. `drawn` renders the
 * content with lit-html into a detached element, so the tests examine real nodes instead of
 * strings.
 */
import { html, render } from "lit-html";
import { expect, test } from "vitest";
import { getText, texts } from "./manager";
import { markup, messageMarkup } from "./markup";

function drawn(content: unknown): HTMLElement {
  const page = document.createElement("div");
  render(html`${content}`, page);
  return page;
}

// The entity in the value must stay literal, while the "™" behind it belongs to the text itself.
// Both line breaks come from the text too.
test("a text's own markup is drawn, but markup in a filled-in value is shown as text", () => {
  const evil = "<img src=x onerror=alert(1)><b>&#8482;</b>";
  const page = drawn(
    markup(["devicesSection", "popups", "dongleNotFound", "message"], { appName: evil }),
  );
  expect(page.querySelectorAll("br")).toHaveLength(2);
  expect(page.querySelector("img, b")).toBeNull();
  expect(page.textContent).toContain(`requires a ${evil}™ Z-Wave`);
});

test("a text is drawn without style attributes, which the page's security policy forbids", () => {
  const page = drawn(markup(["settings", "logsBeforeEnable"]));
  expect(page.querySelector("[style]")).toBeNull();
  expect(page.querySelector("p.text-start")?.textContent).toMatch(/^Logging affects/);
});

// A message with a filled-in value is no longer equal to a text of the table, so the name's `<b>`
// stays visible as characters. A result of `markup` is accepted as a message as well.
test("markup in a popup's message is drawn only if the message is one of the app's own texts", () => {
  const { message } = texts.devicesSection.popups.noDeviceDetectedZwave;
  expect(drawn(messageMarkup(message)).querySelectorAll("ul.ulDeviceNotFound > li")).toHaveLength(
    3,
  );
  const { connectFail } = texts.installationTool.popups;
  expect(drawn(messageMarkup(connectFail.message)).querySelectorAll("br")).toHaveLength(3);
  expect(drawn(messageMarkup(markup("sec"))).textContent).toBe(texts.sec);

  const byUser = getText("byUser", { name: "<b>Ann</b>" });
  expect(drawn(messageMarkup(byUser)).textContent).toBe("By <b>Ann</b>");
});
