/*
 * Checks what the request log writes and what it hides. The first tests call the masking function
 * directly with nested records and JSON texts. The later ones read the lines that reach the
 * console or the outside service, and the last follows the question that appears when the logging
 * time has run out.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { zolLogsSetEnabled } from "./debug_log";
import { logService, masked } from "./log_service";

test("the log masks secrets and personal data at any depth of a record, without changing the record", () => {
  const record = {
    userName: "ann.lee@home.example",
    userData: { password: "pw", NewPassword: "pw2", MobileGroupToken: "t0k" },
    Contacts: [{ workPhone: "0123", mobile: null }],
    toEmailAddress: "bob@work.example",
    answerTo: "bob@work.example",
    emailBody: "Taken by Ann",
    pushToken: "abcdefgh",
    billingParameters: { saveDataApiKey: "k3y" },
    panelConfigurations: [
      { type: 3, value: "4711" },
      { type: 7, value: "30" },
    ],
    applicationId: "app",
    value: '{"pincode":"digest"}',
    users: [{ name: "Ann Lee", phoneNumber: "0123456", userStorages: [{ value: "digest" }] }],
    stateDevices: [{ Uid: "12345678", CameraUid: "12345678", Name: "Hall door" }],
  };
  // The snapshot is compared at the end, since masking must build new objects: the record itself
  // is still needed unmasked.
  const before = structuredClone(record);
  // An address keeps one character after the "@", and the eight-character Uid its last three: 8 -
  // 8/3 is 5.33, rounded down to 5. "answerTo" matches no field name but is recognized by its
  // value. A "value" is hidden beside type 3 or an applicationId, and "name" is shortened just
  // within "users".
  expect(masked(record)).toEqual({
    userName: "ann.lee@h******",
    userData: { password: "******", NewPassword: "******", MobileGroupToken: "******" },
    Contacts: [{ workPhone: "******", mobile: null }],
    toEmailAddress: "bob@w******",
    answerTo: "bob@w******",
    emailBody: "******",
    pushToken: "abcd******",
    billingParameters: { saveDataApiKey: "******" },
    panelConfigurations: [
      { type: 3, value: "******" },
      { type: 7, value: "30" },
    ],
    applicationId: "app",
    value: "******",
    users: [{ name: "Ann ******", phoneNumber: "******", userStorages: "******" }],
    stateDevices: [{ Uid: "******678", CameraUid: "******678", Name: "Hall door" }],
  });
  expect(record).toEqual(before);
});

test.each([
  ["keypads", ["accessCode", "pincode"]],
  ["accounts", ["ClientSecret", "Account", "SessionId", "videoSessionId"]],
  ["people and their phones", ["mobile", "deviceIdentifier", "emailSubject", "attachmentName"]],
  ["the hub", ["SerialNumber", "panelSerialNumber"]],
])("the log hides the secrets of %s", (_whose, names) => {
  const secret = "0815-4711";
  const record = Object.fromEntries(names.map((name) => [name, secret]));
  // The search is for the whole secret, because deviceIdentifier keeps its first half: "0815" of
  // these nine characters.
  expect(JSON.stringify(masked({ devices: [record] }))).not.toContain(secret);
});

test("personal data is also masked in a record that is sent as JSON text", () => {
  const siren = { IsStart: true, UserName: "Dana Demo" };
  // The siren's record is JSON text inside an event that is itself turned into JSON text below, so
  // masking has to parse twice.
  const event = { EventCodeId: 30, UserName: "Ann Lee", AdditionalData: JSON.stringify(siren) };
  const { Events } = masked({ Events: JSON.stringify([{ Events: [event] }]) }) as {
    Events: string;
  };
  // User names without an "@" keep one letter, so "Ann Lee" becomes "A******". The result must
  // remain valid JSON, with its numbers intact.
  expect(Events).not.toMatch(/Dana|Ann/);
  expect(JSON.parse(Events)[0].Events[0].EventCodeId).toBe(30);
  // Text that starts with a bracket but can't be parsed is returned unchanged.
  expect(masked({ name: "[Hall] door" })).toEqual({ name: "[Hall] door" });
});

test("the log leaves out polls without changes and the text of failed answers", () => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  logService.logRequest("getState", "https://cloud.home.example/api", {}, 5);
  // A getState reply without hasUpdate writes no line, so just the request and the error are
  // expected.
  logService.logResponse("getState", { hasUpdate: false }, 5);
  logService.logErrorResponse("getState", { status: 500, responseText: "password=pw" }, 5);
  // The address is cut two characters after its first dot. The password field appears although the
  // body was empty, since logRequest adds it to each payload. Of the failed answer, just the
  // length of "password=pw" remains, which is 11.
  expect(log.mock.calls.map(([line]) => JSON.parse(line))).toEqual([
    {
      type: "request",
      apiMethod: "getState",
      url: "https://cloud.ho******",
      requestTimestamp: 5,
      payload: { password: "******" },
    },
    { type: "error", requestTimestamp: 5, payload: { status: 500, responseLength: 11 } },
  ]);
});

test("the outside logging service gets the masked lines, but only while the log is switched on", () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const sent: object[] = [];
  // A plain array can stand in for the service, because the log merely calls push on it.
  vi.stubGlobal("logTracker", sent);
  const logIn = () => logService.logRequest("login", "/login", { password: "pw" }, 5);
  logIn();
  zolLogsSetEnabled(true);
  logIn();
  zolLogsSetEnabled(false);
  logIn();
  // The array must match in length too, so the calls before switching on and after switching off
  // have sent nothing.
  expect(sent).toMatchObject([{ type: "request", payload: { password: "******" } }]);
});

test("when the time for logging is over, a question offers more time", () => {
  const opened = vi.fn<(popup: OpenPopupMessage) => void>();
  PubSubService.subscribe("openPopup", opened);
  // Subscribes to the end of the logging time, so it has to come before the publish below.
  logService.start();
  PubSubService.publish("logs:timeEnded");
  const [popup] = opened.mock.lastCall ?? [];
  expect(popup?.popupName).toBe("dialog");
  expect(popup?.options?.modelParams).toMatchObject({ buttonCancel: "No", buttonOk: "Yes" });
  // Accepting leads to the screen where a new period is chosen.
  popup?.acceptCb?.();
  expect(location.hash).toBe("#settings/logs/timeSelect");
});
