import { Model } from "@/base/model";
import { isAccepted, post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { NumericHubAccount } from "@/wire/reply";
import { type Purchase, setServicePackage } from "./offers";

/** The buyer, and the country by its name, too. */
interface BillingInfo extends Purchase {
  country: string;
}

interface Payment {
  /** With which the provider's card fields are built. */
  token: { text: string; account: NumericHubAccount };
  vatValue: number;
  billing: BillingInfo;
}

/** What a purchase needs between the choice of a plan and its end. Nothing of it is stored. */
class ServicePackagePayment extends Model<Payment> {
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

  async getVatValueAndPercentage(billing: BillingInfo) {
    const outcome = await post("ServicePackages/GetVatValueAndPercentage", {
      ...numericHubAccountFields(),
      countryId: billing.countryId,
      servicePackageId: billing.packageId,
    });
    if (isAccepted(outcome)) {
      this.set({ vatValue: outcome.reply.vatValue ?? 0, billing });
    }
    return outcome;
  }

  /** Buys the plan with the card that the provider has taken. */
  async buy() {
    const { billing, token } = this.attributes;
    if (!billing || !token) return undefined;
    const { country, ...purchase } = billing;
    const outcome = await setServicePackage(purchase, token.text);
    if (isAccepted(outcome)) {
      this.unset("billing");
    }
    return outcome;
  }
}

export const servicePackagePayment = forHub(new ServicePackagePayment());
