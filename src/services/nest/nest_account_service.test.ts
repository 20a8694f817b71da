/*
 * Signs in to Nest, chooses a home and disconnects, with pretend device plugins and a simulated
 * house in place of the phone and the server. `signIn` stops where the plugin has been asked for a
 * token, and the test then answers with `ok` or `fail`. Results are read from what the functions
 * return, from the requests that the simulator has recorded and from the messages in `told`. The
 * service learns of the house's state when a test calls `poll`. The token kept on the phone
 * outlives a single call, so it is deleted before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { playDevicePlugins } from "@/platform/device_plugins";
import { loadSecret } from "@/platform/secrets";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { pretendPlugins } from "@/testing/pretend_plugins";
import { useSimulatedHouse } from "@/testing/simulated_house";
import {
  connectToNestAccount,
  disconnectFromNestAccount,
  selectNestHome,
} from "./nest_account_service";
import { forgetToken, keepToken, startTokenCare } from "./nest_token";

const { errors } = codes;
/**
 * Nothing keeps the controller, so this signal can't be aborted during a test.
 */
const staying = new AbortController().signal;
const told: string[] = [];
const house = useSimulatedHouse();
let plugins: ReturnType<typeof pretendPlugins>;

PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(String(options?.modelParams.message));
});
startTokenCare();

beforeEach(async () => {
  dataModel.session.set({ panelId: "1002" });
  externalPartyAccountsService.clearData();
  plugins = pretendPlugins();
  // Empties the array in place, since the subscription above keeps adding to this same one.
  told.length = 0;
  // A token left by an earlier test would be sent at once, and `signIn` would wait in vain for the
  // plugin to be called.
  await forgetToken();
});
afterEach(() => playDevicePlugins(undefined));

const poll = () =>
  externalPartyAccountsService.updateData(
    structuredClone(house.simulator.house("Cottage").hub.externalParties),
  );
const sentTypes = () =>
  house.simulator
    .sent("ExternalPartyConnect")
    .map(
      ({ ExternalPartyConnectDetails: details }) =>
        (details as { ExternalPartyConnectType: string }).ExternalPartyConnectType,
    );

/**
 * `outcome` is handed over unawaited, because it can't settle before the test has answered the
 * plugin. It has to be wrapped in an object: an async function that returned the promise itself
 * would wait for it.
 */
async function signIn() {
  const outcome = connectToNestAccount(staying);
  const call = await plugins.call("obtainAccessToken");
  return { outcome, ...call };
}

test("after the sign-in, the Nest home that the user chooses is connected only once a poll shows it", async () => {
  const { outcome, data, ok } = await signIn();
  expect(data).toEqual([
    "https://thermostats.example/login",
    "https://thermostats.example/token",
    "authorization_code",
    "simulated-client",
    "simulated-secret",
    "https://thermostats.example/done",
  ]);
  ok({ token: "T", expiresIn: 60 });
  const signedIn = await outcome;
  expect(signedIn).toMatchObject({ homes: [{ NestId: "home-1" }, { NestId: "home-2" }] });

  const [town, lake] = (signedIn as { homes: never[] }).homes;
  const connected = vi.fn();
  void selectNestHome(town as never, staying).then(connected);
  await vi.waitFor(() => expect(sentTypes()).toEqual(["NestToken", "NestHome"]));
  // Both requests have been sent, but no poll has run in these 29 seconds, so the choice must
  // still be open.
  await vi.advanceTimersByTimeAsync(29_000);
  expect(connected).not.toHaveBeenCalled();
  poll();
  await vi.waitFor(() => expect(connected).toHaveBeenCalledWith({ hasThermostats: true }));

  expect(await disconnectFromNestAccount()).toBe(true);
  // Brings the state after the disconnection to the service before the second home is chosen.
  poll();
  const other = selectNestHome(lake as never, staying);
  await vi.advanceTimersByTimeAsync(100_000);
  await other;
  expect(told).toEqual(["Nest device does not exist"]);
});

test("a Nest home that polls have already shown is connected as soon as the server replies", async () => {
  house.simulator.house("Cottage").hub.externalParties.Nest = {
    Home: { NestName: "Town house", AwayState: "Home" },
  };
  // Runs before the choice, so the service already knows "Town house" and the call below ends
  // without another poll.
  poll();
  const home = { NestId: "home-1", NestName: "Town house" };
  expect(await selectNestHome(home, staying)).toEqual({ hasThermostats: true });
});

test("if no poll shows the chosen Nest home in time, a message with error code 4 says so", async () => {
  house.simulator.house("Cottage").hub.externalParties.Nest = {};
  const home = { NestId: "home-2", NestName: "Lake house" };
  const selected = selectNestHome(home, staying);
  await vi.waitFor(() => expect(sentTypes()).toEqual(["NestHome"]));
  // Each try moves the clock on by 30 seconds until the message is there, so the test doesn't
  // depend on the exact time limit. `poll` isn't called at all.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(30_000);
    expect(told).toEqual([expect.stringContaining("(4)")]);
  });
  expect(await selected).toBeUndefined();
});

test.each([
  ["a sign-in that the user cancels shows no message", "canceled", []],
  [
    "a sign-in that lacks parameters shows a message with error code 6",
    "missing_params",
    [expect.stringContaining("(6)")],
  ],
  [
    "a sign-in that ends with an exception shows that it has expired",
    "exception",
    ["Authentication with Nest expired"],
  ],
  [
    "a sign-in that fails for an unknown reason shows that there was trouble connecting",
    "anything",
    [expect.stringContaining("Trouble connecting")],
  ],
])("%s", async (_title, reason, messages) => {
  const { outcome, fail } = await signIn();
  fail(reason);
  // `outcome` is undefined in each row, so a caller can't tell a cancelled sign-in from a failed
  // one. Only the messages differ.
  expect([await outcome, told]).toEqual([undefined, messages]);
});

test("if the server can't be reached, the phone keeps the token of the Nest sign-in until a hub switch or logout", async () => {
  const { outcome, ok } = await signIn();
  // Three failures are just enough: the message appears after the third request, as the count
  // below shows.
  house.simulator.faults.add({ status: 503 }, { on: "ExternalPartyConnect", times: 3 });
  ok({ token: "T", expiresIn: 60 });
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(1000);
    expect(told).toEqual(["Authentication with Nest failed"]);
  });
  expect([await outcome, sentTypes().length]).toEqual([undefined, 3]);
  expect(await loadSecret("nestData")).toBeTruthy();

  // The next attempt sends the stored token again. If that has expired, the user signs in anew.
  house.simulator.faults.add({ refuse: errors.ExternalAuthTokenExpired });
  house.simulator.house("Cottage").hub.externalParties.Nest = undefined;
  // Clears the record, so that the call of the first sign-in can't be taken for that of the
  // second.
  plugins.calls.length = 0;
  await vi.advanceTimersByTimeAsync(1000);
  const again = await signIn();
  // The fourth request is the one with the stored token. Its refusal adds no message, so `told`
  // still holds only the one from before.
  expect([sentTypes().length, told.length]).toEqual([4, 1]);
  house.simulator.faults.add({ refuse: errors.ExternalServerUnavailable });
  again.ok({ token: "T2", expiresIn: 60 });
  await again.outcome;
  // This refusal says that the server is unavailable, not that the token has expired, so a token
  // stays on the phone.
  expect(await loadSecret("nestData")).toBeTruthy();
  endHub();
  await vi.waitFor(async () => expect(await loadSecret("nestData")).toBeUndefined());
});

test("the next sign-in sends the token that was kept on the phone, and then deletes it there", async () => {
  const kept = { token: "T", expiresIn: 60, receivedTime: "2026-05-04T08:00:00Z" };
  await keepToken(kept);
  expect(await connectToNestAccount(staying)).toMatchObject({ homes: [{}, {}] });
  // The plugin isn't called at all: the kept token takes the place of the sign-in, and one request
  // is enough to get the homes.
  expect([plugins.calls, sentTypes()]).toEqual([[], ["NestToken"]]);
  await vi.waitFor(async () => expect(await loadSecret("nestData")).toBeUndefined());
});

test.each([
  ["deletes the last user's, if the app was closed in the middle of their logout", true],
  ["keeps the user's own, if they are still logged in", false],
])("a start of the app with a Nest token on the phone %s", async (_what, hasLoggedIn) => {
  await keepToken({ token: "T", expiresIn: 60, receivedTime: "2026-05-04T08:00:00Z" });
  pincodeService.setNavigatedFromLogin(hasLoggedIn);
  startTokenCare();
  // True in the table means that the token has to be gone after the start, hence the negation.
  expect(Boolean(await loadSecret("nestData"))).toBe(!hasLoggedIn);
  // The service is shared by all tests in this file, so the flag is set back for the next one.
  pincodeService.setNavigatedFromLogin(false);
});

test("a Nest sign-in that ends only after a hub switch or logout is ignored", async () => {
  const { outcome, ok } = await signIn();
  // Comes after the plugin was called but before it answers. The token that arrives then must lead
  // to no request and no message.
  endHub();
  ok({ token: "T", expiresIn: 60 });
  expect([await outcome, sentTypes(), told]).toEqual([undefined, [], []]);
});
