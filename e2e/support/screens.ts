import type { Page } from "playwright-core";
import { accounts } from "../../simulator/world";
import { type App, logIn, type openApp } from "./app";

export interface Screen {
  name: string;
  open?: Parameters<typeof openApp>[0];
  /** Leads from there to what is to be seen. */
  show?(app: App): Promise<unknown>;
}

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first();
const text = (page: Page, words: string | RegExp) => page.getByText(words).first();

const atHome = { loggedIn: true, address: "#dashboard" };
const onPhone = { loggedIn: true, locked: true, phone: {} };

const loginAs = (name: string, email: string, words: string | RegExp): Screen => ({
  name,
  async show({ page }) {
    await logIn(page, email);
    await text(page, words).waitFor();
  },
});

const home = (
  name: string,
  happen: (house: ReturnType<App["simulator"]["house"]>) => unknown,
  words: string | RegExp,
): Screen => ({
  name: `home-${name}`,
  open: atHome,
  async show({ page, simulator }) {
    await text(page, "Disarmed").waitFor();
    happen(simulator.house());
    await text(page, words).waitFor();
  },
});

/** Every screen in its main states. A new screen gets its rows here. */
export const screens: Screen[] = [
  { name: "login" },
  {
    name: "login-missing",
    async show({ page }) {
      await button(page, "Log in").tap();
      await page.getByRole("alert").first().waitFor();
    },
  },
  {
    name: "login-forgot-password",
    async show({ page }) {
      await page.getByRole("textbox", { name: "Email Address" }).fill(accounts.demo.email);
      await button(page, "Forgot Password").tap();
      await page.getByRole("alertdialog").waitFor();
    },
  },
  loginAs("login-locked", accounts.locked.email, /locked/i),
  loginAs("login-expired-password", accounts.expired.email, /expired/i),
  loginAs("login-terms", accounts.terms.email, /terms/i),
  loginAs("login-unconfirmed", accounts.unconfirmed.email, /confirm/i),
  { name: "about", open: { address: "#about" } },

  home("disarmed", () => {}, "Disarmed"),
  home("away", (house) => house.arm(0), /arm/i),
  home("alarm", (house) => house.alarm("fire"), /smoke|fire/i),
  home("offline", (house) => house.setOnline(false), /offline|unavailable/i),
  {
    name: "home-refused",
    open: atHome,
    async show({ page, simulator }) {
      simulator.house().open("Front door");
      await button(page, "Arm Away").tap();
      await page.getByRole("alertdialog").waitFor();
    },
  },
  {
    name: "home-other-hub",
    open: atHome,
    async show({ page }) {
      await page.getByRole("heading", { level: 1 }).getByRole("button").tap();
      await text(page, "Cottage").waitFor();
    },
  },
  {
    name: "menu",
    open: atHome,
    async show({ page }) {
      await button(page, "Menu").tap();
      await page.getByRole("complementary").getByRole("navigation").waitFor();
    },
  },
  {
    name: "menu-logout",
    open: atHome,
    async show({ page }) {
      await button(page, "Menu").tap();
      await button(page, /Logout/i).tap();
      await page.getByRole("alertdialog").waitFor();
    },
  },
  {
    name: "pin",
    open: onPhone,
    show: ({ page }) => page.getByRole("dialog").waitFor(),
  },
  {
    name: "pin-wrong",
    open: onPhone,
    async show({ page }) {
      for (const digit of "9999") await button(page, digit).tap();
      await text(page, /wrong/i).waitFor();
    },
  },
  {
    name: "pin-forgotten",
    open: onPhone,
    async show({ page }) {
      await button(page, /forgot/i).tap();
      await page.getByRole("alertdialog").waitFor();
    },
  },
  { name: "not-there-yet", open: { loggedIn: true, address: "#settings" } },
  { name: "debug", open: { loggedIn: true, address: "#debug" } },
];
