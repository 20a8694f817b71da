/*
 * Tests the plan service together with the notices, popups, cards and offers that are built on it,
 * against a simulated server with a fixed clock. A test usually hands a plan to `updateData`, as a
 * poll would, and then looks at the popups and change events that were collected, or at what the
 * other modules make of the plan. The plan service, the session and the collected lists are shared
 * by the tests, so they are set anew before each one.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { storage } from "@/platform/storage";
import { navigationState } from "@/services/navigation/navigation_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { visit } from "@/testing/visit";
import type { PlanOffer, PlanRecord } from "@/wire/plan";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { packageAboutToEndNotification } from "./ending_notice";
import {
  displayFeaturesLimitationsMessage,
  displayFeaturesLimitationsMessageHDCamera,
} from "./limitation_popups";
import {
  getAvailableServicePackages,
  getStoredAvailableServicePackages,
  setAvailableServicePackages,
  setServicePackage,
} from "./offers";
import { panelServicePackage as plan, type ToggleSetting } from "./panel_service_package";
import { getServicePackagesData } from "./plan_cards";

/**
 * `panelId` is a number here but a text in the session: requests are expected to carry the number.
 */
const account = { userName: accounts.demo.email, password, panelId: 1001 };
const now = "2026-05-04T08:00:00Z";
/**
 * Drops the "Z", so the date has no zone, like the other plan dates below. 36 hours give
 * "2026-05-05T20:00:00.000".
 */
const hoursLater = (hours: number) =>
  new Date(Date.parse(now) + hours * 3_600_000).toISOString().replace("Z", "");

let simulator: Simulator;
let popups: OpenPopupMessage[] = [];
let changes: boolean[] = [];

// Subscribed once for the whole file. The callbacks read the variables when they run, so they fill
// the new arrays that `beforeEach` assigns.
PubSubService.subscribe("openPopup", (popup) => popups.push(popup));
PubSubService.subscribe("PanelServicePackage:ServicePackageDataChanged", (isChanged) =>
  changes.push(isChanged),
);

/**
 * Copies the simulated house's plan at the time of the call, so a plan changed or bought there
 * appears in the next `polled()`.
 */
const polled = (fields: Partial<PlanRecord> = {}) => ({
  ...simulator.house().hub.plan,
  ...fields,
});
/**
 * Takes the newest popup off the list, so a second call reads the one before it.
 */
const texts = () => popups.pop()?.options?.modelParams;

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator({ now: () => Date.parse(now) });
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: account.userName, password, panelId: "1001" });
  // The plan service outlives a test. Without this, the first update would be compared with the
  // previous test's plan.
  plan.clear();
  plan.clearData();
  popups = [];
  changes = [];
});
// Makes a test fail if the simulator has complained, even if its own expectations hold.
afterEach(() => expect(simulator.complaints).toEqual([]));

test("listeners learn when a poll has changed the plan, but not when only its restrictions have changed", () => {
  const next = polled({ id: 5 });
  plan.updateData(polled());
  // The id is the same one sent as a text, and the restrictions are an object, which the
  // comparison skips. Neither may count as a change.
  plan.updateData(polled({ id: "1" as never, userRestrictedActions: { ManageUsers: "" } }));
  expect(plan.isActionAllowed("ManageUsers")).toBe(false);
  plan.updateData();
  plan.updateData(polled({ nextServicePackage: next }));
  // The following plan is compared field by field too: here only its end date differs.
  plan.updateData(polled({ nextServicePackage: { ...next, panelEndDate: now } }));
  // One entry for each update: the first data, the same plan with restrictions, no data, a
  // following plan that appears, and that plan with a new date.
  expect(changes).toEqual([true, false, false, true, true]);
  expect(popups).toEqual([]);
});

test("when a poll brings a plan with another name, one message says so, and its button restarts the app", () => {
  // Replaced so that the message's button only records the call.
  const reload = vi.spyOn(location, "reload").mockImplementation(() => {});
  plan.updateData(polled());
  simulator.house().changePlan("restricted");
  // The second round brings the same plan again and must not open a second message.
  for (let poll = 0; poll < 2; poll += 1) {
    plan.updateData(polled());
    pollingRecord.pollingModel.trigger("sync");
  }
  // Only the first plan is reported as a change. The renamed one gives false, and the user learns
  // of it by the message.
  expect(changes).toEqual([true, false, false]);
  expect(popups).toMatchObject([
    { options: { modelParams: { title: "Service level update", button: "OK" } } },
  ]);
  expect(plan.isActionAllowed("ComfortVideo")).toBe(false);
  popups[0]?.cancelCb?.();
  expect(location.hash).toBe("#dashboard");
  expect(reload).toHaveBeenCalled();
});

describe("the notice that the plan ends soon", () => {
  test.each<[string, number, Partial<PlanRecord>, object | false]>([
    [
      'says "2 days remaining" 36 hours before the end, and is emphasized',
      36,
      {},
      { periodDays: 2, errorCode: "2 days remaining", emphasizeText: true },
    ],
    [
      'says "1 day remaining" 24 hours before the end',
      24,
      {},
      { periodDays: 1, errorCode: "1 day remaining" },
    ],
    [
      "names the plan 6 days before the end, and isn't emphasized yet",
      144,
      {},
      { periodDays: 6, emphasizeText: false, Name: "Service Package Complete" },
    ],
    ["isn't shown yet 8 days before the end", 192, {}, false],
    [
      'says "Expired" at the end, without the name of the plan',
      0,
      {},
      { periodDays: 0, errorCode: "Expired", Name: "Service Package " },
    ],
    [
      "says that one day is left during the grace period",
      -24,
      { inGracePeriod: true, type: "EndOfService" },
      { periodDays: 1 },
    ],
    [
      'says that no day is left if the plan has the type "EndOfService"',
      192,
      { type: "EndOfService" },
      { periodDays: 0 },
    ],
    [
      "isn't shown if another plan follows",
      24,
      { nextServicePackage: { type: "Regular" } as never },
      false,
    ],
    ["isn't shown if the plan has no distributor", 24, { distributorId: null }, false],
  ])("%s", (_title, hours, fields, notice) => {
    // The rows lie around these limits: 8 days is beyond 7, 6 days is within 7 but not within 3,
    // and 2 days is within both.
    const limits = { maxNotificationProfileAlert: 7, emphasizedNotification: 3 };
    // `now` becomes the update time from which the notice counts the days. The row's fields come
    // last, so they can override the others.
    plan.updateData(polled({ packagePanelEndDate: hoursLater(hours), ...limits, ...fields }), now);
    const shown = packageAboutToEndNotification();
    if (notice) expect(shown).toMatchObject(notice);
    else expect(shown).toBe(false);
  });
});

describe("the plan screen", () => {
  const [soon, late] = ["2026-06-01T00:00:00", "2026-12-31T00:00:00"];
  // The two dates differ to show which one a card uses: `panelEndDate` for a plan that is renewed,
  // `packagePanelEndDate` if another plan follows.
  const term = { duration: 12, packagePanelEndDate: late, panelEndDate: soon };
  const next = { ...term, id: 7, name: "Basic", type: "Regular", duration: null } as const;

  test.each<[string, Partial<PlanRecord>, object[]]>([
    [
      "shows when the plan is renewed",
      term,
      [{ isRenewed: true, expirationDate: "06/01/2026", upgradeRestricted: false }],
    ],
    [
      "shows the end of the plan and the plan that follows",
      { ...term, nextServicePackage: next },
      [
        { isRenewed: false, expirationDate: "12/31/2026" },
        { packageId: 7, isRenewed: true, expirationDate: "12/31/2026" },
      ],
    ],
    [
      "offers no other plan if the plan has no distributor",
      { distributorId: null },
      [{ upgradeRestricted: true, isCMSPackage: true }],
    ],
  ])("%s", (_title, fields, cards) => {
    // The third argument describes the HD camera service, whose name the first card has to show.
    plan.updateData(polled(fields), now, { Name: "Seven days" } as never);
    expect(getServicePackagesData()).toMatchObject(cards);
    expect(getServicePackagesData()[0]?.hdCamServiceName).toBe("HD Camera: Seven days");
  });
});

describe("the message about a feature that isn't in the plan", () => {
  test("leads to the plans on sale if there is a distributor", () => {
    plan.updateData(polled());
    displayFeaturesLimitationsMessage({ featureName: "Flying" });
    // Blocks navigation as an unsaved form would, to show that the upgrade button doesn't skip the
    // question about leaving.
    navigationState.blockNavigation({ key: "form" });
    popups[0]?.acceptCb?.();
    // Popping the question leaves the upgrade dialog as the last popup, which `texts()` reads
    // below.
    const question = popups.pop();
    expect(question?.popupName).toBe("exitConfiguration");
    expect(location.hash).not.toBe("#servicePackage");
    question?.acceptCb?.();
    expect(location.hash).toBe("#servicePackage");
    expect(texts()).toMatchObject({ buttonOk: "Upgrade", buttonCancel: "Cancel" });
  });

  test("says why the user can't have the feature if there is no distributor", () => {
    const explain = (featureName?: string) => {
      displayFeaturesLimitationsMessage({ featureName });
      return texts();
    };
    plan.updateData(polled({ distributorId: null }));
    // This is the English text of `featureLimitUsersNumber`, which selects the message about the
    // maximum.
    expect(explain("Adding more users").title).toBe("Maximum Reached");
    expect(explain("Flying").message).toMatch(/^Flying is not supported/);
    expect(explain().title).toBe("Service Message");
    plan.updateData(polled({ userRestrictedActions: { AllowServicePackageUpgrade: "" } }));
    // The update has brought the distributor back. Unless it is removed again, the dialog that
    // leads to the plans would open.
    plan.set({ distributorId: null });
    expect(explain().title).toBe("Action denied");

    const back = vi.fn();
    PubSubService.subscribe("routeBack", back);
    displayFeaturesLimitationsMessageHDCamera({ featureName: "Flying", routeBack: true });
    // `explain` has taken its own popups off the list, so the first one is the HD camera's
    // message. It stays there to be closed once more below.
    popups[0]?.cancelCb?.();
    expect(back).toHaveBeenCalledOnce();
    // An alarm may open the home screen before the user closes the message.
    visit("#dashboard");
    popups[0]?.cancelCb?.();
    expect(back).toHaveBeenCalledOnce();
  });
});

// Prices are rounded to whole cents before they are split: 9.996 becomes 1000 cents, so 10 without
// cents, and 9.05 becomes 905, whose 5 is padded to "05".
test.each([
  ["9.05 is shown as 9 and 05 cents", 9.05, 9, "05"],
  ["9.5 is shown as 9 and 50 cents", 9.5, 9, "50"],
  ["10 is shown without cents", 10, 10, undefined],
  ["9.996 is rounded to 10", 9.996, 10, undefined],
])("a price of %s", (_title, Price, priceValue, priceDecimalValue) => {
  const offer = (Type: string) =>
    ({ Id: 1, Type, PriceAndMarketing: { Price, Currency: {} } }) as PlanOffer;
  const unpriced = { Id: 2, Type: "Regular", Name: "Soon" } as PlanOffer;
  // Three of the four offers must be dropped: one has no price, and two have types that aren't for
  // sale.
  setAvailableServicePackages({
    ServicePackagesData: [unpriced, ...["Registration", "Regular", "EndOfService"].map(offer)],
  });
  expect(getStoredAvailableServicePackages()).toMatchObject([
    { packageType: "Regular", priceValue, priceDecimalValue },
  ]);
});

test("a plan on sale can be bought with a valid payment token, and can't be selected again afterwards", async () => {
  await getAvailableServicePackages();
  const [monthly] = getStoredAvailableServicePackages() ?? [];
  expect(monthly).toMatchObject({ titleText: "Complete monthly", autoRenewal: true });

  const buyer = { email: "dana@example.com", firstName: "Dana", lastName: "Demo", countryId: "1" };
  const purchase = { ...buyer, packageId: String(monthly?.packageId) };
  // A token that the server doesn't know still gets a reply, so the refusal shows in its
  // `Response` and not in the kind of outcome.
  expect(await setServicePackage(purchase, "stolen")).toMatchObject({
    reply: { Response: 314 },
  });
  await setServicePackage(purchase, "simulated-token");
  expect(simulator.house().hub.plan.name).toBe("Complete monthly");
  // The second request, since the refused one was sent first. The buyer's details are nested in
  // `billingInfo`, apart from the plan's id.
  expect(simulator.sent("SetServicePackage")[1]).toEqual({
    ...account,
    packageId: "11",
    token: "simulated-token",
    additionalPassword: null,
    billingInfo: buyer,
  });

  // The offers must be loaded after this update: `isDisableSelect` is worked out when the list is
  // built, from the plan known at that moment.
  plan.updateData(polled());
  await getAvailableServicePackages();
  const offers = getStoredAvailableServicePackages() ?? [];
  // Only the first offer both has the id of the plan in use and renews itself.
  expect(offers.map(({ isDisableSelect }) => isDisableSelect)).toEqual([true, false, false]);
});

test("the plan's default filter for the info center applies only until the user has saved a filter", () => {
  const settings = {
    HistoryFilters: "disabled",
    SmartRulesEndDate: "",
    NotificationsFiltersNoSimInsertedOrSimNotReady: "enabled",
  };
  // Asks in the order of the keys above, so each expected array lines up with `settings`.
  const defaults = () =>
    (Object.keys(settings) as ToggleSetting[]).map((name) => plan.defaultToggleSetting(name));
  plan.updateData(polled({ settings }));
  expect(defaults()).toEqual(["disabled", undefined, "enabled"]);
  // Even an entry without any filter in it counts as saved. It turns off the third default, but
  // not `HistoryFilters`.
  storage.set(`${account.userName}-${account.panelId}`, "{}");
  expect(defaults()).toEqual(["disabled", undefined, undefined]);
});
