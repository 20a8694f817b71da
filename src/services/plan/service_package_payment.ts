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

/** The buyer, and the country by its name, too. */
interface BillingInfo extends Purchase {
  country: string;
}

interface Payment {
  /** With which the provider's card fields are built. */
  token: { text: string; account: NumericHubAccount };
  vatValue: number;
  billing: BillingInfo;
  unanswered: Unanswered;
}

/** Purchases that the server may have taken although no answer came. */
interface Unanswered {
  packageIds: readonly string[];
  /** Before the first of them. */
  plans: readonly PlanMark[];
  /** When the answer to the last of them got lost; until then, when it was sent. */
  lostAt: number;
}

/** How long the server may take to show a plan that was bought. */
const patience = 30_000;
const timeBetweenPolls = 2000;

/** What a purchase needs between the choice of a plan and its end. Nothing of it is stored. */
class ServicePackagePayment extends Model<Payment> {
  /** Whether the purchase that is under way has been accepted. */
  #isAccepted: Promise<boolean> | undefined;
  /** For whom the taxes were last asked. */
  #lastAsked: BillingInfo | undefined;

  override clear(): this {
    // The account that it belongs to may be gone by now, so the token has kept it.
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

  /** Whether the server holds none any more. */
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

  /** An answer that comes after a later question is ignored: it is about a plan that was left. */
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

  /** Buys the plan with the card that the provider has taken. */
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
    // An answer without a code says no more than one that got lost.
    const isRefused = outcome.kind === "reply" && outcome.reply.Response !== undefined;
    if (isAccepted(outcome)) this.#finish();
    else if (isRefused) this.set({ unanswered });
    else if (outcome.kind !== "outdated") noteUnanswered();
    return outcome;
  }

  /** Whether somebody who buys might pay twice. */
  isUnanswered = () => this.has("unanswered");

  /**
   * What has become of a purchase without an answer. The server may show the plan late, so one poll
   * without it proves nothing. "unknown" if the last poll has failed.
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

/** By what a purchase shows on the plan or on the one that follows it. */
function markPlans() {
  const { attributes } = panelServicePackage;
  return [attributes, attributes.nextServicePackage].map((plan) => ({
    id: plan?.id,
    ends: [plan?.packagePanelEndDate, plan?.panelEndDate].map(toMilliseconds).join(),
  }));
}

/** Whether one of the purchases shows on the plan, or on the one that follows it. */
function showsPlan({ packageIds, plans }: Unanswered): boolean {
  return markPlans().some(
    ({ id, ends }, index) =>
      packageIds.some((packageId) => sameId(packageId, id)) &&
      !(sameId(id, plans[index]?.id) && ends === plans[index]?.ends),
  );
}

export const servicePackagePayment = forHub(new ServicePackagePayment());
