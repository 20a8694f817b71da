/*
 * Gives the shared mobile data form its addresses, its way of sending and its way out.
 */
import { PubSubService } from "@/base/bus";
import { MobileDataForm } from "@/common/forms/mobile_data_form";
import { sendSMSToHub } from "@/services/settings/mobile_data";

/** The mobile data settings of the current hub. */
export default class ApnSettings extends MobileDataForm {
  override lists() {
    const address = "#settings/places/apnSettings";
    // The operators' address redirects to this form while getAPN() returns nothing.
    return { countries: `${address}/countryList`, operators: `${address}/OperatorList` };
  }

  override send(sim: string) {
    return sendSMSToHub(sim);
  }

  override leave(): void {
    PubSubService.publish("routeBack");
  }
}
