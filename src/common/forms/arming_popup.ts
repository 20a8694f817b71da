import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import { DialogPopup } from "@/common/popups/dialog_popup";
import type { PopupViewOptions } from "@/common/popups/popup";
import { type Content, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";

interface ArmingOptions extends PopupViewOptions {
  /** Names of devices, by their fault. */
  modelParams: Partial<Record<"tampered" | "opened" | "connection", readonly string[]>>;
}

/** What keeps the hub from arming, ticked as soon as it is put right. */
export default class ArmingPopup extends DialogPopup {
  /** Names of devices whose fault the polls have told of by now: only then they can tell of its end. */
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

  /** The hub names devices, and nothing else: of several with one name it could be any. */
  #row(name: string, told: { isOpened: boolean; isLost: boolean }): Content {
    const [device, another] = devicesManager.where({ Name: name });
    if (!device || another) return name;
    const isFaulty = device.hasOpen() || device.hasTampered() || device.hasSupervisionFault();
    if (isFaulty) this.#known.add(name);
    const isKnown = this.#known.has(name);
    const isOpen = isKnown ? device.hasOpen() : told.isOpened;
    // What can't be heard may be open by now.
    const isLost = !isOpen && (isKnown ? device.hasSupervisionFault() : told.isLost);
    const picture = isLost
      ? icon("icon-ic_lost_connection")
      : deviceFace({ ...device.attributes, isOpen }).icon;
    const isRight = isKnown && !isFaulty;
    return html`${picture ?? nothing}<span>${name}</span>${
      isRight ? icon("check", texts.devicesSection.statusOk) : nothing
    }`;
  }
}
