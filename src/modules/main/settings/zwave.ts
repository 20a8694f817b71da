/*
 * Starts one of three network actions from a button. Each goes through #begin(), which runs it at
 * once if exactly one hub or repeater is possible. Otherwise the action is stored as temporary
 * data and the user is sent to a selection screen. When this screen is shown again with both an
 * action and a PanelId stored, onShow() runs the action from the same table.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { ask } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { devicesManager } from "@/services/devices/devices_manager";
import { reportAction } from "@/services/phone/analytics";
import {
  clearTmpData,
  getTmpData,
  type NetworkAction,
  setTempData,
} from "@/services/settings/zwave_network";
import type { Id } from "@/wire/reply";
import { resetController, updateNetwork } from "./zwave_network";

/** Maintains the Z-Wave network of the hub, or of one of its repeaters. */
export default class ZwaveSettings extends View<ScreenOptions> {
  /**
   * The first two get the view's removal signal, so that they can react when this screen goes
   * away. The third leaves for another screen and passes the hub on through newDeviceChoices.
   */
  readonly #actions: Record<NetworkAction, (panelId: Id) => void> = {
    networkUpdate: (panelId) => void updateNetwork(panelId, this.removal),
    resetToFactory: (panelId) => void resetController(panelId, this.removal),
    unPairDevice: (PanelId) => {
      newDeviceChoices.set({ PanelId });
      location.hash = "#controls&RemoveZWave";
    },
  };

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(devicesManager, "add remove reset", this.renderSoon);
  }

  /** Continues an action for which the user had to choose a hub first. */
  override onShow(): void {
    const { pendingAction, PanelId } = getTmpData();
    if (!pendingAction || PanelId === undefined) return;
    // Cleared before the action runs, so that showing the screen again doesn't repeat it.
    clearTmpData();
    // The choice was for this action only, not for the next device that is added.
    newDeviceChoices.unset("PanelId");
    this.#actions[pendingAction](PanelId);
  }

  override template(): Markup {
    const { networkUpdate, resetFactory, "pairingZ-Wave": unpair } = texts.settings;
    return html`<div class="stack">
      ${button(networkUpdate, {
        wide: true,
        disabled: devicesManager.getControllableDevices().length < 2,
        onTap: () => this.#update(),
      })}
      ${button(unpair, { wide: true, kind: "secondary", onTap: () => this.#unpair() })}
      ${button(resetFactory, { wide: true, kind: "danger", onTap: () => void this.#reset() })}
      <p class="muted is-centred">${markup(["settings", "zwaveMessage"])}</p>
    </div>`;
  }

  #update(): void {
    if (this.#begin("networkUpdate")) reportAction("settings_zWaveNetworkUpdate");
  }

  #unpair(): void {
    if (this.#begin("unPairDevice")) reportAction("settings_zWaveUnpairDevice");
  }

  async #reset(): Promise<void> {
    const { title, message, cancel, Ok: ok } = texts.settings.popups.resetToFactoryPopup;
    reportAction("settings_zWaveResetToFactory");
    // The question can outlast the screen. Without the check for removal, a late answer would
    // still start the reset.
    if ((await ask({ title, message, cancel, ok })) && !this.isRemoved) {
      this.#begin("resetToFactory");
    }
  }

  /** Starts an action. Returns false if the user has to choose a hub or repeater first. */
  #begin(pendingAction: NetworkAction): boolean {
    // With [5] the action starts for 5. With [5, 8] the user has to choose, and with an empty list
    // panelId is undefined, which leads to the selection, too.
    const [panelId, ...others] = devicesManager.getPanelIDsWithMainZwaveController();
    const isClear = panelId !== undefined && others.length === 0;
    if (isClear) this.#actions[pendingAction](panelId);
    else {
      setTempData({ pendingAction });
      location.hash = "#selectPanelForZwaveSettingsAction";
    }
    return isClear;
  }
}
