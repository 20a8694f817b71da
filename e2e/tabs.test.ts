import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts } from "../simulator/world";
import { closeApps, closeBrowser, enterPin, goTo, logIn, nextPoll, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const house = (page: Page, name = "Home") => page.getByRole("heading", { name, exact: true });
const loginForm = (page: Page) => page.getByRole("button", { name: "Log in" });

test("a logout or another login in one tab ends the session in the other tab", async () => {
  const { page: first, simulator, server } = await openApp({ address: "#login" });
  await logIn(first);
  await house(first).waitFor();
  const second = await first.context().newPage();
  await second.goto(server.url);
  await enterPin(second);
  await house(second).waitFor();

  // Each tab can show another hub.
  await second.getByRole("button", { name: "Home" }).first().click();
  await second.getByText("Cottage").click();
  await house(second, "Cottage").waitFor();
  await nextPoll({ page: first, simulator });
  expect(await house(first).isVisible()).toBe(true);

  // The hub doesn't guard the house while it tests a device, so the logout has to end the test.
  const { hub } = simulator.house();
  await goTo(first, `controls/device/${simulator.house().device("Siren").PkId}`);
  await first.getByRole("button", { name: "test signal strength" }).click();
  await expect.poll(() => hub.radioTest).toBeDefined();

  await goTo(second, "#logout");
  await loginForm(first).waitFor();
  await loginForm(second).waitFor();
  await expect.poll(() => hub.radioTest).toBeUndefined();

  await logIn(first);
  await house(first).waitFor();
  await logIn(second, accounts.partner.email);
  await house(second).waitFor();
  // The stored session is now the partner's, so the first tab asks for the partner's PIN.
  await first.getByRole("dialog", { name: "Enter your PIN" }).waitFor();
  const names = () =>
    simulator.sent("getState").map(({ userName, username }) => userName ?? username);
  const before = names().length;
  await expect.poll(() => names().length).toBeGreaterThan(before + 2);
  expect(new Set(names().slice(before))).toEqual(new Set([accounts.partner.email]));
});
