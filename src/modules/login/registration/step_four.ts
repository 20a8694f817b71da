import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { loginService } from "@/services/session/login_service";
import { wizardPage } from "./wizard_page";

/** The hub is registered. Its owner is logged in from here. */
export default class RegistrationEnd extends View {
  readonly #name = ftrManager.getFtrData().name ?? "";
  readonly #hubName = ftrManager.getHubName();
  /** A login that gets lost half way has ended the registration, and can be tried again. */
  readonly #hub = ftrManager.getNewHub();

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // From here no way leads back: the hub has its owner.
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
