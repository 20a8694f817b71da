/*
 * Runs the settings services against a simulator that stands in for the server behind `fetch`.
 * Tests call a service, read what the app shows before and after the answer, and compare the body
 * of the last request. Some then hand the hub's state back through `updateData` or polling, to see
 * whether the shown value survives. The services are shared by all tests, so the first
 * `beforeEach` sets up session, settings and popups anew. Time is fake and moves when a test
 * advances it.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { hubsService } from "@/services/hub/hubs_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { dataHandler } from "@/services/polling/data_handler";
import { updateAgent } from "@/services/polling/update_agent";
import { ftrManager } from "@/services/registration/ftr_manager";
import { errorManager } from "@/services/requests/error_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import { loginRecord } from "@/services/session/login_record";
import type { PanelInfo, PanelSettings } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import { sendConfirmationEmail } from "./email_confirmation";
import { generalService } from "./general_service";
import { hubPlace } from "./hub_place";
import {
  getAPN,
  getPanelAPN,
  sendSMSToHub,
  setAPNCountry,
  setAPNOperatorWithData,
} from "./mobile_data";
import { acceptEula, getEula, getEulaSection } from "./terms";
import { getTmpData, setTempData } from "./zwave_network";

const account = { userName: "demo@example.com", password };
/**
 * The mocked `getFtrData` returns this. The registration row of the last table expects its serial
 * number, address and name in the request.
 */
const wizard = { panelSerialNumber: "NEWHUB01", userName: "new@example.com", name: "Nia" };
let simulator: Simulator;
let popups: string[] = [];

// Subscribed once for all tests. The callback looks up the variable at each call, so it fills the
// new array that `beforeEach` assigns.
PubSubService.subscribe("openPopup", ({ popupName }) => popups.push(popupName));
dataHandler.connect({ configurations: panelConfigurationsService, hubSettings: panelSettings });
dataHandler.start();

/**
 * The body of the latest request, or undefined if there was none. A further request hides the one
 * before it, so read this right after the call under test.
 */
const sent = () => simulator.requests.at(-1)?.body;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  vi.spyOn(ftrManager, "getFtrData").mockReturnValue(wizard);
  dataModel.session.set({ username: account.userName, password, panelId: 1001 });
  const Value = simulator.house().hub.settings as PanelSettings;
  // A copy, so that a change shown in the app can't reach the simulator's own object and look as
  // if the hub had stored it.
  panelSettings.set({ Value: structuredClone(Value) });
  panelSettings.setCurrentPanelName("Home");
  popups = [];
  // Vitest runs the returned function after each test. A test therefore also fails if the
  // simulator has complained about anything, even when its own checks pass.
  return () => {
    expect(simulator.complaints).toEqual([]);
    vi.useRealTimers();
  };
});

describe("settings of the hub", () => {
  // Each row gives the value before and after the change in `values`. `change` is a function, so
  // nothing is sent until a test calls it.
  const changes = [
    {
      what: "the temperature unit",
      change: () => generalService.setPanelDataTemperature({ unit: 1 }),
      read: () => panelSettings.get("Value")?.TemperatureUnit,
      values: [0, 1],
    },
    {
      what: "the exit delay",
      change: () => generalService.exitDelay("60"),
      read: () => panelConfigurationsService.getExitDelayTime(),
      values: [30, 60],
    },
    {
      what: "the access code",
      change: () => generalService.accessCode("0000"),
      read: () => panelConfigurationsService.getAccessCode(),
      values: ["000000", "0000"],
    },
    {
      what: "the time zone",
      change: () => generalService.setPanelDataTimeZone(2),
      read: () => hubPlace.getTimeZoneId(),
      values: [1, 2],
    },
  ];
  const named = changes.map((row) => [row.what, row] as const);

  beforeEach(() => {
    // The start values that the rows above count on: 30 seconds and the code "000000".
    panelConfigurationsService.set({ 0: true, 1: 30, 3: "000000" });
  });

  test.each(named)("a change of %s is shown at once and sent to the hub", async (_what, row) => {
    const { change, read, values } = row;
    const done = change();
    // Nothing has been awaited yet, so this sees what the call did synchronously, before any
    // answer.
    expect(read()).toBe(values[1]);
    await done;
    expect(read()).toBe(values[1]);
    const { settings, configurations, name } = simulator.house().hub;
    // Feeds back what the simulated hub has stored. If the request had carried a wrong value, it
    // would replace the shown one here. The name is checked as well, because the server stores it
    // with every change and a request without the present name could lose it.
    panelSettings.updateData(undefined, structuredClone(settings));
    panelConfigurationsService.updateData(configurations);
    expect([read(), name]).toEqual([values[1], "Home"]);
  });

  test.each(named)(
    "a change of %s is undone if the hub refuses it or doesn't answer",
    async (_what, row) => {
      const { change, read, values } = row;
      // One fault is an answer that refuses, the other a failed request. The second round can
      // start from `values[0]` because the first one was undone.
      for (const fault of [{ refuse: 3 }, { status: 500 }]) {
        simulator.faults.add(fault);
        await change();
        expect(read()).toBe(values[0]);
        vi.advanceTimersByTime(1000);
      }
    },
  );

  test.each(named)(
    "a change of %s stays on show until a hub that reports late has reported it",
    async (_what, { change, read, values }) => {
      const home = simulator.house();
      // The hub starts with the same values as the app, so its late reports carry the old ones,
      // and these mustn't replace the new value on show.
      home.hub.configurations = [
        { type: 0, value: true },
        { type: 1, value: 30 },
        { type: 3, value: "000000" },
      ];
      home.reportLate(5);
      updateAgent.initPolling(simulator.handle("systemstatus/getState", account) as PollingReply);
      await change();
      // Checks after every second and not just at the end, since a short return to the old value
      // would otherwise go unnoticed.
      for (let seconds = 0; seconds < 10; seconds += 1) {
        await vi.advanceTimersByTimeAsync(1000);
        expect(read()).toBe(values[1]);
      }
      // The agent is shared, so its polling mustn't run on into the next test.
      updateAgent.stopPolling();
    },
  );

  test("the default hub changes at once, and changes back if the request fails", async () => {
    await hubsService.recoverData();
    const done = generalService.setDefaultPanel(1002);
    expect(hubsService.getDefaultPanelId()).toBe("1002");
    await done;
    expect(hubsService.getDefaultPanelId()).toBe("1002");
    // The default hub is not the current one: the app still shows the hub it was in.
    expect(panelSettings.getCurrentPanelName()).toBe("Home");
    simulator.faults.add({ status: 500 });
    await generalService.setDefaultPanel(1001);
    // Goes back to the default from before this call, which is 1002 from the first change.
    expect(hubsService.getDefaultPanelId()).toBe("1002");
  });

  test.each([
    ["an exit delay stays on if the hub refuses to switch it off", true, "none"],
    ["an exit delay stays off if the hub refuses to switch it on", false, "60"],
  ])("%s", async (_title, isEnabled, value) => {
    panelConfigurationsService.setEnableExitDelay(isEnabled);
    simulator.faults.add({ refuse: 3 });
    const done = generalService.exitDelay(value);
    expect(panelConfigurationsService.isExitDelayEnable()).toBe(!isEnabled);
    await done;
    expect(panelConfigurationsService.isExitDelayEnable()).toBe(isEnabled);
    // Both rows end at 30. "none" keeps the present seconds, while "60" shows 60 first and is then
    // undone.
    expect(panelConfigurationsService.getExitDelayTime()).toBe(30);
  });

  // The last two columns are the unit and time zone expected in the request. In the first row,
  // unit 1 is the user's choice and zone 2 comes from the other phone; in the second, unit 0 is
  // the hub's and zone 3 is chosen.
  test.each([
    ["temperature unit", () => generalService.setPanelDataTemperature({ unit: 1 }), 1, 2],
    ["time zone", () => generalService.setPanelDataTimeZone(3), 0, 3],
  ])(
    "a new %s doesn't undo what another phone has changed during a pause",
    async (_what, change, temperatureUnit, timeZoneId) => {
      const read = () => {
        const { TemperatureUnit, TimeZone } = panelSettings.get("Value") as PanelSettings;
        return [TemperatureUnit, TimeZone.TimeZoneId];
      };
      // Stopping an agent that was polling brings about the pause. A change made now is shown, but
      // its request waits for the first poll.
      updateAgent.agentModel.set({ polling: true });
      updateAgent.stopPolling();
      const before = read();
      const done = change();
      expect(read()).not.toEqual(before);
      const polled = structuredClone(simulator.house().hub.settings) as PanelSettings;
      polled.TimeZone.TimeZoneId = 2;
      polled.DefaultTemperatureDevice = { Id: 7, Type: 5, Name: "Siren", PkId: 77 };
      panelSettings.updateData({ PanelId: 1001, Name: "Villa" } as PanelInfo, polled);
      // Comes after the polled data is in, because the waiting change builds its request from the
      // settings once the agent has caught up.
      updateAgent.agentModel.set({ isBehind: false });
      await vi.advanceTimersByTimeAsync(1000);
      await done;
      expect(sent()).toMatchObject({
        temperatureSettings: { temperatureUnit, defaultTemperatureDeviceId: 7 },
        timeZoneSettings: { timeZoneId },
        panelGeneralSettings: { panelName: "Villa" },
      });
      expect(read()).toEqual([temperatureUnit, timeZoneId]);
    },
  );

  // Unit 2 is neither Celsius nor Fahrenheit. It just has to differ from the first choice, so that
  // both rows can share one check.
  test.each([
    ["temperature units", (unit: number) => generalService.setPanelDataTemperature({ unit })],
    ["time zones", (id: number) => generalService.setPanelDataTimeZone(id)],
  ])("of two %s chosen just after a pause, only the last one is sent", async (_what, choose) => {
    updateAgent.agentModel.set({ polling: true });
    updateAgent.stopPolling();
    const first = choose(1);
    // The second choice comes at 1950 ms and the pause ends at 2025 ms. The two have waited for
    // very different times and must still lead to a single request.
    await vi.advanceTimersByTimeAsync(1950);
    const last = choose(2);
    await vi.advanceTimersByTimeAsync(75);
    updateAgent.agentModel.set({ isBehind: false });
    await vi.advanceTimersByTimeAsync(1000);
    // The first call has to settle, too, although it sends nothing.
    await Promise.all([first, last]);
    expect(simulator.sent("SetPanelData")).toHaveLength(1);
    expect(JSON.stringify(sent())).toMatch(/"(temperatureUnit|timeZoneId)":2/);
  });

  test("changing the time zone doesn't change the temperature unit, even if polls leave out the unit", async () => {
    const { TemperatureUnit: _unit, ...polled } = structuredClone(simulator.house().hub.settings);
    panelSettings.setTemperature(1);
    // A poll without a unit must leave the 1 set above in place.
    panelSettings.updateData(undefined, structuredClone(polled) as PanelSettings);
    await generalService.setPanelDataTimeZone(2);
    expect(sent()).toMatchObject({ temperatureSettings: { temperatureUnit: 1 } });

    panelSettings.setPanelSettingsData();
    panelSettings.updateData(undefined, structuredClone(polled) as PanelSettings);
    vi.advanceTimersByTime(1000);
    await generalService.setPanelDataTimeZone(1);
    // With no unit known, the request leaves the temperature out. Sending the 0 that
    // `readTemperature` falls back to would switch the hub to Celsius.
    expect(sent()).not.toHaveProperty("temperatureSettings");
  });

  test("a hub can't be given the name of another hub, and a message says so", async () => {
    // The simulator accepts "House" and refuses "Cottage" as a duplicate, so the second round
    // returns to "House" and opens the one popup.
    for (const [name, shown] of [
      ["House", "House"],
      ["Cottage", "House"],
    ] as const) {
      const done = generalService.changePanelName(name);
      expect(panelSettings.getCurrentPanelName()).toBe(name);
      await done;
      expect(panelSettings.getCurrentPanelName()).toBe(shown);
    }
    expect(popups).toEqual(["message"]);
  });
});

test("mobile data settings are cleared when the user chooses another country or another hub", async () => {
  expect(getAPN()).toBeUndefined();
  setAPNCountry("Austria");
  setAPNOperatorWithData("Acme", { APN: "acme.net", User_name: "web" });
  // Choosing the same country again must keep the operator's data, which the request below still
  // contains.
  setAPNCountry("Austria");
  await sendSMSToHub("+43123");
  expect(sent()).toMatchObject({ apnAddress: "acme.net", apnUser: "web", apnPassword: "" });
  setAPNCountry("Germany");
  // `toEqual` ignores keys whose value is undefined, so the empty `sim` and `serial` don't matter.
  expect(getPanelAPN()).toEqual({ Country: "Germany" });
  // What was typed for a new hub before a login isn't used for the next hub.
  dataModel.session.set("panelId", 4711);
  expect(getPanelAPN()).toEqual({});
});

test("the request to leave a hub has the hub's number as a text", async () => {
  await generalService.RemovePanel(1002);
  expect(sent()).toEqual({ panelId: "1002", ...account });
});

test("leaving a hub again, after a lost answer, doesn't end the session", async () => {
  const refused = vi.fn();
  errorManager.on("error:allErrors", refused);
  // The code is listed in `doNotThrowErrorIn`, so the listener for errors mustn't hear of it.
  simulator.faults.add({ refuse: codes.errors.NoAssociatedPanel });
  await generalService.RemovePanel(1002);
  expect(refused).not.toHaveBeenCalled();
});

test("a late answer doesn't replace a country that the user has just chosen", async () => {
  const answer = simulator.faults.hold("GetTimeZones");
  const loading = hubPlace.loadTimeZoneNames();
  // Moves no time, but lets pending promises run, so that loading gets as far as the held request.
  await vi.advanceTimersByTimeAsync(0);
  hubPlace.chooseCountry({ id: 2, name: "Germany", code: "DE" });
  answer();
  await loading;
  expect(hubPlace.getCountryName()).toBe("Germany");
  // Ends the choice of a country, which would otherwise stay in the shared `hubPlace` and keep
  // later tests from following the hub.
  endHub();
});

test("settings that were chosen but not sent are cleared by a hub switch and by a logout", () => {
  const begin = () => {
    setTempData({ pendingAction: "resetToFactory" });
    setAPNCountry("Austria");
    hubPlace.chooseCountry({ id: 2, name: "Germany", code: "DE" });
  };
  const left = () => [getTmpData(), getPanelAPN(), hubPlace.getCountryName()];
  begin();
  endHub();
  expect(left()).toEqual([{}, {}, undefined]);
  // Chosen anew, since the hub switch has cleared everything and the logout would have nothing
  // left to prove.
  begin();
  endSession();
  expect(left()).toEqual([{}, {}, undefined]);
});

describe("the terms", () => {
  const section = (
    type: number | string,
    title = `T${type}`,
    url = `https://legal.example/${type}`,
  ) => ({ type, title, summary: `S${type}`, url }) as never;
  // Replaces the simulator with a fixed answer. The next `beforeEach` puts the simulator back.
  const answer = (eulaSections: unknown[] | null) =>
    vi.stubGlobal("fetch", async () => new Response(JSON.stringify({ Response: 0, eulaSections })));

  test("links in the terms that don't lead to a web address are left out", async () => {
    const further = [section("4"), section(3, ""), section(9), section(3, "T3", "javascript:x()")];
    answer([
      section("0"),
      section(1),
      section(2, "T2", "file:///etc"),
      section(0, "no"),
      ...further,
    ]);
    expect(await getEula()).toBe(true);
    const [terms, privacy, others] = getEulaSection() ?? [];
    expect(terms).toMatchObject({ eulaTitle: "T0", eulaUrl: "https://legal.example/0" });
    expect(privacy).toEqual({ privacyTitle: "T2", privacySummary: "S2", privacyUrl: "" });
    // The section with the script link stays, but its address is empty. The untitled section and
    // the one of type 9 don't appear.
    expect(others).toMatchObject([
      { getId: 1, sectionIcon: "icon-user_privacy", url: "https://legal.example/4" },
      { getId: 2, sectionIcon: "icon-eula", url: "" },
    ]);

    vi.advanceTimersByTime(1000);
    answer([section(0), section(2)]);
    expect(await getEula()).toBe(false);
    vi.advanceTimersByTime(1000);
    answer(null);
    expect(await getEula()).toBe(false);
    // The very same object as before: a failed load keeps the terms that were loaded earlier.
    expect(getEulaSection()?.[0]).toBe(terms);
    expect(popups).toEqual(["message", "message"]);
  });

  test("the user can accept the terms during the login, before the session has begun", async () => {
    // Without a session, the account in the request has to come from `loginRecord`.
    dataModel.session.clear();
    const login = { panelId: 1003, userName: "terms@example.com", password };
    loginRecord.set({ email: login.userName, password, panelId: login.panelId });
    await acceptEula();
    expect(sent()).toEqual(login);
    expect(simulator.account(login.userName).readTerms).toBe(true);
    endSession();
    expect(loginRecord.getAccount().password).toBe("");
  });
});

// Each row has a title, the arguments and the exact body expected. In the last row the given
// address is ignored, and the language is empty because the wizard's data has none.
test.each([
  ["a user can request a confirmation e-mail for their own address", [], { userData: account }],
  [
    "a user can request a confirmation e-mail for another user of the hub",
    [false, "pat@example.com"],
    { userPanelData: { ...account, panelId: 1001, userEmail: "pat@example.com" } },
  ],
  [
    "during a registration, the confirmation e-mail goes to the new owner's address",
    [true, "ignored@example.com"],
    {
      panelData: {
        panelSerial: "NEWHUB01",
        userEmail: "new@example.com",
        userName: "Nia",
        languageCode: "",
      },
    },
  ],
] as [string, [boolean?, string?], object][])("%s", async (_title, call, body) => {
  await sendConfirmationEmail(...call);
  expect(sent()).toEqual(body);
});
