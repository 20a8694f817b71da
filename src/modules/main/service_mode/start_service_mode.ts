/*
 * Asks for consent and then starts the service mode. Cancel, the back control of the page and the
 * phone's back button share goBack, so all three leave in the same way without a request. A tap on
 * OK leads to the service mode screen only if the mode is on by then.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { button, intro, page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { reportAction } from "@/services/phone/analytics";
import { withSpinner } from "@/services/requests/waits";
import { requestServiceMode, startRefusals } from "@/services/service_mode/request";
import { serviceMode } from "@/services/service_mode/service_mode";

const goBack = () => PubSubService.publish("routeBack");

/** Asks before the hub stops sending tamper messages for a while. */
export default class StartServiceMode extends View {
  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", goBack);
  }

  override template(): Markup {
    const { serviceModeTitle, popups } = texts.serviceMode;
    return page({
      title: serviceModeTitle,
      onBack: goBack,
      content: html`
        ${intro(popups.startServiceMode, popups.startServiceModeText, "icon-replace_batteries")}
        <div class="btn-container-bottom">
          ${button(popups.startServiceModeCancel, { kind: "secondary", onTap: goBack })}
          ${button(popups.startServiceModeOk, { onTap: () => this.#start() })}
        </div>`,
    });
  }

  async #start(): Promise<void> {
    reportAction("settings_startServiceMode");
    // Taken before the wait, while the screen of the tap is still the one shown.
    const { goTo } = fromHere();
    // If the mode is on already, || skips the request and its spinner. Otherwise the result of the
    // request decides, and a falsy one leaves the user on this page.
    const isOn =
      serviceMode.isOn() ||
      (await withSpinner(() => requestServiceMode("Start", startRefusals(), this.removal)));
    if (isOn) goTo("#serviceMode");
  }
}
