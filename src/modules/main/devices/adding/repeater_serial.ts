/*
 * Shows the form for a repeater's serial number and passes what is submitted to `addRepeater`,
 * whose result goes back to the form.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { fitted, page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { SerialForm } from "@/modules/login/registration/serial_form";
import { goTo } from "@/modules/login/registration/wizard_page";
import { navigationState } from "@/services/navigation/navigation_state";
import { addRepeater } from "./repeater";

/** Asks for the serial number of the repeater to add. */
export default class RepeaterSerial extends SerialForm {
  override template(): Markup {
    return page({
      title: texts.ftr.registarion,
      onBack: this.back,
      content: html`<h2 class="wizard-title">${fitted(texts.ftr.repeaterSerial)}</h2>
        ${this.form()}`,
    });
  }

  override instruction = () => texts.ftr.instractionTextRepeater;
  override back = () => navigationState.checkIfCanGoBack(goTo("#controls/add"));

  override submit(serial: string): Promise<string | undefined> {
    // Resolves to a text only if the number itself is at fault. `undefined` doesn't prove success,
    // since `addRepeater` tells the user about other failures itself.
    return addRepeater(serial, this.removal);
  }
}
