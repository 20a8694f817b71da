import ApnOperatorList from "@/common/forms/apn_operator_list";
import { texts } from "@/i18n/manager";
import { type ApnOptions, addressesOf } from "./apn_addresses";

/** The same choice as in the settings, for a hub or repeater that isn't registered yet. */
export default class NewHubOperator extends ApnOperatorList<ApnOptions> {
  override ownPage() {
    return { title: texts.ftr.operator, back: addressesOf(this.options).settings };
  }

  /** Sorts the operators by name. In the settings they aren't sorted. */
  override choices() {
    return super.choices()?.toSorted((one, other) => (one.value < other.value ? -1 : 1));
  }
}
