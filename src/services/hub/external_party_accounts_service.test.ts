/*
 * Runs the service against a simulator that stands in for `fetch`, so requests pass through the
 * real request code and its logging. The tests cover linking and unlinking, what the log must
 * leave out, error codes, answers after a hub switch, and the events that polls trigger. The
 * service is one shared object with one listener for the whole run, so its data and the listener's
 * call count are reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { externalPartyAccountsService as service } from "./external_party_accounts_service";

const account = { userName: accounts.demo.email, password, panelId: 1002 };
const changed = vi.fn();
let simulator: Simulator;
const log: string[] = [];

service.on("polling:received:ExternalParties", changed);

beforeEach(() => {
  // Emptied in place, since the console spy pushes to this same array.
  log.length = 0;
  vi.spyOn(console, "log").mockImplementation((line) => void log.push(line));
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  // The session holds the hub's id as text, while the request body that is checked later carries
  // the number 1002.
  dataModel.session.set({ username: account.userName, password, panelId: "1002" });
  service.clearData();
  changed.mockClear();
});
afterEach(() => expect(simulator.complaints).toEqual([]));

/**
 * This works without the service as `this`, since the path and the wrapper's name are kept in a
 * closure.
 */
const connect = service.externalPartyConnect;
const signIn = () =>
  connect({
    ExternalPartyConnectType: "NestToken",
    AccessToken: "the-token",
    ExpiresIn: 3600,
    ReceivedTime: "2026-05-04 08:00:00",
  });

test("a Nest account can be linked and unlinked, and the log hides its token and secret", async () => {
  const settings = await service.getExternalPartySettings({ ExternalPartyType: "Nest" });
  expect(settings).toMatchObject({
    reply: { ExternalPartySettings: { ClientSecret: "simulated-secret" } },
  });
  expect(await signIn()).toMatchObject({
    reply: { ExternalPartyConnectDetails: { Homes: [{ NestId: "home-1" }, {}] } },
  });
  const home = { HomeId: "home-1", HomeName: "Town house" };
  await connect({ ExternalPartyConnectType: "NestHome", ...home });
  expect(simulator.house("Cottage").hub.externalParties.Nest?.Home?.NestName).toBe("Town house");

  await service.externalPartyDisconnect({ ExternalPartyDisconnectType: "Nest" });
  expect(simulator.sent("ExternalPartyDisconnect")).toEqual([
    { ...account, ExternalPartyDisconnectDetails: { ExternalPartyDisconnectType: "Nest" } },
  ]);
  expect(simulator.house("Cottage").hub.externalParties.Nest).toBeUndefined();
  expect(log.join()).not.toMatch(/the-token|simulated-secret/);
});

test("the cloud cameras' account is masked in the log", async () => {
  await connect({ ExternalPartyConnectType: "CameramanagerRegister" });
  const outcome = await connect({ ExternalPartyConnectType: "CameramanagerLogin" });
  expect(outcome).toMatchObject({ reply: { ExternalPartyConnectDetails: { Account: {} } } });
  expect(log.join()).not.toMatch(/hub1002|simulated-password|session-1002|"UserId":"1002"/);
});

test("if the outside service can't be reached, the caller gets the server's error code", async () => {
  // A refusal by the server is still an outcome of kind "reply". Only the code in `Response` tells
  // it from a success.
  simulator.faults.add({ refuse: codes.errors.ExternalServerUnavailable });
  expect(await signIn()).toMatchObject({
    kind: "reply",
    reply: { Response: codes.errors.ExternalServerUnavailable },
  });
});

test("the answer to a request about a linked account is dropped after a hub switch", async () => {
  // Not awaited yet, so that the hub ends while the request is still under way.
  const answer = service.externalPartyRefresh({ ExternalPartyRefreshType: "Cameramanager" });
  endHub();
  expect(await answer).toEqual({ kind: "outdated" });
});

test("a poll triggers an event only if it changes the linked accounts", () => {
  // Builds a new object on each call, so the second update shows that the content is compared, not
  // the identity.
  const parties = () => ({ Provision: { UidRegex: "^V" } });
  service.updateData(parties());
  service.updateData(parties());
  expect(changed).toHaveBeenCalledTimes(1);
  service.updateData({ ...parties(), Nest: {} });
  expect(changed).toHaveBeenCalledTimes(2);
  expect(service.getExternalParties()?.Nest).toEqual({});
  // Clearing triggers no event itself: the count goes from 2 to 3 through the update that follows.
  service.clearData();
  expect(service.getExternalParties()).toBeUndefined();
  service.updateData(parties());
  expect(changed).toHaveBeenCalledTimes(3);
});
