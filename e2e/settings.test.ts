/*
 * Drives the settings screens in a browser against a simulated hub, and checks both what the page
 * shows and what reaches the simulator. A test opens its own app, finds rows by their text, and
 * reads `simulator.sent` or the state of the house to see the effect. Faults are added just before
 * the request they should refuse, and one fault refuses one request, so a retry succeeds. Page and
 * simulator change at different moments, so most checks wait or poll before they compare.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { findController, report } from "../simulator/zwave_network";
import type { DeviceRecord } from "../src/wire/devices";
import { type App, closeApps, closeBrowser, enterPin, nextPoll, openApp, tap } from "./support/app";

// The apps are closed after each test, so none inherits a page or a changed house, while the
// browser stays open until the last test has run.
afterEach(closeApps);
afterAll(closeBrowser);

/** Without animations there is only one screen at a time. */
const context = { reducedMotion: "reduce" } as const;
const open = (address = "#settings") => openApp({ loggedIn: true, address, context });
/** Returns the last match, since a screen that is sliding out may still show the same row. */
const row = (page: Page, name: string | RegExp) =>
  page.getByRole("listitem").filter({ hasText: name }).last();
const tapRow = (page: Page, name: string | RegExp) => row(page, name).click();
const back = (page: Page) => tap(page, "Back");
/**
 * Compares both lists in one step, so a failure shows the complaints and the errors together. It
 * sees only what was collected so far, so it belongs at the end of a test.
 */
const isSound = ({ simulator, errors }: App) =>
  expect([simulator.complaints, errors]).toEqual([[], []]);

test("a new setting shows at once, and the old one returns if the hub refuses it", async () => {
  const app = await open();
  const { page, simulator } = app;
  const { hub } = simulator.house();

  // The pattern ties the value to its label: a 30 in another row doesn't match.
  await row(page, /Delayed Arming\s*30/).waitFor();
  await tapRow(page, "Delayed Arming");
  await tapRow(page, "45");
  await row(page, /Delayed Arming\s*45/).waitFor();
  // The row can show 45 before the hub has stored it. Waiting for the hub here also keeps the
  // fault below from hitting this request instead of the next one.
  await expect.poll(() => hub.configuration(1)).toBe("45");
  simulator.faults.add({ refuse: 999 }, { on: "SetPanelConfigurations" });
  await tapRow(page, "Delayed Arming");
  await tapRow(page, "None");
  await page.getByText("There was an error").waitFor();
  // The row must return to 45, the last value that the hub accepted, and not to the 30 from the
  // start.
  await row(page, /Delayed Arming\s*45/).waitFor();

  await tapRow(page, "Language & Region");
  await tapRow(page, "Temperature");
  await tapRow(page, "Fahrenheit");
  await row(page, /Temperature\s*Fahrenheit/).waitFor();
  await tapRow(page, "Temperature");
  await tapRow(page, "Default Device");
  // The reading at the start of the row must be in the new unit as well: 69 °F is about 20.6 °C.
  await tapRow(page, /^\s*69º\s*Siren/);
  await row(page, /Default Device\s*Siren/).waitFor();
  // `toMatchObject` ignores further fields but compares the length of the list, so exactly two
  // requests may have been sent, one for the unit and one for the device.
  await expect
    .poll(() => simulator.sent("Panels/SetPanelData"))
    .toMatchObject([
      { temperatureSettings: { temperatureUnit: 1 }, panelGeneralSettings: { panelName: "Home" } },
      {
        temperatureSettings: {
          defaultTemperatureDevicePkId: simulator.house().device("Siren").PkId,
        },
      },
    ]);
  await expect
    .poll(() => simulator.house().hub.settings)
    .toMatchObject({
      TemperatureUnit: 1,
      DefaultTemperatureDevice: { Name: "Siren" },
    });
  isSound(app);
});

test("a half-typed hub name stays during an alarm, and is saved when the user goes back", async () => {
  const app = await open();
  const { page, simulator } = app;
  await tapRow(page, "Places (Hubs)");
  const names = () =>
    simulator.sent("Panels/SetPanelData").map((body) => body.panelGeneralSettings);
  const name = page.getByRole("textbox", { name: "Name" });
  // Uses real key presses, which go to whatever has the focus. Selecting everything first makes
  // the new text replace the old name.
  const type = async (text: string) => {
    await name.click();
    await page.keyboard.press("ControlOrMeta+A");
    await page.keyboard.type(text);
  };
  const house = simulator.house();
  const alarm = page.getByRole("alertdialog", { name: "Alert" });
  await type("Hou");
  house.alarm("intrusion", "Front door");
  await alarm.getByRole("button", { name: "Close" }).click();
  // Types on without clicking the field again. "Hou" and "se" become "House" only if both the text
  // and the focus survive the alarm.
  await page.keyboard.type("se");
  await page.goBack();
  // Exactly one request is expected, so the alarm must not have caused "Hou" to be sent.
  await expect.poll(names).toEqual([{ panelName: "House" }]);

  await page.goForward();
  await type("Hut");
  house.alarm("fire", "Front door");
  await alarm.getByRole("button", { name: "View" }).click();
  await page.getByRole("button", { name: "Disarm" }).first().waitFor();
  // The count below is read only once, so the field has to be gone first. Leaving through the
  // alarm must not save "Hut", which keeps the count at 1.
  await name.waitFor({ state: "detached" });
  expect(names()).toHaveLength(1);
  isSound(app);
});

test("a hub's name and time zone can be changed, and stay the same if that is refused", async () => {
  const app = await open();
  const { page, simulator } = app;
  const { hub } = simulator.house();
  await tapRow(page, "Places (Hubs)");
  const name = page.getByRole("textbox", { name: "Name" });
  await row(page, /Time Zone\s*London/).waitFor();
  await name.fill("Cottage");
  // Leaving the field is what submits the name. "Cottage" already belongs to another hub, so the
  // old name has to come back after the message.
  await name.blur();
  await page.getByText("Hub name must be unique").waitFor();
  await tap(page, "Close");
  await expect.poll(() => name.inputValue()).toBe("Home");
  await name.fill("House");
  await name.blur();
  await row(page, /Default place \(Hub\)\s*House/).waitFor();

  await tapRow(page, "Time Zone");
  // The country is picked first, since the zones to choose from depend on it.
  const move = async (zone: string) => {
    await tapRow(page, "Country");
    await tapRow(page, "United States");
    await row(page, /Country\s*United States/).waitFor();
    await tapRow(page, "Time Zone");
    await tapRow(page, zone);
  };
  simulator.faults.add({ refuse: 999 }, { on: "SetPanelData" });
  await move("Chicago");
  // The refusal undoes the country along with the zone, so both rows are back at their old values
  // before the second attempt.
  await row(page, /Country\s*United Kingdom/).waitFor();
  await row(page, /Time Zone\s*London/).waitFor();
  await move("New York");
  await row(page, /Time Zone\s*New York/).waitFor();
  await expect
    .poll(() => hub)
    .toMatchObject({
      name: "House",
      settings: { TimeZone: { TimeZoneId: 3, CountryCode: "US" } },
    });
  await back(page);
  await row(page, /Time Zone\s*New York/).waitFor();
  isSound(app);
});

test("another hub can be made the default and opened, but the only master of a hub can't leave that hub", async () => {
  const app = await open("#settings/places");
  const { page, simulator } = app;
  await tapRow(page, "Default place");
  await tapRow(page, "Cottage");
  await row(page, /Default place \(Hub\)\s*Cottage/).waitFor();
  await row(page, /Places\s*Home/).waitFor();
  await tapRow(page, /Places\s*Home/);
  // The anchors matter: without them the pattern would also match "Delete Home", the button of the
  // next step.
  await tap(page, /^Delete$/);
  await tap(page, "Delete Home");
  await row(page, "Home").getByRole("button", { name: "Delete", exact: true }).click();
  await page.getByText("You are currently the only Master user").waitFor();
  await tap(page, "OK");
  // While the list is being edited, a tap on a place doesn't open it.
  await tapRow(page, "Cottage");
  await tap(page, "Done");
  await tapRow(page, "Cottage");
  await page.waitForURL(/#dashboard/);
  await page.getByRole("heading", { name: "Cottage" }).waitFor();
  // One request is expected, from choosing the default. Opening Cottage afterwards must not send
  // another.
  expect(simulator.sent("panels/SetDefaultPanel")).toMatchObject([{ panelId: "1002" }]);
  isSound(app);
});

test("mobile data settings are picked or typed, and sent to the SIM card", async () => {
  // Without a country there are no operators to choose from.
  const app = await open("#settings/places/apnSettings/OperatorList");
  const { page, simulator } = app;
  await tapRow(page, "Operator");
  await page.getByText("Select a country before").waitFor();
  await tap(page, "Cancel");
  await tapRow(page, "Country");
  await tapRow(page, "Austria");
  await tapRow(page, "Operator");
  await tapRow(page, "ABroadband");
  const field = (name: string) => page.getByRole("textbox", { name });
  // Picking the operator fills in the name of its access point.
  await expect.poll(() => field("APN Name").inputValue()).toBe("mdata.com");
  await field("APN User").fill("anna");
  await field("APN Name").fill("own.net");
  await field("SIM").fill("43 660");
  // Another access point name clears the user, so "anna" is gone once "own.net" is entered.
  expect(await field("APN User").inputValue()).toBe("");
  await tap(page, "Send SMS to Hub");
  await page.getByText("must be numeric").waitFor();
  await tap(page, "OK");
  // Blanks around the number are dropped, which makes this "43660", while the blank inside "43
  // 660" was refused above.
  await field("SIM").fill(" 43660 ");
  simulator.faults.add({ refuse: 999 }, { on: "SetPanelApn" });
  await tap(page, "Send SMS to Hub");
  await page.getByText("APN was not sent to Hub").waitFor();
  await tap(page, "OK");
  await field("APN User").fill(" box ");
  await field("APN Password").fill(" own-pass");
  // A blank makes no other access point, so its user and password stay.
  await field("APN Name").fill("own.net ");
  await tap(page, "Send SMS to Hub");
  await page.getByText("Processing in the Hub").waitFor();
  // The number that wasn't numeric led to no request, so there are two. The user is trimmed from "
  // box " to "box", but the password keeps its leading blank.
  expect(simulator.sent("Panels/SetPanelApn")).toMatchObject([
    { phoneNumber: "43660", apnAddress: "own.net", apnUser: "", apnPassword: "" },
    { phoneNumber: "43660", apnAddress: "own.net", apnUser: "box", apnPassword: " own-pass" },
  ]);
  isSound(app);
});

test("the Z-Wave network can be updated, and its controller reset to factory settings", async () => {
  const app = await open("#settings/zwave");
  const { page, simulator } = app;
  await tap(page, "Network Update");
  await page.getByText("Rediscovering Network Done").waitFor();
  await tap(page, "OK");

  const { hub } = simulator.house();
  const device = simulator.house().device("Dining table");
  // This update ends only with the report below.
  hub.stepTime = 1000;
  await tap(page, "Network Update");
  await page.getByRole("dialog").waitFor();
  // Reports in the controller's place that the update is done and that one device failed, which is
  // what "MORE INFO" then lists.
  report(hub, findController(hub, hub.id) as DeviceRecord, {
    NETWORK_UPDATE_STATUS: "Done",
    NETWORK_UPDATE_STATUS_FAILED_DEVICES: `${device.Id}`,
  });
  await tap(page, "MORE INFO");
  await row(page, "Dining table").waitFor();
  // `count` doesn't wait, so it is read only after the expected row has appeared.
  expect(await page.locator(".list li").count()).toBe(1);
  await back(page);

  simulator.faults.add({ refuse: 999 }, { on: "ResetDongleToFactory" });
  // The single fault is used up in the first round, so the same steps fail once and then succeed.
  for (const result of ["Factory settings failed", "Factory settings set successfully"]) {
    await tap(page, "Reset to Factory");
    await tap(page, "OK");
    await page.getByText(result).waitFor();
    await page.getByRole("alertdialog").getByRole("button").click();
  }

  await tap(page, "Unpair Z-Wave Devices");
  await page.getByText("Press the pairing button").waitFor();
  expect(simulator.sent("RemoveDevice")).toMatchObject([{ panelId: 1001 }]);
  isSound(app);
});

test("the app reloads in its new language once the user has closed a message about a refused setting", async () => {
  const app = await open("#settings/language");
  const { page, simulator } = app;
  await tapRow(page, "App");
  await tapRow(page, "Dansk");
  await row(page, /App\s*Dansk/).waitFor();
  await tapRow(page, "Notification");
  await tapRow(page, "Deutsch");
  await row(page, /Notification\s*Deutsch/).waitFor();
  simulator.faults.add({ refuse: 999 }, { on: "ModifyUser" });
  await tap(page, "OK");
  await page.getByRole("alertdialog").waitFor();
  // Starts listening before the click, since the page could otherwise load unnoticed. Awaiting it
  // here would block, because only the click causes the reload.
  const isLoaded = page.waitForEvent("load");
  await page.getByRole("alertdialog").getByRole("button").click();
  await isLoaded;
  // The refused request concerned the notification language. The app's own language is kept in the
  // browser and has to change all the same.
  expect(await page.evaluate(() => localStorage.getItem("app-locale"))).toBe("da");
  await enterPin(page);
  await page.getByText("Frakoblet").first().waitFor();
  expect(simulator.sent("Panels/ModifyUser")).toMatchObject([{ newLanguageCode: 2 }]);
  isSound(app);
});

test("the question mark of a Hebrew question is at the left end of the line", async () => {
  const { page } = await openApp({
    loggedIn: true,
    address: "#users/approveDeleteUser&2",
    context: { locale: "he-IL" },
  });
  const question = page.getByRole("heading", { name: /\?$/ });
  // Measures in the page the left edges of the heading, of its first letter and of its question
  // mark. Only the heading's first text node is searched, so it has to contain the whole question.
  const [line = 0, first = 0, mark = 0] = await question.evaluate((heading) => {
    const text = document.createTreeWalker(heading, NodeFilter.SHOW_TEXT).nextNode() as Text;
    const words = text.data.trim();
    // A range around a single character gives the box of that character, which no element would
    // provide.
    const find = (letter: string) => {
      const range = document.createRange();
      range.setStart(text, text.data.indexOf(letter));
      range.setEnd(text, text.data.indexOf(letter) + 1);
      return range.getBoundingClientRect().left;
    };
    return [heading.getBoundingClientRect().left, find(words.charAt(0)), find("?")];
  });
  // With 0 digits the two edges may differ by less than half a pixel: 16 and 16.4 pass, 16 and
  // 16.6 don't.
  expect(mark).toBeCloseTo(line, 0);
  expect(mark).toBeLessThan(first);
});

test('"Add new place" logs the user out before the registration begins, but only after a question', async () => {
  const app = await open("#settings/places");
  const { page, simulator } = app;
  await tapRow(page, "Add new place");
  await page.getByText("You will be logged out.").waitFor();
  await tap(page, "Cancel");
  // Gives a logout that was wrongly started time to show before the check that nothing has
  // happened.
  await nextPoll(app);
  expect([new URL(page.url()).hash, simulator.sent("SetPushToken")]).toEqual([
    "#settings/places",
    [],
  ]);
  await tapRow(page, "Add new place");
  await tap(page, "OK");
  await page.waitForURL(/#ftrStepOne$/);
  await expect.poll(() => simulator.sent("SetPushToken").length).toBe(1);
  // A missing entry counts as an empty text and passes too, since it holds no login either.
  expect(await page.evaluate(() => localStorage.getItem("persistent:data") ?? "")).not.toContain(
    "logged",
  );
  isSound(app);
});

test("an action on the Z-Wave network is sent to the extender that the user has chosen", async () => {
  const app = await open("#settings/zwave");
  const { page, simulator } = app;
  const house = simulator.house();
  const own = house.device("Garage").panelState?.PanelId ?? 0;
  const controller = house.hub.findNumbered(house.hub.id, 116, 0);
  if (!controller) throw new Error("The house has no Z-Wave controller");
  // Adds a second controller that belongs to the extender, so the app has to ask which one is
  // meant. The deep copy keeps later changes to one from reaching the other.
  house.hub.devices.push({ ...structuredClone(controller), PkId: 9001, PanelId: own });
  // The app learns of the added controller only from the hub's answer to a poll.
  await nextPoll(app);
  await tap(page, "Reset to Factory");
  await tap(page, "OK");
  await tapRow(page, "Garage");
  await page.getByText("Factory settings set successfully").waitFor();
  await tap(page, "OK");
  await tap(page, "Unpair Z-Wave Devices");
  await tapRow(page, "Garage");
  await page.getByText("Press the pairing button").waitFor();
  // The chosen extender's number is sent as text, whereas the unpairing without a choice sends the
  // number 1001.
  expect(simulator.sent("ResetDongleToFactory")).toMatchObject([{ panelId: String(own) }]);
  expect(simulator.sent("RemoveDevice")).toMatchObject([{ panelId: String(own) }]);
  isSound(app);
});
