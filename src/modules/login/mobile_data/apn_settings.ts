/*
 * Adapts the common mobile data form to a device that has no account yet: the numbers go out with
 * the registration's own request, and both the lists and the way back use the hub's or the
 * repeater's addresses.
 */
import type { Markup } from "@/base/view";
import { MobileDataForm } from "@/common/forms/mobile_data_form";
import { page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { setPanelApnInRegestration } from "@/services/settings/mobile_data";
import { type ApnOptions, addressesOf } from "./apn_addresses";

/** The mobile data settings of a hub or repeater that isn't registered yet. */
export default class NewHubMobileData extends MobileDataForm<ApnOptions> {
  /**
   * Initialized after the base class's constructor, so the options are already there.
   */
  readonly #addresses = addressesOf(this.options);

  override className(): string {
    return "page-wrapper";
  }

  override template(): Markup {
    return page({ title: texts.ftr.apn, onBack: this.leave, content: super.template() });
  }

  override lists = () => this.#addresses;
  /**
   * `send` passes on the serial number, so the form has to ask for it.
   */
  override asksForSerial = () => true;

  override send(phoneNumber: string, serialNumber: string) {
    return setPanelApnInRegestration({ phoneNumber, serialNumber });
  }

  override leave = (): void => {
    location.hash = this.#addresses.serial;
  };
}
