import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import type { PopupViewOptions } from "@/common/popups/popup";
import { button, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "@/modules/main/devices/adding/process_popup";
import type { Device } from "@/services/devices/device";
import type { InstallationReport } from "@/wire/installer";
import { saturated, signalLook } from "./signal_look";

interface SignalOptions extends PopupViewOptions {
  device: Device;
  /** Shows what was measured during an installation. */
  showReport?: boolean;
  installedDevice?: InstallationReport["devices"][number];
  /** The user's own test, without an installer. */
  signalStrengthTest?: boolean;
}

/** How long a device may stay unheard. */
const longestSilence = 30_000;

/** Shows how well the hub hears a device while somebody looks for its place. */
export default class SignalStrengthTestPopup extends ProcessPopup<SignalOptions> {
  #level: number | undefined;
  #stopWaiting: (() => void) | undefined;

  constructor(options: SignalOptions) {
    super(options);
    if (options.showReport) {
      this.#level = options.installedDevice?.rfLevel;
      return;
    }
    this.subscribe("updatedDeviceOnRFTest", (level) => this.#take(level));
    this.#waitForSignal();
  }

  override content(): ProcessContent {
    const { device, showReport, signalStrengthTest } = this.options;
    const { installationToolTitle, checkingSignal, cancelButton, doneButton, toasts } =
      texts.installationTool;
    const done = button(doneButton, { class: "js-accept" });
    const cancel = button(cancelButton, { class: "js-cancel", kind: "secondary" });
    return {
      step: device.get("Name"),
      title: signalStrengthTest ? texts.installationTool.signalStrengthTest : installationToolTitle,
      icon: deviceFace(device).icon ?? icon("devices"),
      isStill: showReport,
      result: html`${signalLook(this.#level)}${
        this.#level === saturated ? html`<span>${toasts.tooClose}</span>` : nothing
      }`,
      bar: { label: checkingSignal },
      buttons: showReport ? [] : signalStrengthTest ? [done] : [cancel, done],
    };
  }

  /** A report has no buttons: a tap anywhere ends it. */
  override events() {
    return { ...super.events(), ...(this.options.showReport && { click: this.cancel }) };
  }

  override wayOut(): HTMLElement | null {
    return this.options.showReport ? this.el : super.wayOut();
  }

  override accept(event: Event): void {
    event.preventDefault();
    this.triggerMethod("popup:checkSignalDone", this.options.device);
  }

  override cancel(event: Event): void {
    event.preventDefault();
    this.triggerMethod("popup:checkSignalCancel", this.options.device);
  }

  #take(level: number | null | undefined): void {
    const isHeard = typeof level === "number" && level >= 0;
    this.#level = isHeard ? level : undefined;
    if (isHeard) this.#waitForSignal();
    this.render();
  }

  #waitForSignal(): void {
    this.#stopWaiting?.();
    this.#stopWaiting = this.after(longestSilence, () => {
      const { device, signalStrengthTest: diySignalStrengthTest } = this.options;
      this.triggerMethod("popup:checkSignalNoConnectivity", { diySignalStrengthTest, device });
    });
  }
}
