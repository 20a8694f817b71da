import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { loginService } from "@/services/session/login_service";
import { wizardPage } from "./wizard_page";

/** Tells the owner that the hub is registered. The button logs them in. */
export default class RegistrationEnd extends View {
  readonly #name = ftrManager.getFtrData().name ?? "";
  readonly #hubName = ftrManager.getHubName();
  /**
   * A login may fail after it has deleted the registration's data. With this copy the user can try
   * again.
   */
  readonly #hub = ftrManager.getNewHub();

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // Deletes the data of the earlier steps, since none of them can be repeated: the hub is
    // registered.
    ftrManager.setSerial();
    ftrManager.clearFtrData();
    ftrManager.setHubName("");
  }

  override template(): Markup {
    const { congrag, yourNewHub, countinueToApp } = texts.ftr;
    return wizardPage({
      step: 4,
      title: `${congrag} ${this.#name} !`,
      content: html`<div class="wizard-end">
          <div class="wizard-figure">${icon("icon-ic_hub")}<span>${icon("check")}</span></div>
          <p>${yourNewHub}<br /><b>"${this.#hubName}"</b></p>
        </div>
        <div class="btn-container-bottom">
          ${button(countinueToApp, { onTap: this.#logIn })}
        </div>`,
    });
  }

  #logIn = (): void => {
    if (!this.#hub) return;
    const { panelId, userName, password } = this.#hub;
    panelSettings.setCurrentPanelName(this.#hubName);
    panelSettings.setCurrentPanelId(panelId);
    loginService.tryLogin(userName, password, true);
  };
}
