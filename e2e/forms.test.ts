/*
 * Checks how forms behave on a phone: whether a field stays visible between the header and the
 * bottom buttons, and where the focus goes on Tab, Enter or a tap. Most visibility checks rest on
 * one measurement, the number of covered pixels, which must come to 0 once scrolling has settled.
 * The Enter key tests follow the focus from field to field until the form is submitted.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts, password } from "../simulator/world";
import { closeApps, closeBrowser, openApp } from "./support/app";
import { dress } from "./support/looks";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * The match is exact because "Password" would otherwise also find "Confirm password".
 */
const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).first();

/** Returns the label of the Enter key on the phone's keyboard. */
const keyOf = (input: Locator) => input.getAttribute("enterkeyhint");

/**
 * Polls, because the app may move the focus a moment after the key press.
 */
const hasFocus = async (input: Locator) => {
  await expect.poll(() => input.evaluate((el) => el === document.activeElement)).toBe(true);
};

/**
 * Returns how many pixels of an element are covered by the header or the bottom buttons, or lie
 * below the screen.
 */
const hiddenPart = (input: Locator) =>
  input.evaluate((el) => {
    const { top, bottom } = el.getBoundingClientRect();
    const start = document.querySelector("header")?.getBoundingClientRect().bottom ?? 0;
    // Only sticky bars lie over the content. Others scroll along with the form and cover nothing.
    const bars = [...document.querySelectorAll(".btn-container-bottom")].filter(
      (bar) => getComputedStyle(bar).position === "sticky",
    );
    const ends = bars.map((bar) => bar.getBoundingClientRect().top);
    // Takes the larger of the parts hidden above and below, or 0. With a header ending at 60 and a
    // bar starting at 600, a field from 560 to 620 gives 20. Without a bar, the lower limit is the
    // height of the window.
    return Math.max(0, start - top, bottom - Math.min(innerHeight, ...ends));
  });

test.each([
  ["a usual phone", {}],
  ["a usual phone with the largest text", { androidText: 200 }],
  ["a small phone with the largest text", { size: { width: 320, height: 568 }, text: 200 }],
])("the first invalid field of a form scrolls into view on %s", async (_what, look) => {
  const { page, errors } = await openApp({ loggedIn: true, address: "#users/create/new" });
  await field(page, "Name").fill("Kim Demo");
  await dress(page, look);
  await field(page, "Email").fill("kim@example.com");
  await field(page, "Password").fill("Kim12345");
  await field(page, "Confirm password").fill("Kim12345");
  const phone = field(page, "Mobile Number");
  // Submits the form and closes the alert that follows. Waiting until the alert is gone matters,
  // because the position is measured right afterwards without polling.
  const refuse = async () => {
    await button(page, "OK").click();
    await page.getByRole("alertdialog").getByRole("button").click();
    await page.getByRole("alertdialog").waitFor({ state: "detached" });
  };
  await refuse();
  // Every other field has been filled in, so the empty mobile number is the first invalid one.
  expect(await phone.getAttribute("aria-invalid")).toBe("true");
  expect(await hiddenPart(phone)).toBe(0);
  await phone.fill("01632960009");
  // With the number valid and the address broken, the form must now scroll to a different field.
  await field(page, "Email").fill("kim");
  await refuse();
  expect(await hiddenPart(field(page, "Email"))).toBe(0);
  expect(errors).toEqual([]);
});

test("the Tab key leads to no field that the buttons at the bottom cover", async () => {
  const { page } = await openApp({ loggedIn: true, address: "#users/create/new" });
  await field(page, "Name").click();
  const focused = page.locator(":focus");
  const seen: string[] = [];
  while (true) {
    await page.keyboard.press("Tab");
    // Inputs have no text content, so they are recorded by their ID and buttons by their label.
    seen.push(await focused.evaluate((el) => el.textContent?.trim() || el.id));
    // Ends the loop before the button itself is measured. If the focus never reached "Cancel", the
    // test would run until its time limit.
    if (seen.includes("Cancel")) break;
    // The page scrolls a moment after the field gets the focus.
    await expect.poll(() => hiddenPart(focused), { message: seen.at(-1) }).toBe(0);
  }
  // Shows that the Tab key really went through the fields and didn't jump straight to the buttons.
  expect(seen).toContain("phoneNumber");
});

test("a user who chooses a field while the form still slides in stays in that field", async () => {
  const { page } = await openApp({ loggedIn: true, address: "#settings" });
  await page.getByText("Language & Region").waitFor();
  // Runs inside the page so that the field gets the focus as soon as it exists, while the form is
  // still moving. The timeout between attempts gives the app a chance to render.
  await page.evaluate(async () => {
    location.hash = "#users/create/new";
    const find = () => document.querySelector<HTMLElement>("[name=email]");
    while (!find()) await new Promise((resolve) => setTimeout(resolve));
    find()?.focus();
  });
  await page.locator(".trans").first().waitFor({ state: "detached" });
  expect(await page.locator(":focus").getAttribute("name")).toBe("email");
});

test("when the phone's keyboard opens, the form's buttons don't cover the field", async () => {
  const { page } = await openApp({ loggedIn: true, address: "#users/create/new" });
  for (const name of ["Confirm password", "Mobile Number"]) {
    // Restores the full height for each field. The drop from 915 to 625 then imitates a keyboard
    // that takes 290 pixels.
    await page.setViewportSize({ width: 412, height: 915 });
    await field(page, name).click();
    await page.setViewportSize({ width: 412, height: 625 });
    await expect.poll(() => hiddenPart(field(page, name))).toBe(0);
  }
});

test("the first tap on a time that is half hidden behind the form's buttons opens the phone's picker", async () => {
  const { page } = await openApp({
    loggedIn: true,
    address: "#rules/1/triggers/schedule",
    phone: { answers: { "DatePicker.present": {} } },
  });
  const time = page.locator(".type-time").last();
  await time.waitFor();
  await page.locator(".trans").first().waitFor({ state: "detached" });
  // The scroll margin stops the field 45 pixels above the lower edge of the scroll area, which
  // leaves it partly behind the buttons.
  await time.evaluate((el) => {
    el.style.scrollMarginBlockEnd = "45px";
    el.scrollIntoView({ block: "end" });
  });
  // Confirms the starting position. If the field were fully visible, the rest of the test would
  // prove nothing.
  expect(await hiddenPart(time)).toBeGreaterThan(0);
  // Taps 5 pixels below the field's top edge, in the part that the buttons leave free.
  await time.tap({ position: { x: 20, y: 5 } });
  const opened = () =>
    page.evaluate(() =>
      window.pretendPhone.calls.map(({ call }) => call).includes("DatePicker.present"),
    );
  await expect.poll(opened).toBe(true);
  await expect.poll(() => hiddenPart(time)).toBe(0);
});

test('on the login, the Enter key leads to the next empty field or logs in, and is labelled "next" or "go"', async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  const [email, secret] = [field(page, "Email Address"), field(page, "Password")];
  await email.click();
  expect(await keyOf(email)).toBe("next");
  await email.fill(accounts.demo.email);
  // In Safari, this event ends the input of a Japanese word. The focus must stay in the field.
  await email.dispatchEvent("keydown", { key: "Enter", keyCode: 229 });
  await hasFocus(email);
  await email.press("Enter");
  await hasFocus(secret);
  expect(await keyOf(secret)).toBe("go");
  // Enter only moved the focus. Had it submitted the form, the missing password would have been
  // reported.
  expect(await page.getByText("Password is missing").count()).toBe(0);
  await secret.fill(password);
  await email.click();
  // With both fields filled, the same key on the email field changes from "next" to "go" and logs
  // in from there.
  expect(await keyOf(email)).toBe("go");
  await email.press("Enter");
  await page.waitForURL(/#dashboard$/);
  expect(simulator.complaints).toEqual([]);
});

test("in the form for a new user, the Enter key leads to the next empty field, then submits", async () => {
  const { page, errors } = await openApp({ loggedIn: true, address: "#users/create/new" });
  await field(page, "Name").click();
  const entries = { Name: "Kim Demo", Email: "kim@example.com", Password: "Kim12345" };
  for (const [name, text] of Object.entries(entries)) {
    await hasFocus(field(page, name));
    // Types into whatever has the focus, so the text reaches the right field only if Enter has
    // moved there.
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  await hasFocus(field(page, "Confirm password"));
  // Filled in ahead of the confirmation, so that no empty field remains and the last Enter submits
  // the form.
  await field(page, "Mobile Number").fill("01632960009");
  await field(page, "Confirm password").fill("Kim12345");
  await page.keyboard.press("Enter");
  await page.getByText("Your user has been added successfully").waitFor();
  expect(errors).toEqual([]);
});
