/*
 * Has the server check a hub's serial number and, unless it is refused, begins a registration with
 * it at step two. `SerialForm` supplies the field and calls `submit`, whose result is the error to
 * show, if any.
 */
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { errorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { fromHere } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { withSpinner } from "@/services/requests/waits";
import { SerialForm } from "./serial_form";
import { goTo, wizardPage } from "./wizard_page";

const { OK, UnkownError } = codes.errors;

/** Asks for the serial number of the hub to be registered. */
export default class HubSerial extends SerialForm {
  override onShow(): void {
    super.onShow();
    // Returning to this step drops the earlier serial number and the selected place, so they don't
    // carry over to another hub.
    ftrManager.setSerial();
    panelSettings.clearSelectedCountry();
    panelSettings.clearSelectedTimeZone();
  }

  override template(): Markup {
    return wizardPage({
      step: 1,
      title: texts.ftr.hubSerial,
      onBack: this.back,
      content: this.form(),
    });
  }

  override instruction = () => texts.ftr.instractionText;
  /**
   * `SerialForm` hands `back` on as a bare function, so it must work without `this`.
   */
  override back = goTo("#login");

  override async submit(serial: string): Promise<string | undefined> {
    const { isHere } = fromHere();
    const outcome = await withSpinner(() => ftrManager.isPanelReadyforRegistation(serial));
    // Returns no error text, so the field isn't marked and the same number can be submitted again.
    if (outcome.kind !== "reply" || !isHere()) return undefined;
    // A reply without a code counts as accepted.
    const { Response = OK } = outcome.reply;
    // An unknown error doesn't stop the registration, since the server checks the serial number
    // again when the hub is registered.
    if (Response !== OK && Response !== UnkownError) return errorText(outcome.reply);
    ftrManager.setSerial(serial);
    ftrManager.clearFtrData();
    ftrManager.setHubName("");
    panelSettings.setPanelCountryName("");
    panelSettings.setTimeZoneName("");
    location.hash = "#ftrStepTwo";
    return undefined;
  }
}
