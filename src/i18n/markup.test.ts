import { html, render } from "lit-html";
import { expect, test } from "vitest";
import { getText, texts } from "./manager";
import { markup, messageMarkup } from "./markup";

function drawn(content: unknown): HTMLElement {
  const page = document.createElement("div");
  render(html`${content}`, page);
  return page;
}

test("draws the table's markup, and values as the text they are", () => {
  const evil = "<img src=x onerror=alert(1)><b>&#8482;</b>";
  const page = drawn(
    markup(["devicesSection", "popups", "dongleNotFound", "message"], { appName: evil }),
  );
  expect(page.querySelectorAll("br")).toHaveLength(2);
  expect(page.querySelector("img, b")).toBeNull();
  expect(page.textContent).toContain(`requires a ${evil}™ Z-Wave`);
});

test("the page's policy has nothing to refuse in a text", () => {
  const page = drawn(markup(["settings", "logsBeforeEnable"]));
  expect(page.querySelector("[style]")).toBeNull();
  expect(page.querySelector("p.text-start")?.textContent).toMatch(/^Logging affects/);
});

test("a popup's message is markup only as the table holds it", () => {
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
