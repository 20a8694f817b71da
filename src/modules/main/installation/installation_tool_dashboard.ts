import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { button, type Content, card, list, listRow, page, spinner } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { isAccepted } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";

/** How long to wait for a poll that shows the extended time, in milliseconds. */
const longestReport = 5000;

/** The installer's start page while the hub is in installation mode. */
export default class InstallationToolDashboard extends Popup {
  /** Null until a poll has returned the time. */
  #endTime = installationToolService.getEndTime();
  #isExtending = false;

  constructor(options: PopupViewOptions) {
    super(options);
    location.hash = "#dashboard";
    this.listenTo(installationToolService, "installationInfoUpdated", (time: string | null) => {
      if (time === this.#endTime) return;
      this.#endTime = time;
      this.render();
    });
    this.listenTo(installationToolService, "installationTimeWasExtended", () =>
      this.#showExtending(false),
    );
  }

  /** The mode may have ended while the installer read the first message or added a device. */
  override onShow(): void {
    if (!installationToolService.isInInstallationMode()) this.#leave();
  }

  override template(): Markup {
    const t = texts.installationTool;
    return html`<div class="installer" role="dialog" aria-modal="true" aria-label=${t.installationToolTitle} tabindex="-1">
      ${page({
        title: t.installationToolTitle,
        onBack: () => this.#leave(),
        content: html`<div class="stack">
          ${list([
            listRow({
              icon: "add",
              title: t.testNewDevice,
              chevron: true,
              onTap: () => this.#leave("#controls/add&noAnim"),
            }),
            listRow({
              icon: "search",
              title: t.testExistingDevice,
              chevron: true,
              onTap: () => this.#leave("#controls&noAnim"),
            }),
          ])}
          ${card(
            html`<p class="muted">${t.installationModeWillEnd}</p>
              <p class="installer-end">${this.#endTime ?? this.#waiting}</p>`,
          )}
        </div>
        <div class="btn-container-bottom">
          ${button(t.endInstallation, { kind: "secondary", onTap: () => this.#end() })}
          ${button(this.#isExtending ? t.extending : t.extend, {
            busy: this.#isExtending,
            onTap: () => this.#extend(),
          })}
        </div>`,
      })}
    </div>`;
  }

  /** A spinner while the time is loading. There is none if the hub has ended the mode by itself. */
  get #waiting(): Content {
    return installationToolService.isInInstallationMode() ? spinner(getText("loading")) : nothing;
  }

  override wayOut(): HTMLElement | null {
    return this.find("header button");
  }

  #leave(address?: string): void {
    if (address) location.hash = address;
    this.triggerMethod("popup:cancel", this);
  }

  #end(): void {
    if (installationToolService.isInInstallationProcess()) {
      const { signalStrengthTestInProgress } = texts.installationTool.toasts;
      PubSubService.publish("openToast", signalStrengthTestInProgress);
      return;
    }
    void installationToolService.stopInstallationMode(true);
    this.#leave();
  }

  async #extend(): Promise<void> {
    this.#showExtending(true);
    const outcome = await installationToolService.extendInstallationTime();
    // If the mode was extended just before, its end may stay the same. Then no event ends the wait.
    if (isAccepted(outcome)) this.after(longestReport, () => this.#showExtending(false));
    else {
      this.#showExtending(false);
      tellUnexplained(outcome);
    }
  }

  #showExtending(isExtending: boolean): void {
    this.#isExtending = isExtending;
    if (!this.isRemoved) this.render();
  }
}
