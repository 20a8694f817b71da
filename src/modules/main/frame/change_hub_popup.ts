/*
 * Lists the account's hubs in a dialog and switches to the tapped one. Whether it is open is kept
 * as isOpen in the view model, which the template turns into the is-open class. Cancelling clears
 * that flag and waits for the slide, while a tapped row reports acceptance at once.
 */
import { html } from "lit-html";
import { Popup } from "@/common/popups/popup";
import { iconButton, listRow, recordList } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";

type Hub = ReturnType<typeof hubsService.getCollectionData>[number];

const slideTime = 500;

/** Slides down below the header and lets the user go to another hub of the account. */
export default class ChangeHubPopup extends Popup {
  override onShow(): void {
    this.listenTo(hubsService, "sync", this.renderSoon);
    // The first rendering has to be the closed state, so is-open follows 100 ms later and there is
    // a change to animate.
    this.after(100, () => this.viewModel.set({ isOpen: true }));
  }

  override template() {
    const { title, isOpen } = this.viewModel.attributes;
    const current = panelSettings.getCurrentPanelId();
    return html`<div class="hub-switcher ${isOpen ? "is-open" : ""}">
      <div class="hub-switcher-strip is-tappable js-cancel"></div>
      <div class="hub-switcher-box">
        <div role="dialog" aria-modal="true" aria-label=${title} tabindex="-1">
          ${recordList(
            hubsService.getCollectionData(),
            ({ PanelId }) => PanelId,
            (hub) =>
              listRow({
                title: hub.HubName,
                current: sameId(hub.PanelId, current),
                onTap: () => this.#choose(hub),
              }),
            title,
          )}
          ${iconButton("chevron-up", getText("popupClose"), { class: "js-cancel" })}
        </div>
      </div>
    </div>`;
  }

  override cancel(event: Event): void {
    this.viewModel.set({ isOpen: false });
    // The popup stays for another 500 ms after is-open has gone, or the slide would be cut off.
    this.after(slideTime, () => super.cancel(event));
  }

  #choose({ PanelId, HubName }: Hub): void {
    // A tap on the current hub switches nothing and is just accepted.
    if (!sameId(PanelId, panelSettings.getCurrentPanelId())) {
      hubsService.changeHub(PanelId, HubName);
    }
    this.triggerMethod("popup:accept", this);
  }
}
