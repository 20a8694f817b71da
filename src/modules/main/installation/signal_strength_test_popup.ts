import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import type { PopupViewOptions } from "@/common/popups/popup";
import { button, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "@/modules/main/devices/adding/process_popup";
import type { Device } from "@/services/devices/device";
import { updateAgent } from "@/services/polling/update_agent";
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

declare module "@/lib/popups" {
  interface PopupAnswers {
    signalStrengthTestPopup: { accept: Device; cancel: Device };
  }
}

/**
 * The test fails if the hub has received nothing from the device for this time, in milliseconds.
 */
const longestSilence = 30_000;
/**
 * A longer gap between two polls only counts as this long: the phone's screen was off or its
 * connection was bad.
 */
const longestGap = 3000;

/** Shows how well the hub receives a device, while the user looks for the best place for it. */
export default class SignalStrengthTestPopup extends ProcessPopup<SignalOptions> {
  #level: number | undefined;
  #silence = 0;
  #polledAt = Date.now();

  constructor(options: SignalOptions) {
    super(options);
    if (options.showReport) {
      this.#level = options.installedDevice?.rfLevel;
      return;
    }
    this.subscribe("updatedDeviceOnRFTest", (level) => this.#take(level));
    this.listenTo(updateAgent, "polling:received", this.#countSilence);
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
      // A report's bar is empty, since nothing is being measured.
      bar: { label: checkingSignal, percentage: showReport ? 0 : undefined },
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
    if (isHeard) {
      this.#silence = 0;
      this.#polledAt = Date.now();
    }
    this.render();
  }

  #countSilence(): void {
    const now = Date.now();
    this.#silence += Math.min(now - this.#polledAt, longestGap);
    this.#polledAt = now;
    if (this.#silence < longestSilence) return;
    const { device, signalStrengthTest: diySignalStrengthTest } = this.options;
    this.triggerMethod("popup:checkSignalNoConnectivity", { diySignalStrengthTest, device });
  }
}
