/*
 * Shows when the running service mode ends and sends the requests to end or extend it. Both
 * buttons go through requestServiceMode with a table of refusals, and the screen draws itself
 * again when the service reports a change.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, intro } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { RefusalTable } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { requestServiceMode, startRefusals } from "@/services/service_mode/request";
import { serviceMode } from "@/services/service_mode/service_mode";

/** Shows when the service mode ends, with buttons to end and to extend it. */
export default class ServiceModeScreen extends View {
  override viewModel = new Backbone.Model({ isExtending: false });

  override onShow(): void {
    this.listenTo(serviceMode, "change", this.renderSoon);
  }

  override template(): Markup {
    const { serviceModeEndTime, serviceModeExtendTime, serviceModeExtending, serviceModeWillEnd } =
      texts.serviceMode;
    const isExtending = Boolean(this.viewModel.get("isExtending"));
    return html`<div class="centred">
      ${intro(`${serviceModeWillEnd} ${serviceMode.getEndTime()}`, undefined, "icon-replace_batteries")}
      <div class="btn-container-bottom">
        ${button(serviceModeEndTime, { kind: "secondary", onTap: () => this.#end() })}
        ${button(isExtending ? serviceModeExtending : serviceModeExtendTime, {
          busy: isExtending,
          onTap: () => this.#extend(),
        })}
      </div>
    </div>`;
  }

  #end(): void {
    // Passing this.removal ties the request to the life of this screen. The spinner covers the
    // wait here, while #extend shows its wait in the button.
    void withSpinner(() => requestServiceMode("End", refusals(), this.removal));
  }

  async #extend(): Promise<void> {
    // While this flag is set, the template gives the button its other label and marks it as busy.
    this.viewModel.set({ isExtending: true });
    // The later spread wins, so an entry of refusals() replaces one of the same name from
    // startRefusals().
    await requestServiceMode("Extend", { ...startRefusals(), ...refusals() }, this.removal);
    this.viewModel.set({ isExtending: false });
  }
}

function refusals(): RefusalTable {
  return {
    PanelNotConnected: () => {
      location.hash = "#dashboard";
    },
    // Needs no message, since the next poll closes this page.
    PanelNotInServiceMode: () => undefined,
  };
}
