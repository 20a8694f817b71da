import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { button, type Content, controlRow, dialog, field, list } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";

interface NewDeviceOptions extends PopupViewOptions {
  /** The name of the device's kind, if the app knows it. */
  deviceTypeName: string | undefined;
  deviceName: string;
  serialNumber?: string;
  /** The hub's controller has joined another Z-Wave network. */
  isJoin?: boolean;
  /**
   * Only for a controller that joined. The names are misleading: `security` means that only a part
   * succeeded, and `partial` that the security process failed.
   */
  security?: boolean;
  partial?: boolean;
  /** Only for a new device: its security process failed, or only a part succeeded. */
  securitySystem?: boolean;
  devicePartial?: boolean;
  showRenameDeviceName?: boolean;
  enableRename?: boolean;
  showAssignedSection?: boolean;
  assignedUserName?: string;
  showOutdoorSwitch?: boolean;
  isDeviceOutdoor?: boolean | null;
  /** Devices whose names can't be used again. */
  devicesNames?: readonly Device[];
}

/** What the user has entered about the new device. */
export interface Naming {
  deviceName: string;
  /** Only for devices that can be installed outdoors. */
  isOutdoor?: boolean;
  /** The label of the button that was tapped. */
  buttonClicked: string;
}

declare module "@/lib/popups" {
  interface PopupAnswers {
    addDeviceSuccessPopup: { accept: Naming };
  }
}

const shortestName = 2;
const longestName = 40;

/** The last step of adding a device: the user names it, and may go on to its settings. */
export default class AddDeviceSuccessPopup extends Popup<NewDeviceOptions> {
  #name = this.options.deviceName;
  #isOutdoor = this.options.isDeviceOutdoor ?? false;
  #error: string | undefined;
  /** Whether the name's length is checked while the user types. True once a name was refused. */
  #isStrict = false;
  #tapped = "";

  override events() {
    const submit = (event: Event) => {
      event.preventDefault();
      this.#accept(texts.devicesSection.popups.Ok);
    };
    return { ...super.events(), submit };
  }

  override template(): Markup {
    const { deviceTypeName, showAssignedSection, assignedUserName, showRenameDeviceName } =
      this.options;
    const { popups } = texts.devicesSection;
    return html`<form>${dialog({
      id: this.cid,
      title: deviceTypeName ?? "",
      message: this.#message(),
      content: html`<div class="stack">
        ${
          showAssignedSection && !this.options.isJoin
            ? html`<p class="muted">${popups.assignTo}: ${assignedUserName}</p>`
            : nothing
        }
        ${showRenameDeviceName ? this.#nameField() : nothing} ${this.#place()}
      </div>`,
      buttons: [
        this.#isFinal
          ? nothing
          : button(popups.configure, {
              kind: "secondary",
              onTap: () => this.#accept(popups.configure),
            }),
        button(popups.Ok, { submit: true }),
      ],
    })}</form>`;
  }

  getDeviceName = () => this.#name.trim();
  getButtonType = () => this.#tapped;
  getOutdoorEnabled = () => (this.#hasPlace ? this.#isOutdoor : undefined);
  getOldDeviceName = () =>
    this.getDeviceName() === this.options.deviceName ? undefined : this.options.deviceName;

  /** Whether the device can't be set up yet, so that the popup has no "Configure" button. */
  get #isFinal(): boolean {
    const { isJoin, securitySystem, devicePartial } = this.options;
    return Boolean(isJoin || securitySystem || devicePartial);
  }

  get #hasPlace(): boolean {
    return Boolean(this.options.showOutdoorSwitch && !this.options.isJoin);
  }

  #message(): string {
    const { popups } = texts.devicesSection;
    const { security, partial, isJoin, securitySystem, devicePartial } = this.options;
    if (security) return popups.joinPartialFailure;
    if (partial) return popups.joinExistingNetworkSecurityFailure;
    if (isJoin) return popups.addedSuccessController;
    if (securitySystem) return popups.securityFailure;
    return devicePartial ? popups.partialFailure : popups.addedSuccessTitle;
  }

  #nameField(): Content {
    if (!this.options.enableRename) {
      return html`<p><span class="muted">${texts.devicesSection.name}</span><br />${this.#name}</p>`;
    }
    return field({
      name: "deviceName",
      label: texts.devicesSection.name,
      value: this.#name,
      isProposal: true,
      error: this.#error,
      hint: this.#hint(),
      enterKey: "done",
      onInput: (text) => {
        this.#name = text;
        if (!this.#isStrict) return;
        this.#error = this.#checkLength();
        this.render();
      },
    });
  }

  #hint(): string | undefined {
    if (this.#isFinal) return undefined;
    const hasCode =
      this.options.deviceTypeName === getText("Tag") &&
      panelConfigurationsService.getAccessCodeLength();
    const { renameAccessCode, renameTheDevice } = texts.devicesSection.popups;
    return hasCode ? renameAccessCode : renameTheDevice;
  }

  #place(): Content {
    if (!this.#hasPlace) return nothing;
    const { outdoor, indoor } = texts.devicesSection;
    return list([
      controlRow({
        control: "switch",
        title: this.#isOutdoor ? outdoor : indoor,
        checked: this.#isOutdoor,
        onChange: (isOutdoor) => {
          this.#isOutdoor = isOutdoor;
          this.render();
        },
      }),
    ]);
  }

  #accept(label: string): void {
    // A name that the user can't change isn't checked, otherwise the popup could never be closed.
    this.#error = this.options.enableRename
      ? (this.#checkLength() ?? this.#checkOthers())
      : undefined;
    if (this.#error) {
      this.#isStrict = true;
      this.render();
      return;
    }
    this.#tapped = label;
    this.triggerMethod("popup:acceptDeviceAddSuccess", this);
  }

  #checkLength(): string | undefined {
    const { length } = this.getDeviceName();
    const isRight = length >= shortestName && length <= longestName;
    return isRight ? undefined : texts.devicesSection.popups.newDeviceInputNameError;
  }

  #checkOthers(): string | undefined {
    const { devicesNames = [], isJoin } = this.options;
    const others = isJoin ? [] : devicesNames.map((device) => device.get("Name"));
    const isTaken = [...others, panelSettings.getCurrentPanelName()].includes(this.getDeviceName());
    return isTaken ? texts.devicesSection.popups.newDeviceInputNameAlreadyExists : undefined;
  }
}
