/*
 * Runs purchases of a service plan, and the opening of an outside billing page, against a
 * simulated server. The payment service, the plan and the session are shared by all tests here, so
 * the tests that start a purchase end the hub to leave nothing behind. Faults added to the
 * simulator spoil, hold or refuse the answer to a chosen request, after which the tests check what
 * the payment service believes about the purchase. The group about lost answers runs on a fake
 * clock and replaces the poll, so that it decides when the hub shows the bought plan.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { panelSettings } from "@/services/hub/panel_settings";
import { updateAgent } from "@/services/polling/update_agent";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { userManager } from "@/services/users/user_manager";
import type { PlanRecord } from "@/wire/plan";
import type { UserRecord } from "@/wire/users";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { get3rdPartyBillingToken } from "./billing_page";
import { panelServicePackage } from "./panel_service_package";
import { servicePackagePayment } from "./service_package_payment";

let simulator: Simulator;
/**
 * Serves as the login of the session, as the owner of the payment token and as the expected sender
 * of its deletion, so all three have to agree.
 */
const account = { userName: accounts.demo.email, password, panelId: 1001 };

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: account.userName, password, panelId: account.panelId });
});
// Fails a test in which the simulator had something to complain about, even if the test's own
// expectations were met.
afterEach(() => expect(simulator.complaints).toEqual([]));

test("a logout deletes the payment token of an unfinished purchase on the server", async () => {
  await servicePackagePayment.getBlueSnapPaymentFieldsTokenRequest();
  const billing = {
    firstName: "Dana",
    lastName: "Demo",
    email: "dana@example.com",
    country: "Spain",
    countryId: "3",
    packageId: "13",
  };
  await servicePackagePayment.getVatValueAndPercentage(billing);
  expect(servicePackagePayment.attributes).toMatchObject({ vatValue: 17.98, billing });
  // The session is emptied before the hub ends, so the deletion can't take the account from there.
  // It has to use the one that was kept with the token.
  dataModel.session.clear();
  endHub();
  // Ending the hub twice must still send only one deletion, as the list with a single entry below
  // checks.
  endHub();
  expect(simulator.sent("DeleteBlueSnapPaymentFieldsToken")).toEqual([
    { ...account, token: "simulated-token" },
  ]);
  expect(await servicePackagePayment.buy()).toBeUndefined();
});

test("a late answer about the taxes of a plan is ignored if the user has chosen another plan since", async () => {
  // `order` is declared further down. That works because the callback of a test runs only after
  // the whole module has been evaluated.
  const chosen = { ...order.billing, packageId: "13" };
  // Holds back the answer for plan 12 until `answer` is called. The request for plan 13 isn't
  // held, or awaiting it would block the test.
  const answer = simulator.faults.hold("GetVatValueAndPercentage");
  const asked = servicePackagePayment.getVatValueAndPercentage(order.billing);
  await servicePackagePayment.getVatValueAndPercentage(chosen);
  answer();
  await asked;
  expect(servicePackagePayment.attributes).toMatchObject({ vatValue: 17.98, billing: chosen });
  endHub();
});

const buyer = { firstName: "Dana", lastName: "Demo", email: "dana@example.com" };
const order = {
  token: { text: "simulated-token", account },
  billing: { ...buyer, country: "Spain", countryId: "3", packageId: "12" },
};
/**
 * Its id matches the `packageId` "12" of the order, one being a number and the other a text. A
 * case that needs a hub with a different plan overrides the id with 1.
 */
const plan = {
  id: 12,
  name: "Complete half-year",
  packagePanelEndDate: "2027-01-01T00:00:00Z",
  panelEndDate: "2027-01-01T00:00:00Z",
  nextServicePackage: null,
} as PlanRecord;
const later = { packagePanelEndDate: "2027-07-01T00:00:00Z", panelEndDate: "2027-07-01T00:00:00Z" };

describe("a purchase without an answer", () => {
  /** Simulates a server that shows the new plan after `delay` milliseconds. */
  function play(after: PlanRecord | undefined, delay = 0) {
    // Delays count from the call of `play`, not from the purchase or from the first poll.
    const begun = performance.now();
    // The result tells whether the poll succeeded. Without `after` every poll fails, which differs
    // from a successful poll that shows the old plan.
    return vi.spyOn(updateAgent, "pollAfresh").mockImplementation(async () => {
      if (after && performance.now() >= begun + delay) panelServicePackage.set(after);
      return after !== undefined;
    });
  }
  async function lose(before: PlanRecord): Promise<void> {
    panelServicePackage.set(before);
    servicePackagePayment.set(order);
    expect(servicePackagePayment.isUnanswered()).toBe(false);
    // The answer becomes unreadable, so the app can't tell whether the purchase went through.
    // `buy` must still settle without throwing.
    simulator.faults.add({ garble: true }, { on: "SetServicePackage" });
    await servicePackagePayment.buy();
  }
  /** Returns the result, and after how many seconds it came. */
  async function find() {
    // Reads the fake clock, so the seconds are simulated ones.
    const begun = performance.now();
    let found: unknown;
    void servicePackagePayment.findUnanswered().then((answer) => {
      found = [answer, Math.round((performance.now() - begun) / 1000)];
    });
    // The search isn't awaited above because it would wait for timers that only this line moves. A
    // minute is enough for a search that lasts at most 30 seconds.
    await vi.advanceTimersByTimeAsync(60_000);
    return found;
  }

  beforeEach(() => {
    vi.useFakeTimers();
    endHub();
    // A search gives up with "unknown" once polling stops, so polling has to count as running.
    updateAgent.agentModel.set({ polling: true });
    // Vitest runs the returned function after each test of this group. The real timers have to
    // come back for the tests below, which don't advance a clock.
    return () => {
      endHub();
      updateAgent.resetPolling();
      vi.restoreAllMocks();
      vi.useRealTimers();
    };
  });

  // Each row gives the plan before the purchase, the plan that polls show afterwards and the
  // expected result. In the row about the same day, the end date merely lacks its "Z" and is the
  // same moment, so it mustn't pass for an extension.
  test.each<[string, before: PlanRecord, after: PlanRecord | undefined, found: string]>([
    ["was successful if the hub has the bought plan now", { ...plan, id: 1 }, plan, "bought"],
    [
      "was successful if the bought plan, which the hub had already, lasts longer now",
      plan,
      { ...plan, ...later },
      "bought",
    ],
    [
      "was successful if the bought plan now follows the present plan",
      plan,
      { ...plan, nextServicePackage: { ...plan, ...later } },
      "bought",
    ],
    [
      "wasn't successful if the plan still ends on the same day",
      plan,
      { ...plan, panelEndDate: "2027-01-01T00:00:00" },
      "notBought",
    ],
    [
      "wasn't successful if the hub has another plan, even if that lasts longer now",
      { ...plan, id: 1 },
      { ...plan, ...later, id: 1 },
      "notBought",
    ],
    ["has an unknown result if all polls fail", plan, undefined, "unknown"],
  ])("the purchase %s", async (_result, before, after, found) => {
    await lose(before);
    play(after);
    // A purchase is recognized at the first poll, after 0 seconds, while the other results come
    // only when the 30 seconds are over.
    expect(await find()).toEqual([found, found === "bought" ? 0 : 30]);
    // Without a success the purchase stays unanswered, so that it can be looked for again.
    expect(servicePackagePayment.isUnanswered()).toBe(found !== "bought");
  });

  test("the purchase was successful even if the server shows the new plan only after twenty seconds", async () => {
    await lose({ ...plan, id: 1 });
    // The first poll fails, which mustn't end the search. The plan is there after 19 seconds and
    // is noticed by the poll at about 20.
    play(plan, 19_000).mockResolvedValueOnce(false);
    expect(await find()).toEqual(["bought", 20]);
  });

  test.each([
    ["gets no answer, either", { garble: true }],
    ["is refused", { refuse: 1 }],
  ])(
    "if a second purchase %s, the first still counts as successful once the hub has its plan",
    async (_what, fault) => {
      await lose({ ...plan, id: 1 });
      // Only the choice changes to plan 13. The hub shows plan 12 later, so the first purchase has
      // to be remembered apart from the current billing data.
      servicePackagePayment.set({ billing: { ...order.billing, packageId: "13" } });
      simulator.faults.add(fault, { on: "SetServicePackage" });
      await servicePackagePayment.buy();
      play(plan);
      expect(await find()).toEqual(["bought", 0]);
    },
  );

  test("a purchase whose answer lacks its response code counts as unanswered, but a refused purchase doesn't", async () => {
    servicePackagePayment.set(order);
    simulator.faults.add({ omit: "Response" }, { on: "SetServicePackage" });
    await servicePackagePayment.buy();
    expect(servicePackagePayment.isUnanswered()).toBe(true);
    simulator.faults.add({ refuse: 1 }, { on: "SetServicePackage" });
    // Forgets the unanswered purchase from above, which a refusal of the next one wouldn't settle.
    endHub();
    servicePackagePayment.set(order);
    await servicePackagePayment.buy();
    expect(servicePackagePayment.isUnanswered()).toBe(false);
  });

  test("the app polls for the bought plan during half a minute, and after that only once", async () => {
    await lose(plan);
    const polls = play(plan);
    // The half minute counts from the purchase: 20 seconds pass before the search begins, so it
    // gives up after 10 more.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await find()).toEqual(["notBought", 10]);
    // Drops the polls counted so far, so that the last expectation is about the second search
    // alone.
    polls.mockClear();
    expect(await find()).toEqual(["notBought", 0]);
    expect(polls).toHaveBeenCalledOnce();
  });

  test.each([
    ["the session ends", endHub],
    ["polling stops", () => updateAgent.stopPolling()],
  ])("the app no longer looks for the bought plan when %s", async (_when, end) => {
    await lose(plan);
    play(plan);
    // Fires on the fake clock while `find` advances it, thus 5 seconds into the search.
    setTimeout(end, 5000);
    expect(await find()).toEqual(["unknown", 5]);
  });
});

test("the result of a purchase that is still under way is known once the server answers", async () => {
  servicePackagePayment.set(order);
  // Deliberately not awaited: the purchase has to count as unanswered from the moment it starts.
  const first = servicePackagePayment.buy();
  expect(servicePackagePayment.isUnanswered()).toBe(true);
  expect(await servicePackagePayment.findUnanswered()).toBe("bought");
  await first;
  expect(servicePackagePayment.isUnanswered()).toBe(false);
  endHub();
});

/**
 * Has the placeholder twice to show that only the first one is replaced.
 */
const page = "https://pay.example/?t={token}&u={token}";

// The last column is the address expected to open, or `undefined` if no window may open. A reply
// of `undefined` stands for a failed request, `{}` for an answer without a token.
test.each([
  [
    "the billing page opens with the token, escaped, in its address",
    page,
    { token: "a&b" },
    "https://pay.example/?t=a%26b&u={token}",
  ],
  [
    "the billing page opens with an empty token if the billing server sends none",
    page,
    {},
    "https://pay.example/?t=&u={token}",
  ],
  [
    "the billing page opens at its unchanged address if the billing server doesn't answer",
    page,
    undefined,
    page,
  ],
  [
    "a billing page with an http address isn't opened",
    "http://pay.example/{token}",
    { token: "t" },
    undefined,
  ],
  [
    "a billing page whose address is a script isn't opened",
    "javascript:alert(1)//{token}",
    { token: "t" },
    undefined,
  ],
])("%s", async (_title, redirectUrl, reply, opened) => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const user = { id: 1, name: "Dana", email: account.userName, phoneNumber: "123" };
  userManager.reset([user as UserRecord]);
  const saveDataUrl = "https://pay.example/save";
  panelSettings.set({
    Value: { billingParameters: { saveDataUrl, saveDataApiKey: "k3y", redirectUrl } } as never,
  });
  const fetched = vi.fn(async () => {
    if (!reply) throw new Error("offline");
    return new Response(JSON.stringify(reply));
  });
  // Takes the place of the simulator's `fetch`, so these requests don't reach the simulator.
  vi.stubGlobal("fetch", fetched);
  await get3rdPartyBillingToken();
  const [[url, { body }]] = fetched.mock.calls as unknown as [[string, { body: string }]];
  expect([url, JSON.parse(body)]).toEqual([
    saveDataUrl,
    { apiKey: "k3y", panelId: 1001, email: account.userName, username: "Dana", phone: "123" },
  ]);
  // Parsing the expected address brings it into the normalized form of the `URL` class. Without an
  // expected address, both sides are `undefined`.
  expect(open.mock.calls[0]?.[0]).toBe(opened && new URL(opened).href);
});
