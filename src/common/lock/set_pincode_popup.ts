import { getText } from "@/i18n/manager";
import { PincodePopup } from "./pincode_popup";

/** Takes a new PIN, or the same once more. */
export class SetPincodePopup extends PincodePopup {
  protected override validate(digits: string): void {
    const { pincode = digits } = this.options;
    if (digits === pincode) this.complete();
    else this.fail(getText(["errors", "pincodeDoesntMatchTitle"]));
  }
}
