/*
 * Describes the states of the app's screens as data: a name, the options to open the app with, and
 * the steps that lead to the state. Small functions build the entries that differ only in an
 * address, a device or a text, and the list at the end puts them together with the special cases.
 * The steps act on the page or on the simulated house behind it. A change in the house reaches the
 * page only with a poll, so steps often wait for a text or a role before they go on.
 */
import type { Page } from "playwright-core";
import { accounts, password } from "../../simulator/world";
import { enText } from "../../src/lib/texts";
import { type App, goTo, logIn, type openApp } from "./app";

/**
 * The state is reached in two stages: `open` is what `openApp` takes, and `show` does the rest on
 * the page that it returns. An entry that changes the house should leave out `looksAt`, since
 * another screen on the same page would see the change.
 */
export interface Screen {
  name: string;
  /**
   * Left out by screens that start at the login, because by default `openApp` uses no session and
   * no address.
   */
  open?: Parameters<typeof openApp>[0];
  /** Goes from there to the state that is to be checked, and waits for it. */
  show(app: App): Promise<unknown>;
  /** Screens that only look at the same house may share their page. */
  looksAt?: "house" | "samples";
}

/**
 * A plain string fits any name that contains it, in upper or lower case. Where one name is part of
 * another, as "Delete" is of "Delete Cottage", the callers pass an anchored pattern or rely on the
 * first match.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first();
/**
 * Only the first match in the document counts. If that one is hidden, waiting for it fails even
 * when a later match is visible.
 */
const text = (page: Page, words: string | RegExp) => page.getByText(words).first();

/**
 * Shared by many entries, so it must not be changed in place. An entry that needs more spreads it
 * into an object of its own.
 */
const atHome = { loggedIn: true, address: "#dashboard" };
/**
 * `locked` keeps `openApp` from entering the PIN, so the prompt is still open when `show` begins.
 * The empty `phone` is enough to get the native shell.
 */
const onPhone = { loggedIn: true, locked: true, phone: {} };

/**
 * Logs in by hand with an account whose login ends in a special state. No session is prepared, and
 * `words` has to be a text that appears only after the attempt.
 */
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
    // Waits for the first state of the house, so that `happen` changes a screen that has already
    // loaded, as it would in real use.
    await text(page, "Disarmed").waitFor();
    // The result isn't awaited. Reading a method of the house also schedules a poll, which brings
    // the change to the page.
    happen(simulator.house());
    await text(page, words).waitFor();
  },
});

/**
 * Meant for screens that an address alone leads to. Because they carry `looksAt`, they may follow
 * one another on one page, and entries that spread them inherit that.
 */
const at = (name: string, address: string, words: string | RegExp): Screen => ({
  name,
  open: { loggedIn: true, address },
  looksAt: "house",
  // On a shared page, words that the previous screen also contains would be found at once, before
  // the new screen is there. They should belong to this screen alone.
  show: ({ page }) => text(page, words).waitFor(),
});

/** A screen for one device in a rule. */
const rulePart = (name: string, id: number, device: string, words: string): Screen => ({
  ...at(name, `#rules/${id}`, words),
  // Has to come after the spread, since the later property wins. The words are thus awaited after
  // the tap on the device, not on the page of the rule.
  async show({ page }) {
    await page.getByRole("link", { name: device }).first().tap();
    await text(page, words).waitFor();
  },
});

/**
 * Shows the list of devices with an open door, an empty battery, and a lost device with a very long
 * name.
 */
async function showDevices({ page, simulator }: App): Promise<void> {
  // One reference serves for all three changes. The poll that they trigger is put off until this
  // synchronous code has run, so the app gets the changes together.
  const house = simulator.house();
  house.open("Front door");
  house.change("Living room", { hasLowBattery: true });
  // Renames the device, so later steps have to look for the new name, as "devices-edit" does with
  // /^Delete Garten/.
  house.change("Back door", {
    Name: "Gartenbeleuchtungssteuerungsanlagentür",
    hasSupervisionFault: true,
  });
  // This icon belongs to the last of the changes. Once it is visible, the poll with the others has
  // been processed, too.
  await page.getByRole("img", { name: "Connection lost" }).first().waitFor();
}

/** The control of a device, opened from the list. `show` may do something there. */
const control = (
  name: string,
  device: string,
  words: string | RegExp,
  show?: Screen["show"],
): Screen => ({
  name: `control-${name}`,
  open: { loggedIn: true, address: "#zwaves" },
  looksAt: show ? undefined : "house",
  async show(app) {
    // The device's name goes into the pattern as it is, so a name with special characters, such as
    // the parentheses of "(Debug)", would have to be escaped first.
    await button(app.page, new RegExp(`^${device}`)).tap();
    await text(app.page, words).waitFor();
    // These steps may change the house or the state of the page, which is why a control that has
    // them gets no `looksAt`.
    await show?.(app);
  },
});

/** Replaces the browser's service worker by one whose new version never finishes loading. */
function pretendUpdate(): void {
  // The installing worker is a bare event target. It accepts listeners but never reports a new
  // state, so the update stays under way for as long as the page is open.
  const versions = { active: {}, installing: new EventTarget() };
  const registration = Object.assign(new EventTarget(), versions);
  // `register` resolves to the same registration each time, so the app finds the pretended update
  // however often it registers.
  const container = Object.assign(new EventTarget(), { register: async () => registration });
  // In the browser `serviceWorker` is a getter without a setter, so a plain assignment would have
  // no effect. A property on `navigator` itself hides it.
  Object.defineProperty(navigator, "serviceWorker", { value: container });
  // 3 of 8 is 37.5 percent, which the screen "about-update" awaits as 38%.
  const data = { loaded: 3, total: 8 };
  // Repeats the message, since the app may begin to listen only after the first ones have been
  // sent.
  setInterval(() => container.dispatchEvent(new MessageEvent("message", { data })), 100);
}

async function startSearch({ page }: App): Promise<void> {
  // Anchored at both ends, so that a longer name that contains these words doesn't fit.
  await button(page, /^Tag Reader$/).tap();
  await button(page, "Home").tap();
  await text(page, "Scanning for device").waitFor();
}

async function startInstallation({ page }: App): Promise<void> {
  await button(page, "Menu").tap();
  await button(page, "Installation Tool").tap();
  await button(page, "OK").tap();
  // Only the beginning of the sentence is given, because the time that follows depends on when the
  // test runs.
  await text(page, "Installation mode will end at").waitFor();
}

/** The page of a device, or the screen that a row there opens. */
const device = (
  name: string,
  of: string,
  row?: string,
  house?: Parameters<typeof home>[1],
): Screen => ({
  name: `device-${name}`,
  open: { loggedIn: true, address: "#controls" },
  looksAt: house ? undefined : "samples",
  async show({ page, simulator }) {
    const { devices } = simulator.house().hub;
    // Screens with `looksAt: "samples"` may share a house. Without this check, each further screen
    // would add the samples once more, and its list would contain duplicates.
    if (!devices.some(({ Name }) => Name.startsWith("(Debug)"))) simulator.house().addSamples();
    // Comes after the samples, so that a change may concern one of them as well.
    house?.(simulator.house());
    await page.getByRole("link").filter({ hasText: of }).first().click();
    // The field for the name shows that the page of the device has loaded. Only then can its rows
    // be searched.
    await page.getByRole("textbox", { name: "Name" }).waitFor();
    // Without a row, the page of the device is itself the screen to check.
    if (!row) return;
    // Where several rows contain the text, this takes the last in the document. If one row
    // encloses another, that is the inner one.
    await page.locator(".row").filter({ hasText: row }).last().click();
    // The text of the row may also occur on the screen that it opens, so the missing name field is
    // what tells that the device's page is gone.
    await page.getByRole("textbox", { name: "Name" }).waitFor({ state: "detached" });
  },
});

async function playClip({ page }: App): Promise<void> {
  await button(page, "Play").tap();
  // The picture appears only once the clip is shown, so the check doesn't begin while the player
  // is still opening.
  await page.getByRole("img", { name: "Recorded Video" }).waitFor();
}

/** A screen of a cloud camera. */
const cloudCamera = (name: string, screen: string, moment = ""): Screen => ({
  name,
  open: { loggedIn: true, address: "#videos" },
  async show({ page, simulator }) {
    // Adding the camera returns its record, whose `PkId` the address below needs.
    const camera = simulator.house().add("cloudCamera", "Garden", { CameraId: "7" });
    // The app learns of the new camera with a poll. Going to its address earlier could ask for a
    // camera that the app doesn't know yet.
    await text(page, "Garden").waitFor();
    // The screen's name follows without a slash, while `moment` brings its own. For a `PkId` of
    // 12, "Cloud" and "/2026-05-04/10:25" give "#ipCameraManagerCloud/12/2026-05-04/10:25".
    await goTo(page, `#ipCameraManager${screen}/${camera.PkId}${moment}`);
    await page.getByRole("heading", { name: "Garden" }).waitFor();
  },
});

/** A screen about an HD camera, whose answers the pretended phone gives. */
const hdCamera = (
  name: string,
  screen: string,
  words: string,
  { detail = "", sdCardStatus = 1, show }: HdCameraDetails = {},
): Screen => ({
  name: `hd-camera-${name}`,
  open: {
    loggedIn: true,
    address: "#videos",
    phone: {
      answers: {
        "ProvisionPlugin.searchWifi": [
          { ssid: "Home", security: 4, mac: "M1", dbm0: 88 },
          { ssid: "Home, upstairs (2.4 GHz) & workshop", security: 4, mac: "M2", dbm0: 61 },
          { ssid: "Café <Guests>", security: 0, mac: "M3" },
        ],
        "ProvisionPlugin.sdCardGetSettings": {
          sdCardStatus,
          sdCardTotalSpace: 15_193,
          sdCardOccupiedSpace: 6012,
          recordMode: 2,
          recordAudioEnabled: true,
          motionSensitivity: 5,
        },
      },
    },
  },
  async show(app) {
    const { page, simulator } = app;
    const house = simulator.house();
    const Uid = "LVHD0000000001A";
    // Read from the running page, so that the login below is made with the same key that the app
    // itself uses.
    const key = await page.evaluate(() => globalThis.appProperties?.cameraCredentialKey);
    // The key for `enText` joins the camera's UID, the id of the hub and the app's own key, in
    // this order. The house is therefore needed before the camera can be added.
    const login = await enText("admin", `${Uid}${house.hub.id}${key}`);
    const camera = house.add("hdCamera", "Porch", { Uid, Username: login, Password: login });
    // As with a cloud camera, the list has to show the camera before an address may refer to it.
    await text(page, "Porch").waitFor();
    // `detail` has to begin with a slash. With "/true" and a `PkId` of 12, the address ends in
    // "/12/true".
    await goTo(page, `#controls/${screen}/${camera.PkId}${detail}`);
    await text(page, words).waitFor();
    // Further steps start from the loaded screen, so they need no wait of their own for it.
    await show?.(app);
  },
});

/**
 * What a camera screen may vary. Each part can be left out: the address then ends with the camera,
 * the card has status 1, and no steps follow `words`.
 */
interface HdCameraDetails {
  /** Further parameters of the address. */
  detail?: string;
  /**
   * Passed on in the pretended phone's answer about the SD card. The screen "sd-card-missing" sets
   * 5 to get its message.
   */
  sdCardStatus?: number;
  show?: Screen["show"];
}

async function addFavorites({ page, simulator }: App): Promise<void> {
  // Comes first, since the switch further down is found by the beginning of the new name.
  // Playwright waits for it until a poll has brought the name.
  simulator.house().change("Dining table", { Name: "Esstischhängeleuchtenfernsteuerung" });
  await page.getByRole("switch", { name: "Good night" }).click();
  await page.getByRole("switch", { name: "Leave home" }).click();
  // Goes from the first group of choices to the one that has the devices. The switch for the table
  // is looked for only after this.
  await page.getByRole("radio", { name: "Control" }).click();
  await page.getByRole("switch", { name: "Esstisch" }).click();
  await button(page, "OK").tap();
  await goTo(page, "#favorites");
  // The edit button shows that the list of favorites has opened, which "favorites-edit" relies on
  // for its next tap.
  await button(page, "EDIT").waitFor();
}

/** A screen of the registration that follows the serial number of a new hub. */
const registration = (name: string, show: (app: App) => Promise<unknown>): Screen => ({
  name,
  open: { address: "#ftrStepOne" },
  async show(app) {
    // Filling needs exactly one text field on the screen, or Playwright refuses. This serial
    // number is accepted, unlike the "HOME1001" of "registration-serial".
    await app.page.getByRole("textbox").fill("NEWHUB01");
    await button(app.page, "Next").tap();
    // The choice of the user type is the common starting point. Each `show` continues from here,
    // and "registration-owner" stops here.
    await text(app.page, "User Type").waitFor();
    await show(app);
  },
});

/**
 * Takes the whole app, unlike `button` and `text`, which take the page.
 */
const link = ({ page }: App, name: string) => page.getByRole("link", { name }).first();

/**
 * Goes through the registration as an existing user, up to the form for the new hub. It expects
 * the choice of the user type to be open.
 */
async function toHubConfiguration({ page }: App): Promise<void> {
  await button(page, "Existing User").tap();
  await page.getByRole("textbox", { name: "Email Address" }).fill(accounts.demo.email);
  await page.getByRole("textbox", { name: "Password" }).fill(password);
  await button(page, "Next").tap();
  // The wait matters to callers that fill the form's only text field: before it, the two fields of
  // the login could still be there.
  await text(page, "Hub Configuration").waitFor();
}

/** Every screen in its main states. A new screen gets its rows here. */
export const screens: Screen[] = [
  { name: "login", show: ({ page }) => button(page, "Log in").waitFor() },
  {
    name: "login-missing",
    async show({ page }) {
      // Nothing has been entered, so the login is refused with alerts. There may be one for each
      // empty field, of which the first is enough.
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
  {
    name: "login-waiting",
    async show({ page, simulator }) {
      // Has to be in place before the login is sent. Without an answer, the app stays in its
      // loading state.
      simulator.faults.add({ drop: true });
      await logIn(page);
      await page.getByRole("status", { name: "Loading" }).waitFor();
    },
  },
  {
    name: "registration",
    open: { address: "#ftrTutorial" },
    show: ({ page }) => text(page, "Insert the battery").waitFor(),
  },
  {
    name: "registration-serial",
    open: { address: "#ftrStepOne" },
    async show({ page }) {
      await page.getByRole("textbox").fill("HOME1001");
      await button(page, "Next").tap();
      await text(page, "Serial Number Not Valid").waitFor();
    },
  },
  registration("registration-owner", async () => {}),
  registration("registration-new-account", async ({ page }) => {
    await button(page, "New User").tap();
    await button(page, "Accept License").tap();
    await text(page, "Your Name").waitFor();
  }),
  registration("registration-account", async ({ page }) => {
    await button(page, "Existing User").tap();
    await text(page, "Password").waitFor();
  }),
  registration("registration-hub", toHubConfiguration),
  registration("registration-country", async (app) => {
    await toHubConfiguration(app);
    await link(app, "Country").tap();
    await text(app.page, "Germany").waitFor();
  }),
  registration("registration-end", async (app) => {
    await toHubConfiguration(app);
    // A long word without spaces, to see whether the screens that show the hub's name have room
    // for it.
    await app.page.getByRole("textbox").fill("Gartenbeleuchtungssteuerungsanlage");
    // Country and time zone each open a list, and a choice there leads back to the form, where the
    // next step finds its link or button.
    await link(app, "Country").tap();
    await button(app.page, "Germany").tap();
    await link(app, "Time Zone").tap();
    await button(app.page, "Berlin").tap();
    await button(app.page, "Next").tap();
    await text(app.page, "Congratulations").waitFor();
  }),
  {
    name: "registration-mobile-data",
    open: { address: "#ftrApnSettings" },
    show: ({ page }) => text(page, "APN User").waitFor(),
  },
  at("repeater-tutorial", "#setupRepeaterTutorial", "Set up the extender"),
  at("repeater-serial", "#registerRepeater", "Extender Serial Number"),
  {
    name: "about",
    open: { address: "#about" },
    show: ({ page }) => page.getByRole("link", { name: "Licenses" }).waitFor(),
  },
  {
    name: "about-update",
    open: { address: "#about" },
    async show({ page }) {
      // A script added like this runs only when a page loads. `openApp` has already loaded the
      // app, so the reload is what puts the pretended worker in place before the app starts.
      await page.addInitScript(pretendUpdate);
      await page.reload();
      await text(page, /38%/).waitFor();
    },
  },
  {
    name: "connection-lost",
    open: { address: "connection_lost.html" },
    // The address has no hash. `openApp` appends it to the address of the server, so this loads a
    // separate page of the built app, as "agreement" does.
    show: ({ page }) => button(page, "Retry").waitFor(),
  },

  {
    name: "agreement",
    open: { address: "app/eula.html" },
    show: ({ page }) => text(page, "Your data").waitFor(),
  },

  home("disarmed", () => {}, "Disarmed"),
  home("night", (house) => house.arm(2), /^Disarm$/),
  home("away", (house) => house.arm(0), "Arming"),
  home("alarm", (house) => house.alarm("intrusion", "Kitchen window"), "Intrusion"),
  home("offline", (house) => house.setOnline(false), "Can't connect"),
  home("repeater", (house) => house.setRepeaterOnline("Garage", false), "Garage"),
  {
    name: "home-counting",
    open: atHome,
    async show({ page }) {
      // Tapping the button, instead of arming the house from outside, is what starts the countdown
      // that the page shows as a timer.
      await button(page, "Arm Away").tap();
      await page.getByRole("timer").waitFor();
    },
  },
  {
    name: "home-tutorial",
    async show({ page }) {
      // Uses an account that still has to accept the terms, since the tutorial follows that step.
      // Hence there is no prepared session here.
      await logIn(page, accounts.terms.email);
      await button(page, "Accept License").tap();
      await text(page, "Tap to arm").waitFor();
    },
  },
  {
    name: "alarm-elsewhere",
    open: { loggedIn: true, address: "#settings" },
    async show({ page, simulator }) {
      // The app is at the settings, so the dialog has to appear over a screen that isn't the home
      // screen.
      simulator.house().alarm("fire", "Kitchen smoke detector");
      await page.getByRole("alertdialog").waitFor();
    },
  },
  {
    name: "home-refused",
    open: atHome,
    async show({ page, simulator }) {
      // The door has to be open before the tap, because it is the reason for the refusal that the
      // dialog reports.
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
      await page.locator(".hub-switcher.is-open").waitFor();
    },
  },
  {
    name: "home-loading",
    open: atHome,
    async show({ page, simulator }) {
      await page.getByRole("heading", { level: 1 }).getByRole("button").tap();
      await text(page, "Cottage").waitFor();
      // Added only when the list of hubs is there and just before the choice, so that the requests
      // up to then are answered. It applies several times, since a single dropped request could be
      // followed by one that ends the loading.
      simulator.faults.add({ drop: true }, { times: 9 });
      await text(page, "Cottage").tap();
      await page.getByRole("dialog", { name: "Loading" }).waitFor();
    },
  },
  { name: "devices", open: { loggedIn: true, address: "#controls" }, show: showDevices },
  {
    name: "devices-edit",
    open: { loggedIn: true, address: "#controls" },
    async show(app) {
      await showDevices(app);
      // The first tap brings up a delete button for each device. The pattern is anchored because
      // "Delete" alone would fit those buttons, too.
      await button(app.page, /^Delete$/).tap();
      await button(app.page, /^Delete Garten/).tap();
    },
  },
  device("motion", "Living room", undefined, (house) =>
    house.change("Living room", { isOpen: true, isTampered: true, hasLowBattery: true }),
  ),
  device("offline", "(Debug) Kitchen Smoke"),
  device("tag", "Tag-1"),
  device("keypad", "Entrance keypad", undefined, (house) =>
    house.change("Entrance keypad", { isLockout: true }),
  ),
  device("controller", "Z-Wave controller"),
  device("module", "MIMO-4"),
  device("repeater", "(Debug) Repeater"),
  device("cloud-camera", "Garden HD Camera"),
  device("arm-modes", "Living room", "Arm modes"),
  device("behavior", "Living room", "Detection Behavior"),
  device("connection", "Living room", "Connected to"),
  device("lock-position", "LOCK SENSOR-2", "Locked position"),
  {
    name: "menu",
    open: atHome,
    async show({ page }) {
      await button(page, "Menu").tap();
      // Looks for the navigation inside the side area, so that another navigation on the page
      // doesn't count as the opened menu.
      await page.getByRole("complementary").getByRole("navigation").waitFor();
    },
  },
  {
    name: "menu-tablet",
    open: { ...atHome, context: { viewport: { width: 1024, height: 768 } } },
    // The viewport in `context` replaces the phone's size, since `openApp` spreads it after its
    // own defaults.
    show: ({ page }) => button(page, "Menu").tap(),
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
  at("users", "#users", "Pat Demo"),
  at("users-choice", "#users/create", "Existing User"),
  at("user-new", "#users/create/new", "Mobile Number"),
  at("user-existing", "#users/create/existing", "Email"),
  at("user-own", "#users/editUser&1", "Change password"),
  at("user-other", "#users/editUser&2", "Passcode & Tags"),
  at("user-notifications", "#notificationOptions&2", "Comfort"),
  at("user-passcode", "#passCodeView&4", "Passcode"),
  at("user-tags", "#tagList&1", "Dana's tag"),
  at("user-password", "#changeExpiredPassword", "Old password"),
  at("user-delete", "#users/approveDeleteUser&2", "Are you sure?"),
  at("contacts", "#emergency", "Nell Next"),
  at("contact", "#emergency/edit&0", "Contact order"),
  at("plan", "#servicePackage", "Expiration date:"),
  at("plans", "#servicePackage/packageSelection", "Complete year"),
  {
    name: "plan-buyer",
    open: { loggedIn: true, address: "#servicePackage/packageSelection" },
    async show({ page }) {
      // Stops at the form for the buyer's details, so the plan of the house stays as it is.
      await button(page, "SELECT").tap();
      await text(page, "BILLING DETAILS").waitFor();
    },
  },
  at("service-mode-start", "#startServiceMode", "Start service mode?"),
  {
    name: "service-mode",
    open: { loggedIn: true, address: "#startServiceMode" },
    async show({ page }) {
      await button(page, "OK").tap();
      await text(page, "Service mode will end at").waitFor();
      // Waits until the toast has faded out.
      await page.locator(".general-toast-element.is-hidden").waitFor({ state: "attached" });
    },
  },
  at("notification-language", "#notificationLanguage", "English"),
  {
    name: "pin",
    open: onPhone,
    show: ({ page }) => page.getByRole("dialog").waitFor(),
  },
  {
    name: "pin-wrong",
    open: onPhone,
    async show({ page }) {
      // Taps the digits on the screen instead of typing them as `enterPin` does. The simulated
      // account has the PIN 1234, so four nines are refused.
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
  at("rule-list", "#rules", "Late visitor"),
  {
    ...at("rule-list-edited", "#rules", "Late visitor"),
    async show({ page }) {
      // Replaces the wait that `at` provides. Each tap waits for its own button, so the list needs
      // no separate wait.
      await button(page, "Delete").tap();
      await button(page, "Delete Late visitor").tap();
    },
  },
  at("rule-editor", "#rules/10", "Triggers"),
  {
    ...at("rule-editor-edited", "#rules/3", "Triggers"),
    // Here the words given to `at` are never awaited, because this `show` takes the place of the
    // one that uses them.
    show: ({ page }) => button(page, "EDIT").tap(),
  },
  at("rule-name", "#rules/create", "Select a Name"),
  at("rule-trigger-kinds", "#rules/3/triggers/devices", "Motion Detection"),
  at("rule-schedule", "#rules/3/triggers/schedule", "Recurrence"),
  at("rule-older-schedule", "#rules/3/triggers/schedule/week-range", "Hub start time"),
  at("rule-action-kinds", "#rules/1/actions/devices", "Set dimmer"),
  at("rule-message", "#rules/3/actions/devices/c12", "Send Push Notification"),
  rulePart("rule-lock", 8, "Front door lock", "Unlock"),
  rulePart("rule-thermostat", 7, "Heating", "Set to"),
  rulePart("rule-dimmer", 8, "Dining table", "Brightness"),
  rulePart("rule-timed-dimmer", 10, "Dining table", "hours"),
  rulePart("rule-bulb", 10, "Kids RGB Led Bulb", "Turn on for"),
  {
    ...rulePart("rule-bulb-colours", 10, "Kids RGB Led Bulb", "Turn on for"),
    async show(app) {
      // Borrows the steps of another entry, which is why its name may be empty. The entry that was
      // spread above can't serve for this, as its `show` is replaced here.
      await rulePart("", 10, "Kids RGB Led Bulb", "Turn on for").show?.(app);
      await button(app.page, "Color").tap();
      await app.page.getByRole("radio", { name: "Purple" }).waitFor();
    },
  },
  at("smart-home", "#zwaves", "Garden lights"),
  {
    name: "smart-home-strip",
    open: { loggedIn: true, address: "#zwaves" },
    async show({ page, simulator }) {
      // Adds to the house before the device is opened. The entry therefore has no `looksAt`.
      simulator.house().addRules();
      await button(page, /^Desk/).tap();
      await text(page, "Desk-1").waitFor();
    },
  },
  control("switch", "Garden lights", "Garden lights is", async ({ page, simulator }) => {
    // Set before the tap, so that it already applies when the command reaches the device.
    simulator.house().hub.nodesMood = "silent";
    await button(page, "Turn On").tap();
  }),
  control("offline", "Garden lights", "Garden lights is", async ({ page, simulator }) => {
    simulator.house().change("Garden lights", { hasSupervisionFault: true });
    await text(page, "Connection lost").waitFor();
  }),
  control("dimmer", "Dining table", "Dining table is"),
  control("lock", "Front door lock", "Locked"),
  control("thermostat", "Heating", "Set to"),
  control("bulb", "Kids RGB", "Brightness"),
  control("garage", "GARAGE DOOR", "Closed"),
  control("garage-suspended", "GARAGE DOOR", "Closed", async ({ page, simulator }) => {
    // The list repeats the type of the device next to the suspension, so that it still describes a
    // garage door if it replaces the earlier one.
    simulator.house().change("GARAGE DOOR CONTROLLER-8", {
      attributes: [
        { name: "RecognizedDeviceType", value: "GarageDoorController" },
        { name: "IsSuspended", value: "True" },
      ],
    });
    // The control is already open at this point. The new text proves that an open control takes in
    // a change from a poll.
    await text(page, "Suspended").waitFor();
  }),
  control("module", "MIMO-4", "MIMO-4-3"),
  control("output", "MIMO-4", "MIMO-4-3", async ({ page }) => {
    // Opens one output from the control of the whole module. The full name is needed, as the names
    // of the module and its outputs begin alike.
    await button(page, /^MIMO-4-3/).tap();
    await page.getByRole("radio", { name: "Close" }).waitFor();
  }),
  control("glass", "GLASS BREAK", "Broken glass"),
  control("lock-sensor", "LOCK SENSOR", "unlocked"),
  control("extender", "A/C IR", "Set to", async ({ page }) => {
    await button(page, /settings/i).tap();
    await text(page, "Active").waitFor();
  }),
  control("extender-code", "A/C IR", "Set to", async ({ page }) => {
    await button(page, /settings/i).tap();
    // The text field for the code is reached only through this entry of the settings.
    await text(page, "Automatic configuration").tap();
    await page.getByRole("textbox").waitFor();
  }),
  control("extender-learning", "A/C IR", "Set to", async ({ page }) => {
    await button(page, /settings/i).tap();
    await button(page, /^Manual/).tap();
    await text(page, "Not configured").waitFor();
  }),
  control("extender-steps", "A/C IR", "Set to", async ({ page }) => {
    await button(page, /settings/i).tap();
    await button(page, /^Manual/).tap();
    await text(page, "Not configured").waitFor();
    // The pattern is anchored because "off" in the middle of another link's name would fit a plain
    // string as well.
    await page.getByRole("link", { name: /^Off/ }).tap();
    // Moves on from the first step of learning a command. The entry ends with this tap and waits
    // for no text of the next step.
    await button(page, "Next").tap();
  }),
  at("settings", "#settings", "View Tutorial"),
  at("settings-pin", "#settings/pincode", "Change PIN code"),
  at("settings-protection", "#settings/protection-level", "Medium"),
  at("settings-logging", "#settings/logs/timeSelect", "3 Hours"),
  at("settings-notifications", "#settings/notifications", "Enabled"),
  at("settings-delay", "#settings/delayed-arming", "45"),
  at("settings-places", "#settings/places", "London"),
  at("settings-hub", "#settings/places/setCurrentHub", "Cottage"),
  {
    name: "settings-hub-leave",
    open: { loggedIn: true, address: "#settings/places/setCurrentHub" },
    async show({ page }) {
      // Two taps as in the list of devices: the first shows the buttons for the single hubs, the
      // second picks the one for Cottage.
      await button(page, /^Delete$/).tap();
      await button(page, "Delete Cottage").tap();
    },
  },
  at("settings-default-hub", "#settings/places/setDefaultHub", "Cottage"),
  at("settings-mobile-data", "#settings/places/apnSettings", "APN User"),
  at("settings-zwave", "#settings/zwave", "Network Update"),
  at("settings-temperature", "#settings/temperature", "Celsius"),
  at("temperatures", "#temperature", "Siren"),
  at("settings-region", "#settings/languageAndRegion", "Celsius"),
  at("settings-language", "#settings/language", "Notification"),
  at("settings-app-language", "#settings/appLanguage", "Dansk"),
  at("settings-time-zone", "#settings/timeZone", "London"),
  at("settings-countries", "#settings/countries", "Germany"),
  at("add-device", "#controls/add", "Siren"),
  at("add-device-where", "#addDeviceToPanel/Tag", "Choose the closest"),
  at("add-device-owner", "#controls/add/selectOwnerUser?isTag=true", "Pat Demo"),
  at("add-device-transmitter", "#controls/add/universalTransmitter", "Wire state"),
  {
    name: "add-device-searching",
    open: { loggedIn: true, address: "#controls/add" },
    show: startSearch,
  },
  {
    name: "add-device-found",
    open: { loggedIn: true, address: "#controls/add" },
    async show(app) {
      await startSearch(app);
      // The device has to wake while the hub is searching, so `startSearch` first waits for the
      // text that says so.
      app.simulator.house().wakeNewDevice();
      await text(app.page, "added successfully").waitFor();
    },
  },
  { name: "installation-tool", open: atHome, show: startInstallation },
  {
    name: "installation-devices",
    open: atHome,
    async show(app) {
      await startInstallation(app);
      await button(app.page, "Test existing device").tap();
      // The instruction shows that the app is now waiting for a device. A device that powers up
      // before it could go unnoticed.
      await text(app.page, "Remove then reinsert").waitFor();
      app.simulator.house().powerUp("Front door");
      await button(app.page, "Cancel").waitFor();
    },
  },
  {
    name: "installation-signal",
    open: atHome,
    async show(app) {
      await startInstallation(app);
      await button(app.page, "Test existing device").tap();
      await text(app.page, "Remove then reinsert").waitFor();
      app.simulator.house().powerUp("Front door");
      // The device gets its button only after it has powered up. The tap waits for that and then
      // starts the check of its signal.
      await button(app.page, /^Front door/).tap();
      await text(app.page, "Checking signal").waitFor();
    },
  },
  {
    name: "history",
    open: atHome,
    async show({ page, simulator }) {
      // The alarm comes before the history is opened, so that its entry can be there when the list
      // loads.
      simulator.house().alarm("intrusion", "Kitchen window");
      await goTo(page, "#history");
      await text(page, "Intrusion alarm activated").waitFor();
    },
  },
  at("history-filters", "#history/filters", "CLEAR FILTERS"),
  at("history-days", "#datepicker", "Date Filter"),
  at("cameras", "#videos", "Hall camera"),
  at("clips", "#gallery/0", "Hall camera"),
  { name: "clip", open: { loggedIn: true, address: "#gallery/0" }, show: playClip },
  {
    name: "clip-turned",
    open: {
      loggedIn: true,
      address: "#gallery/0",
      context: { viewport: { width: 844, height: 390 } },
    },
    show: playClip,
  },
  {
    name: "live-view",
    open: { loggedIn: true, address: "#videos" },
    async show({ page }) {
      await button(page, "Play: Hall camera").tap();
      // The name of the picture tells the live view from a stored clip, which has "Recorded
      // Video".
      await page.getByRole("img", { name: "Live Video" }).waitFor();
    },
  },
  {
    name: "info-center",
    open: atHome,
    async show({ page, simulator }) {
      const house = simulator.house();
      const SentTime = "2026-05-04T08:00:00Z";
      // Offers are kept for each member, so all members get this one and the user who is logged in
      // is surely among them.
      for (const { offers } of house.hub.members) {
        offers.push({
          Id: 5,
          Title: "More cameras",
          Body: "Add two cameras at no cost.",
          SentTime,
        });
      }
      // These changes come in the same turn as the offers, before the scheduled poll runs, so the
      // app hears of all of them at once.
      house.changePlan("ending");
      house.setRepeaterOnline("Garage", false);
      house.change("Front door", { isTampered: true, hasLowBattery: true });
      await goTo(page, "#controlerrors");
      await text(page, "More cameras").waitFor();
      // Offers and faults of devices are separate entries, so one being visible doesn't prove that
      // the other is.
      await text(page, "is Tampered").waitFor();
    },
  },
  at("thermostat-account", "#controls/nest", "Town house"),
  control("outside-thermostat", "Basement", "Town house"),
  at("hd-camera-method", "#controls/add/ipCameraAddMethodSelection", "Add manually"),
  at("hd-camera-by-hand", "#controls/add/manualIpCamera", "UID"),
  {
    name: "hd-camera-search",
    open: {
      loggedIn: true,
      address: "#controls/add/findIpCamera",
      phone: {
        answers: {
          "ProvisionPlugin.searchCameras": [
            { cameraId: "LVHD0000000001A", cameraMac: "00:1B:44:11:3A:01" },
          ],
        },
      },
    },
    // The UID comes from the answer that the pretended phone gives to the search, so its text
    // proves that the result was taken in.
    show: ({ page }) => text(page, "UID: LVHD0000000001A").waitFor(),
  },
  {
    name: "hd-camera-scan",
    open: { loggedIn: true, address: "#controls/add/manualIpCamera", phone: {} },
    // The same address without a phone gives "hd-camera-by-hand". Only with the native shell is
    // there a frame for scanning.
    show: ({ page }) => page.locator(".qr-frame").waitFor(),
  },
  {
    name: "hd-camera-adding",
    open: { loggedIn: true, address: "#controls/add/manualIpCamera", phone: {} },
    async show({ page }) {
      await page.getByRole("textbox", { name: "UID" }).fill("LVHD0000000001A");
      await button(page, "Accept").tap();
      // This text belongs to a passing state, so nothing else is awaited after the tap.
      await text(page, "Connecting to HD camera").waitFor();
    },
  },
  hdCamera("networks", "findIpCameraWifiNetwork", "upstairs"),
  hdCamera("network", "findIpCameraWifiNetwork", "upstairs", {
    async show({ page }) {
      // The network whose name has "upstairs" is listed with a `security` other than 0, and the
      // next screen asks for its password.
      await button(page, /upstairs/).tap();
      await page.getByRole("textbox", { name: "Password" }).waitFor();
    },
  }),
  hdCamera("network-by-hand", "ipCameraWifiNetworkSettings", "Security mode", { detail: "/true" }),
  at("camera-network-security", "#controls/ipCameraWifiNetworkEncryptionSettings/4", "WPA2"),
  at("camera-network-band", "#controls/ipCameraWifiNetworkBandSettings/Bgn", "Bgn"),
  hdCamera("sd-card", "ipCameraSDCardSettings", "Format SD Card"),
  hdCamera("sd-card-missing", "ipCameraSDCardSettings", "find the SD card", { sdCardStatus: 5 }),
  at("sd-card-mode", "#controls/ipCameraSDCard/recordingMode", "Always"),
  at("sd-card-sensitivity", "#controls/ipCameraSDCard/sensitivityMode", "Medium"),
  at("info-center-filters", "#controlerrors/filters", "Moved to Cellular"),
  cloudCamera("cloud-camera", ""),
  cloudCamera("cloud-camera-stored", "Cloud", "/2026-05-04/10:25"),
  cloudCamera("cloud-camera-date", "CloudDate"),
  { name: "favorites", open: { loggedIn: true, address: "#shortcuts/detail" }, show: addFavorites },
  {
    name: "favorites-edit",
    open: { loggedIn: true, address: "#shortcuts/detail" },
    async show(app) {
      await addFavorites(app);
      await button(app.page, "EDIT").tap();
      // The button exists only because `addFavorites` has chosen "Leave home". The two steps have
      // to keep using the same name.
      await button(app.page, "Delete Leave home").tap();
    },
  },
  at("favorites-choice", "#shortcuts/detail", "Good night"),
  at("debug", "#debug", "Polling last update time"),
];
