import { Model } from "@/base/model";
import { sameId } from "@/lib/ids";
import { onceAtATime } from "@/lib/once_at_a_time";
import { waitUntil } from "@/lib/wait";
import { updateAgent } from "@/services/polling/update_agent";
import { isAccepted, post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { forHub, untilSessionEnds } from "@/services/session/lifetime";
import type { NumericHubAccount } from "@/wire/reply";
import { type Purchase, setServicePackage } from "./offers";
import { panelServicePackage } from "./panel_service_package";
import { toMilliseconds } from "./plan_times";

/** The purchase, with the country also by its name. */
interface BillingInfo extends Purchase {
  country: string;
}

interface Payment {
  /**
   * Needed for the payment provider's card fields. The account is stored to delete the token later.
   */
  token: { text: string; account: NumericHubAccount };
  vatValue: number;
  billing: BillingInfo;
  unanswered: Unanswered;
}

/** Purchases that the server may have accepted although their answers got lost. */
interface Unanswered {
  packageIds: readonly string[];
  /** The present and the next plan before the first of these purchases. */
  plans: readonly PlanMark[];
  /** When the last of them was sent or, after that, when its answer got lost. */
  lostAt: number;
}

/** How long the server may take to show a plan that was bought, in milliseconds. */
const patience = 30_000;
const timeBetweenPolls = 2000;

/** The data of a purchase, from the choice of a plan to the end. Nothing of it is stored. */
class ServicePackagePayment extends Model<Payment> {
  /** Resolves to whether the purchase that is under way was accepted. */
  #isAccepted: Promise<boolean> | undefined;
  /** The buyer and the plan of the last request for the taxes. */
  #lastAsked: BillingInfo | undefined;

  override clear(): this {
    // Uses the account that was stored with the token, since the user may be logged out by now.
    void this.deleteBlueSnapToken();
    return super.clear();
  }

  getPaymentToken = () => this.get("token")?.text;

  async getBlueSnapPaymentFieldsTokenRequest() {
    const account = numericHubAccountFields();
    const outcome = await post("ServicePackages/GetBlueSnapPaymentFieldsToken", account);
    const text = outcome.kind === "reply" && outcome.reply.Token;
    if (text) this.set({ token: { text, account } });
    return outcome;
  }

  /** Deletes the token on the server. Resolves to whether the server has none any more. */
  async deleteBlueSnapToken(): Promise<boolean> {
    const token = this.get("token");
    if (!token) return true;
    const outcome = await post(
      "ServicePackages/DeleteBlueSnapPaymentFieldsToken",
      { ...token.account, token: token.text },
      { doNotThrowError: true, outlivesSession: true },
    );
    const isDeleted = isAccepted(outcome);
    if (isDeleted && this.get("token") === token) this.unset("token");
    return isDeleted;
  }

  /** Forgets the buyer. An answer about the taxes that is still on its way is ignored, too. */
  forgetBilling(): void {
    this.#lastAsked = undefined;
    this.unset("billing");
  }

  /**
   * Requests the taxes. The answer is ignored if there was a later request, such as for another
   * plan.
   */
  async getVatValueAndPercentage(billing: BillingInfo) {
    this.#lastAsked = billing;
    const outcome = await post("ServicePackages/GetVatValueAndPercentage", {
      ...numericHubAccountFields(),
      countryId: billing.countryId,
      servicePackageId: billing.packageId,
    });
    if (isAccepted(outcome) && this.#lastAsked === billing) {
      this.set({ vatValue: outcome.reply.vatValue ?? 0, billing });
    }
    return outcome;
  }

  /** Buys the plan with the card that the provider has accepted. */
  async buy() {
    const { billing, token, unanswered } = this.attributes;
    if (!billing || !token) return undefined;
    const { country, ...purchase } = billing;
    const { packageIds = [], plans = markPlans() } = unanswered ?? {};
    const noteUnanswered = () => {
      const lostAt = performance.now();
      this.set({ unanswered: { packageIds: [...packageIds, billing.packageId], plans, lostAt } });
    };
    noteUnanswered();
    const sending = setServicePackage(purchase, token.text);
    const accepted = sending.then(isAccepted);
    this.#isAccepted = accepted;
    const outcome = await sending;
    if (this.#isAccepted === accepted) this.#isAccepted = undefined;
    // An answer without a code leaves open whether the plan was bought, like one that got lost.
    const isRefused = outcome.kind === "reply" && outcome.reply.Response !== undefined;
    if (isAccepted(outcome)) this.#finish();
    else if (isRefused) this.set({ unanswered });
    else if (outcome.kind !== "outdated") noteUnanswered();
    return outcome;
  }

  /**
   * Whether the result of a purchase is unknown, so that buying again might cost the user twice.
   */
  isUnanswered = () => this.has("unanswered");

  /**
   * Finds out whether a purchase without an answer was successful. Polls for a while, since the
   * server may take some time to show the new plan. "unknown" means that the last poll has failed,
   * or that the app has stopped polling.
   */
  findUnanswered = onceAtATime(async (): Promise<"bought" | "notBought" | "unknown"> => {
    if (await this.#isAccepted) return "bought";
    const { unanswered } = this.attributes;
    if (!unanswered) return "notBought";
    const ended = untilSessionEnds();
    const isPolling = () => updateAgent.agentModel.get("polling");
    for (;;) {
      const isAnswered = await updateAgent.pollAfresh();
      if (ended.aborted) return "unknown";
      if (showsPlan(unanswered)) {
        this.#finish();
        return "bought";
      }
      const now = performance.now();
      if (now >= unanswered.lostAt + patience) return isAnswered ? "notBought" : "unknown";
      const isDue = () => performance.now() >= now + timeBetweenPolls;
      await waitUntil(() => isDue() || !isPolling(), ended);
      if (ended.aborted || !isPolling()) return "unknown";
    }
  });

  #finish(): void {
    this.unset("billing");
    this.unset("unanswered");
  }
}

type PlanMark = ReturnType<typeof markPlans>[number];

/** Returns what a purchase changes in the present or in the next plan: the id or the end dates. */
function markPlans() {
  const { attributes } = panelServicePackage;
  return [attributes, attributes.nextServicePackage].map((plan) => ({
    id: plan?.id,
    ends: [plan?.packagePanelEndDate, plan?.panelEndDate].map(toMilliseconds).join(),
  }));
}

/** Whether the present or the next plan shows that one of the purchases was successful. */
function showsPlan({ packageIds, plans }: Unanswered): boolean {
  return markPlans().some(
    ({ id, ends }, index) =>
      packageIds.some((packageId) => sameId(packageId, id)) &&
      !(sameId(id, plans[index]?.id) && ends === plans[index]?.ends),
  );
}

export const servicePackagePayment = forHub(new ServicePackagePayment());
