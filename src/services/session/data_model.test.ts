/*
 * Checks what a session leaves in storage and what a later start makes of it. `restart` loads the
 * modules afresh over the same `localStorage`, `sessionStorage` and `secrets`, so whatever a new
 * instance knows was stored by an earlier one. Earlier instances stay usable, which lets the same
 * helper play a second tab: two instances then write to the same storage in turn. The password
 * goes through the mocked secret store, and the rest of the session lies in the `persistent:data`
 * entry.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { storage } from "@/platform/storage";

/**
 * Vitest moves `vi.mock` above the imports, so the map its factory uses has to be hoisted as well.
 * Being outside the reloaded modules, it keeps its content through a `restart`.
 */
const secrets = vi.hoisted(() => new Map<string, string>());
vi.mock("@/platform/secrets", () => ({
  saveSecret: async (name: string, text: string) => void secrets.set(name, text),
  loadSecret: async (name: string) => secrets.get(name),
  removeSecret: async (name: string) => void secrets.delete(name),
}));

/**
 * The form in which `sessionState` is stored: JSON in Base64.
 */
const encode = (record: object) => btoa(JSON.stringify(record));
const loggedIn = { username: "ann@home.example", panelId: 7, panelName: "Home", logged: true };

/** The next run of the app on the same phone. */
async function restart() {
  // Without this, the import below would return the instance already loaded, with its session
  // still in memory.
  vi.resetModules();
  const { dataModel, hubAccountFields } = await import("./data_model");
  // Awaited because the secret store answers asynchronously; the account fields have their
  // password only afterwards.
  await dataModel.start();
  return { dataModel, hubAccountFields };
}

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  secrets.clear();
});

test("a session survives a restart, and no password lies in plain storage", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw-5511" });
  const { sessionState } = JSON.parse(localStorage.getItem("persistent:data") ?? "");
  // `toEqual` fails on an extra key, so this also proves that the record holds no password. `mark`
  // is added by the session itself, and its value isn't known here.
  expect(JSON.parse(atob(sessionState))).toEqual({ ...loggedIn, mark: expect.anything() });
  expect((await restart()).hubAccountFields().password).toBe("pw-5511");
  dataModel.setCredentials({ password: "changed" });
  expect((await restart()).hubAccountFields().password).toBe("changed");
});

test("a password that an older version stored unencrypted moves to `platform/secrets`", async () => {
  // `other` is a neighbouring key in the same entry. It must outlast the rewriting of
  // `sessionState`.
  const old = { sessionState: encode({ ...loggedIn, password: "old-pw" }), other: "kept" };
  localStorage.setItem("persistent:data", JSON.stringify(old));
  const { hubAccountFields } = await restart();
  expect(hubAccountFields()).toEqual({
    userName: "ann@home.example",
    password: "old-pw",
    panelId: 7,
  });
  const stored = JSON.parse(localStorage.getItem("persistent:data") ?? "");
  expect(JSON.parse(atob(stored.sessionState))).not.toHaveProperty("password");
  expect(stored.other).toBe("kept");
});

test("if the app is closed in the middle of a logout, its next start knows neither the user nor the hub, and the next user's house doesn't open for the last one's finger", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  storage.set("fingerprint_auth_enabled", "true");
  const { keptSession } = await import("./kept_session");
  // The logout stops after this step: `clearData` never runs, so the next start has to recognise
  // the unfinished logout from storage.
  keptSession.dropPassword(dataModel.session.attributes);
  const { dataModel: next } = await restart();
  expect(next.session.attributes).toEqual({ logged: false });
  // A different user name is what makes the choice to unlock by finger disappear. The next test
  // logs in again as the same user and keeps it.
  next.setCredentials({ ...loggedIn, username: "ben@home.example", password: "pw" });
  expect(storage.get("fingerprint_auth_enabled")).toBeUndefined();
});

test("if the phone's secure store can't be read at one start, the next start finds the user's session and their choice to unlock by finger", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  storage.set("fingerprint_auth_enabled", "true");
  const stored = [...secrets];
  // With the map empty, `loadSecret` gives undefined, so an unreadable store looks just like a
  // password that was never saved.
  secrets.clear();
  const { dataModel: without } = await restart();
  expect(without.session.get("logged")).toBe(false);
  // Whoever leaves the registration deletes the data of an unfinished login.
  without.clearData();
  // The password is back, but the session can only return if `clearData` on the instance without a
  // login left the stored record alone.
  for (const [name, text] of stored) secrets.set(name, text);
  const { dataModel: next } = await restart();
  next.setCredentials({ password: "changed" });
  expect(next.session.get("logged")).toBe(true);
  expect(storage.get("fingerprint_auth_enabled")).toBe("true");
});

test("if the phone's secure store fails for a moment at the start, the user stays logged in", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  const stored = [...secrets];
  secrets.clear();
  // The password comes back 100 ms later on the real clock, while the restart is under way. One
  // read that finds nothing must not settle that nobody is logged in.
  setTimeout(() => {
    for (const [name, text] of stored) secrets.set(name, text);
  }, 100);
  expect((await restart()).hubAccountFields().password).toBe("pw");
});

test("after a cancelled logout, the session survives a restart again, and other tabs go on with it", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  // Has to be imported before the next `restart`, which resets the modules. This `keptSession`
  // therefore belongs to the first tab, and `othersSession` to the second.
  const { keptSession } = await import("./kept_session");
  const { dataModel: other } = await restart();
  const { keptSession: othersSession } = await import("./kept_session");
  keptSession.dropPassword(dataModel.session.attributes);
  keptSession.takeBackPassword(dataModel.session.attributes);
  expect(othersSession.isReplaced(other.session.attributes)).toBe(false);
  expect((await restart()).hubAccountFields().password).toBe("pw");
});

test("a logout in one tab doesn't end the login that another tab has begun since", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  const { keptSession } = await import("./kept_session");
  const { dataModel: other } = await restart();
  // The second tab now owns the stored session. Neither dropping nor taking back the password in
  // the first tab may remove "newer" or bring back "pw".
  other.setCredentials({ password: "newer" });
  keptSession.dropPassword(dataModel.session.attributes);
  keptSession.takeBackPassword(dataModel.session.attributes);
  expect((await restart()).hubAccountFields().password).toBe("newer");
});

// The rows fail at different depths: the first at parsing, the second by having no `sessionState`,
// the third only when the Base64 text is decoded.
test.each([
  ["isn't JSON", "not JSON"],
  ["is a list", "[]"],
  ["is damaged", '{"sessionState":"%%%"}'],
])("nobody is logged in if the stored session %s", async (_how, entry) => {
  localStorage.setItem("persistent:data", entry);
  expect((await restart()).dataModel.session.get("logged")).toBe(false);
});

test("a hub switch changes the session's hub, and a logout deletes the whole session", async () => {
  const { dataModel } = await restart();
  dataModel.setCredentials({ ...loggedIn, password: "pw" });
  dataModel.setCredentials({ logged: false, panelName: "" });
  expect(dataModel.session.get("panelName")).toBe("Home");
  // The session keeps the id in the type it is given: 7 was a number, "9" is a text.
  dataModel.session.setCurrentPanelId("9");
  expect(dataModel.session.get("panelId")).toBe("9");
  storage.set("fingerprint_auth_enabled", "true");

  dataModel.clearData();
  expect(dataModel.session.get("panelId")).toBeUndefined();
  expect(secrets.size).toBe(0);
  expect(storage.get("fingerprint_auth_enabled")).toBeUndefined();
  // The entry itself remains after the logout, with an empty record in it.
  expect(atob(JSON.parse(localStorage.getItem("persistent:data") ?? "").sessionState)).toBe("{}");
});

test("other hubs' push messages can still be shown after a hub switch, but not after a logout", async () => {
  const { dataModel } = await restart();
  // Imported after `restart`, so that these functions come from the same module instances as
  // `dataModel`. A static import would act on an earlier set.
  const { endHub, endSession } = await import("./lifetime");
  const kept = { isBLReadyForPushNotificationFromAnotherHub: true };
  dataModel.setGeneralData({ ...kept, lastPageLogin: true });
  endHub();
  expect(dataModel.general.attributes).toEqual(kept);
  endSession();
  expect(dataModel.general.attributes).toEqual({});
});

test("a tab where an expired password is being replaced keeps its user after a reload, whoever uses another tab", async () => {
  const { dataModel } = await restart();
  dataModel.setOldUsername("ann@home.example");
  const others = { sessionState: encode({ username: "ben@home.example", logged: false }) };
  // Replaces the whole shared entry, as another tab would. The old user name that is found after
  // the reload therefore can't come from there.
  localStorage.setItem("persistent:data", JSON.stringify(others));
  const again = await restart();
  expect(again.dataModel.session.get("old_username")).toBe("ann@home.example");
  again.dataModel.clearData();
  expect((await restart()).dataModel.session.get("old_username")).toBeUndefined();
});

test("two tabs of a browser never mix their sessions", async () => {
  const ben = { ...loggedIn, username: "ben@home.example", panelId: 8, password: "ben-pw" };
  // Starts one more instance for each look at the storage, so the two tabs keep what they hold in
  // memory.
  const stored = async () => (await restart()).hubAccountFields();
  const { dataModel: first } = await restart();
  const { dataModel: second } = await restart();
  first.setCredentials({ ...loggedIn, password: "ann-pw" });
  // The second tab has only a user name so far, and no login. It must not replace the record of
  // the first tab's login.
  second.setCredentials({ username: ben.username });
  expect(await stored()).toMatchObject({ userName: loggedIn.username, password: "ann-pw" });

  // A copy is needed, because the login in the second tab changes `secrets` itself.
  const annsSecrets = new Map(secrets);
  second.setCredentials(ben);
  // The first tab still holds its old session. Neither this change nor the logout after it may
  // reach the record that the second tab has stored since.
  first.setCredentials({ panelName: "Cottage" });
  first.clearData();
  expect(await stored()).toEqual({ userName: ben.username, password: "ben-pw", panelId: 8 });

  // Now the record is from the second login and the password from the first. A start must not
  // combine them, so nobody is logged in.
  for (const [name, text] of annsSecrets) secrets.set(name, text);
  expect((await restart()).dataModel.session.get("logged")).toBe(false);
});
