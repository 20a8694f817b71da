import { getText } from "@/i18n/manager";
import { PincodePopup } from "./pincode_popup";

/** Asks for a new PIN, or for the same PIN again to confirm it. */
export class SetPincodePopup extends PincodePopup {
  protected override validate(digits: string): void {
    const { pincode = digits } = this.options;
    if (digits === pincode) this.complete();
    else this.fail(getText(["errors", "pincodeDoesntMatchTitle"]));
  }
}
