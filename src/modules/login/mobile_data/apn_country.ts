import ApnCountryList from "@/common/forms/apn_country_list";
import { texts } from "@/i18n/manager";
import { type ApnOptions, addressesOf } from "./apn_addresses";

/** The same choice as in the settings, for a hub or repeater that isn't registered yet. */
export default class NewHubCountry extends ApnCountryList<ApnOptions> {
  override ownPage() {
    return { title: texts.ftr.countryName, back: addressesOf(this.options).settings };
  }
}
