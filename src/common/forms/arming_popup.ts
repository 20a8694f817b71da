import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import { DialogPopup } from "@/common/popups/dialog_popup";
import type { PopupViewOptions } from "@/common/popups/popup";
import { type Content, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { updateAgent } from "@/services/polling/update_agent";

interface ArmingOptions extends PopupViewOptions {
  /** Names of devices, by their fault. */
  modelParams: Partial<Record<"tampered" | "opened" | "connection", readonly string[]>>;
}

/**
 * Lists the devices that keep the hub from arming. A device is ticked as soon as its fault is over.
 */
export default class ArmingPopup extends DialogPopup {
  /**
   * The names of the devices whose fault a poll has returned. For all other devices, the polled
   * state may still be older than the fault.
   */
  readonly #known = new Set<string>();

  constructor(options: ArmingOptions) {
    super(
      {
        title: "popupFailedArmTitle",
        message: () => this.#describe(),
        buttons: [
          { does: "cancel", label: "popupCancel" },
          { does: "accept", label: "popupForceArm", kind: "caution" },
        ],
      },
      options,
    );
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
  }

  #describe(): Content {
    const { tampered = [], opened = [], connection = [] } = this.options.modelParams ?? {};
    const faults: [name: string, devices: readonly string[]][] = [
      [getText("armingWarningMessageTamperedDevice"), tampered],
      [getText("armingWarningMessageOpenZone"), opened],
      [getText("armingWarningMessageConnectionLost"), connection],
    ];
    return html`<p>${getText("armingWarningMessageInit")}</p>
      ${faults.map(([fault, names]) =>
        names.length
          ? html`<p>${fault}:</p>
              <ul class="faults" role="list" aria-live="polite">
                ${names.map((name) => html`<li aria-atomic="true">${this.#row(name, { isOpened: names === opened, isLost: names === connection })}</li>`)}
              </ul>`
          : nothing,
      )}`;
  }

  /**
   * Draws a device's row. The hub sends only names. If several devices have this name, the row
   * shows nothing else, since it could be any of them.
   */
  #row(name: string, told: { isOpened: boolean; isLost: boolean }): Content {
    const [device, another] = devicesManager.where({ Name: name });
    if (!device || another) return name;
    const isFaulty = device.hasOpen() || device.hasTampered() || device.hasSupervisionFault();
    if (isFaulty) this.#known.add(name);
    const isKnown = this.#known.has(name);
    const isOpen = isKnown ? device.hasOpen() : told.isOpened;
    // A device without a connection may have been opened since, so it isn't shown as closed.
    const isLost = !isOpen && (isKnown ? device.hasSupervisionFault() : told.isLost);
    const picture = isLost
      ? icon("icon-ic_lost_connection")
      : deviceFace({ ...device.attributes, isOpen }).icon;
    const isRight = isKnown && !isFaulty && !updateAgent.isBehind();
    return html`${picture ?? nothing}<span>${name}</span>${
      isRight ? icon("check", texts.devicesSection.statusOk) : nothing
    }`;
  }
}
