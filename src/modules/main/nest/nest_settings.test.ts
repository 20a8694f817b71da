/*
 * Takes the account screen from signing in through the choice of a home to a connected home, and
 * checks at each stage whether leaving is guarded. Changes of the hub's data are fed straight into
 * the account service.
 */
import { afterEach, expect, test, vi } from "vitest";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { navigationState } from "@/services/navigation/navigation_state";
import NestSettings from "./nest_settings";

/**
 * The tag in the first name shows that names are displayed as text and not as markup.
 */
const homes = [
  { NestId: "1", NestName: "Town <b>" },
  { NestId: "2", NestName: "Lake" },
];
const screen = new NestSettings({}).render();
document.body.append(screen.el);
afterEach(() => screen.remove());

test("until a home with cloud thermostats is connected, the user is asked before leaving the choice of a home", async () => {
  const isGuarded = () => navigationState.guard !== undefined;
  const reply = { Response: 0, ExternalPartySettings: { Homes: homes } };
  vi.spyOn(accounts, "getExternalPartySettings").mockResolvedValue({
    kind: "reply",
    reply,
  } as never);
  screen.find("button")?.click();
  await vi.waitFor(() => expect(screen.el.textContent).toContain("Town <b>"));
  expect(isGuarded()).toBe(true);

  // An account without a home isn't connected yet, so both the list and the guard have to survive
  // this change.
  accounts.updateData({ Nest: {} });
  await vi.waitFor(() => expect(screen.el.textContent).toContain("Lake"));
  expect(isGuarded()).toBe(true);

  accounts.updateData({ Nest: { Home: { NestName: "Lake", AwayState: "Home" } } });
  await vi.waitFor(() => expect(screen.el.textContent).not.toContain("Town"));
  expect(isGuarded()).toBe(false);
});
