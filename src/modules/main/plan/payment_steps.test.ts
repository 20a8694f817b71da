/*
 * Runs both payment steps against a simulated house whose server can fail, garble or hold back its
 * answers. The plans and the token for the card fields are fetched before each test, since the
 * steps find no plan without them. Tests of the second step store billing details with choose,
 * open the page with openCard, tap "Buy Now" and let takeCard play the provider's answer. What was
 * bought is read from the SetServicePackage requests that the simulator received.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { appState } from "@/services/navigation/app_state";
import type { CardFieldOptions } from "@/services/plan/card_fields";
import { getAvailableServicePackages } from "@/services/plan/offers";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { updateAgent } from "@/services/polling/update_agent";
import { endHub } from "@/services/session/lifetime";
import { submit } from "@/testing/form";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { visit } from "@/testing/visit";
import StepOne from "./service_package_payment_form_step_one";
import StepTwo from "./service_package_payment_form_step_two";

const house = useSimulatedHouse();
const messages = vi.fn();
PubSubService.subscribe("openPopup", ({ options }) => messages(options?.modelParams?.title));

// The messages are cleared after the requests, so that only those of the test itself count. The
// returned endHub is run by Vitest after each test.
beforeEach(async () => {
  await getAvailableServicePackages();
  await servicePackagePayment.getBlueSnapPaymentFieldsTokenRequest();
  messages.mockClear();
  return endHub;
});

test.each([
  ["a buyer's name may have a single letter", "Bo", "李", []],
  ["a buyer's first name may have 50 letters", "x".repeat(50), "Demo", []],
  ["a buyer's first name of 51 letters is marked as wrong", "x".repeat(51), "Demo", ["firstName"]],
  [
    "both names of a buyer are marked as wrong if they are missing",
    "",
    " ",
    ["firstName", "lastName"],
  ],
])("%s", (_name, firstName, lastName, marked) => {
  const page = new StepOne({ params: { packageId: "12" } });
  const entries = { firstName, lastName, email: "bo@example.com", countryId: "3" };
  expect(page.check(entries)).toEqual(marked);
  // Two wrong names still give a single message, because check collects both before it shows one.
  expect(messages).toHaveBeenCalledTimes(marked.length ? 1 : 0);
});

test('if the list of countries failed to load, "Next" loads it again', async () => {
  house.simulator.faults.add({ status: 502 }, { on: "GetCountries" });
  const page = new StepOne({ params: { packageId: "12" } }).render();
  page.onShow();
  // Lets a second pass on the fake clock first, so that the simulated answer can arrive and the
  // page can draw the list.
  const isListed = async () => {
    await vi.advanceTimersByTimeAsync(1000);
    return page.find("option[value='3']") !== null;
  };
  expect(await isListed()).toBe(false);
  // The form is sent without a country while no list is there, which is the case in which check
  // loads the countries again.
  submit(page);
  expect(await isListed()).toBe(true);
  page.remove();
});

test('two taps on "Back" end a payment once, and a late answer about the taxes no longer leads forward', async () => {
  visit("#servicePackagePaymentStepOne/12");
  const page = new StepOne({ params: { packageId: "12" } }).render();
  page.onShow();
  const { faults } = house.simulator;
  // Each hold keeps the answer back until the returned function is called, so the test decides
  // which of the two answers comes first.
  const answerAboutTaxes = faults.hold("GetVatValueAndPercentage");
  const answerToBack = faults.hold("DeleteBlueSnapPaymentFieldsToken");
  const entries = { firstName: "Bo", lastName: "Demo", email: "bo@example.com", countryId: "3" };
  const saving = page.save(entries);
  // The second tap comes while the first one still waits for the server. At that moment the page
  // hasn't noted a failed try yet, so both taps reach abandonPurchase, which has to keep them to
  // one request.
  for (const _ of [1, 2]) appState.trigger("app:backButton");
  answerAboutTaxes();
  await saving;
  // The taxes are known by now, but "Back" has made the service forget the billing details, so
  // save doesn't go to the second step. The plans open only after the held answer to "Back".
  expect(location.hash).toBe("#servicePackagePaymentStepOne/12");
  answerToBack();
  await vi.advanceTimersByTimeAsync(1000);
  expect(location.hash).toBe("#servicePackage/packageSelection");
  expect(messages).not.toHaveBeenCalledWith("Error");
  page.remove();
});

/**
 * Stores billing details for a plan, as the first step does on "Next". A later call with another
 * packageId stands for a user who has chosen another plan in the meantime.
 */
const choose = (packageId: string) =>
  servicePackagePayment.getVatValueAndPercentage({
    ...{ firstName: "Bo", lastName: "Demo", email: "bo@example.com" },
    ...{ country: "Spain", countryId: "3", packageId },
  });

/**
 * The stub never answers by itself, so the card counts as being checked until takeCard calls the
 * latest callback. If no card was submitted, takeCard does nothing.
 */
const submitCredentials = vi.fn<(done: (card: object) => void) => void>();
const hostedPaymentFieldsCreation = vi.fn<(token: string, options: CardFieldOptions) => void>();
const takeCard = () =>
  submitCredentials.mock.lastCall?.[0]({ ccType: "VISA", last4Digits: "1111", exp: "12/30" });

/**
 * Opens the second step as if the terms were already accepted. Clearing submitCredentials keeps
 * takeCard from calling the callback of an earlier test. The page reads the billing details when
 * it is created, so choose has to run before this.
 */
function openCard() {
  submitCredentials.mockClear();
  vi.stubGlobal("bluesnap", { hostedPaymentFieldsCreation, submitCredentials });
  visit("#servicePackagePaymentStepTwo/12");
  const page = new StepTwo({ params: { packageId: "12" } }).render();
  void page.onShow();
  page.viewModel.set({ isAgreed: true });
  return page;
}

const purchases = () =>
  (house.simulator.sent("SetServicePackage") as { packageId: string }[]).map(
    ({ packageId }) => packageId,
  );

test.each([
  ["the payment page buys the plan that it shows", "never", ["12"]],
  [
    "nothing is bought if another plan was chosen before the payment page opened",
    "before the page is shown",
    [],
  ],
  [
    'nothing is bought if another plan was chosen before the tap on "Buy Now"',
    "before the tap",
    [],
  ],
  [
    "nothing is bought if another plan was chosen while the card was checked",
    "while the card is checked",
    [],
  ],
])("%s", async (_name, when, bought) => {
  // Chooses plan 13 at the one moment that the case names. "never" matches no moment, so that case
  // buys plan 12.
  const reach = async (step: string) => {
    if (step === when) await choose("13");
  };
  await choose("12");
  await reach("before the page is shown");
  const page = openCard();
  await reach("before the tap");
  page.find("button.is-wide")?.click();
  await reach("while the card is checked");
  takeCard();
  await vi.advanceTimersByTimeAsync(1000);
  expect(purchases()).toEqual(bought);
  // Where nothing is bought, the page has noticed the other plan and replaced its address with the
  // plan's screen.
  expect(location.hash === "#servicePackage").toBe(!bought.length);
  page.remove();
});

test.each([
  ["a plan is bought even if the user takes nine minutes to confirm it to the bank", 9, ["12"]],
  ["nothing is bought if the bank confirms a purchase only after eleven minutes", 11, []],
])("%s", async (_name, minutes, bought) => {
  await choose("12");
  const page = openCard();
  page.find("button.is-wide")?.click();
  // The page waits 600,000 ms for the provider. Nine minutes are 540,000 ms, so the card still
  // counts; eleven are 660,000 ms, so the wait has ended and the late callback changes nothing.
  await vi.advanceTimersByTimeAsync(minutes * 60_000);
  takeCard();
  await vi.advanceTimersByTimeAsync(1000);
  expect(purchases()).toEqual(bought);
  page.remove();
});

test("whoever leaves while the card is checked buys nothing, and sees no late error of the provider", async () => {
  await choose("12");
  const page = openCard();
  // Lets the card fields finish loading, so that hostedPaymentFieldsCreation has been called and
  // its error handler can be used below.
  await vi.advanceTimersByTimeAsync(0);
  page.find("button.is-wide")?.click();
  await vi.advanceTimersByTimeAsync(1000);
  visit("#servicePackagePaymentStepOne/12");
  // The code "500" is one for which the page would show a message and offer to end the purchase,
  // if the user were still there.
  hostedPaymentFieldsCreation.mock.lastCall?.[1].onFieldEventHandler.onError("ccn", "500");
  takeCard();
  await vi.advanceTimersByTimeAsync(1000);
  expect(purchases()).toEqual([]);
  expect(messages).not.toHaveBeenCalledWith("Error");
  page.remove();
});

test('two taps on "Buy Now" buy a plan only once, even while the app checks whether an earlier purchase succeeded', async () => {
  vi.spyOn(updateAgent, "pollAfresh").mockResolvedValue(true);
  updateAgent.agentModel.set({ polling: true });
  await choose("12");
  // The garbled answer leaves it open whether the first purchase succeeded. The next "Buy Now"
  // therefore has to find that out before it submits a card.
  house.simulator.faults.add({ garble: true }, { on: "SetServicePackage" });
  await servicePackagePayment.buy();
  const page = openCard();
  for (const _ of [1, 2]) page.find("button.is-wide")?.click();
  // Long enough for the check of the earlier purchase to end. Only then is the card submitted, and
  // once for both taps.
  await vi.advanceTimersByTimeAsync(31_000);
  expect(submitCredentials).toHaveBeenCalledOnce();
  takeCard();
  await vi.advanceTimersByTimeAsync(1000);
  // The earlier purchase, and the one after the taps.
  expect(purchases()).toEqual(["12", "12"]);
  page.remove();
  updateAgent.resetPolling();
});
