import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts } from "../simulator/world";
import { closeApps, closeBrowser, enterPin, logIn, nextPoll, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const house = (page: Page, name = "Home") => page.getByRole("heading", { name });
const loginForm = (page: Page) => page.getByRole("button", { name: "Log in" });

test("a logout or another login in one tab ends the session of the other", async () => {
  const { page: first, simulator, server } = await openApp({ address: "#login" });
  await logIn(first);
  await house(first).waitFor();
  const second = await first.context().newPage();
  await second.goto(server.url);
  await enterPin(second);
  await house(second).waitFor();

  // Each may look at another hub.
  await second.getByRole("button", { name: "Home" }).first().click();
  await second.getByText("Cottage").click();
  await house(second, "Cottage").waitFor();
  await nextPoll({ page: first, simulator });
  expect(await house(first).isVisible()).toBe(true);

  // The hub guards nothing while it tests a device.
  const { hub } = simulator.house();
  await first.evaluate(
    (hash) => {
      location.hash = hash;
    },
    `controls/device/${simulator.house().device("Siren").PkId}`,
  );
  await first.getByRole("button", { name: "test signal strength" }).click();
  await expect.poll(() => hub.radioTest).toBeDefined();

  await second.evaluate(() => {
    location.hash = "#logout";
  });
  await loginForm(first).waitFor();
  await loginForm(second).waitFor();
  await expect.poll(() => hub.radioTest).toBeUndefined();

  await logIn(first);
  await house(first).waitFor();
  await logIn(second, accounts.partner.email);
  await house(second).waitFor();
  // What is stored now is the partner's session, behind the partner's PIN.
  await first.getByRole("dialog", { name: "Enter your PIN" }).waitFor();
  const names = () =>
    simulator.sent("getState").map(({ userName, username }) => userName ?? username);
  const before = names().length;
  await expect.poll(() => names().length, { timeout: 10_000 }).toBeGreaterThan(before + 2);
  expect(new Set(names().slice(before))).toEqual(new Set([accounts.partner.email]));
});
