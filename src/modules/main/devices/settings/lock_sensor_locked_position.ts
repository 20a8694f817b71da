/*
 * Shows the key's position as a button that turns it, and changes the draft only when the user
 * accepts. Until then the position lives in the view model, so cancelling merely returns to the
 * device's page. Accepting stores the position together with the light's setting for it, then
 * leaves the same way.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, classes, icon, renewed } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { ask } from "@/lib/messages";
import { type DeviceOptions, goToPage } from "./device_page";
import { editedLockSensor } from "./lock_sensor";

interface State {
  position: "Horizontal" | "Vertical";
}

/** How the key stands when the lock is locked. */
export default class LockSensorLockedPosition extends View<DeviceOptions> {
  /**
   * Has to stand before the view model, whose initial value reads it. A missing position counts as
   * horizontal.
   */
  readonly #before = editedLockSensor()?.getSettings().lockedPosition ?? "Horizontal";
  override viewModel = new Backbone.Model<State>({ position: this.#before });

  override onShow(): void {
    // Compares with the position at opening, so turning the key twice leaves no edits.
    const hasOwnEdits = () => this.viewModel.get("position") !== this.#before;
    this.options.model.editedBy(this, { isInside: true, hasOwnEdits });
  }

  override template(): Markup {
    const { devicesSection: words } = texts;
    const isVertical = this.viewModel.get("position") === "Vertical";
    return html`<div class="stack">
      <p class="muted">${words.lockedPositionMessage}</p>
      <button
        type="button"
        class=${classes("lock-position", { "is-vertical": isVertical })}
        @click=${() => void this.#turn()}
      >
        <span class="lock-key">${icon("key")}</span>
        <strong>${getText("lockSensorLocked")}</strong>
        <span>${renewed(isVertical ? words.lockSensorVertical : words.lockSensorHorizontal)}</span>
      </button>
      <div class="btn-container-bottom">
        ${button(getText("cancel"), { kind: "secondary", onTap: this.#leave })}
        ${button(getText("globalBtnAccept"), { onTap: () => this.#accept() })}
      </div>
    </div>`;
  }

  async #turn(): Promise<void> {
    const { Ok: ok, ...question } = texts.devicesSection.popups.onChangeLockSensorLockedPosition;
    if (!(await ask({ ...question, ok }))) return;
    // Read after the answer, so the turn starts from the position that is valid then.
    const isHorizontal = this.viewModel.get("position") === "Horizontal";
    this.viewModel.set({ position: isHorizontal ? "Vertical" : "Horizontal" });
  }

  /**
   * Saves the position in the draft, and converts the light's setting to it. With the other
   * position, the sensor takes locking for unlocking, but the light should come on at the same
   * moments as before.
   */
  #accept(): void {
    const sensor = editedLockSensor();
    const lockedPosition = this.viewModel.get("position") ?? "Horizontal";
    if (sensor) {
      const settings = sensor.getSettings();
      // Converted before the change below, while the draft still has the old settings.
      const ledIndication = sensor.getLEDIndication(lockedPosition, settings.ledIndication);
      // The position goes in twice: among the parameters for the device, and as a field of the
      // draft itself.
      this.options.model.change({
        modifyDeviceParameters: { ...settings, lockedPosition, ledIndication },
        lockedPosition,
      });
    }
    this.#leave();
  }

  /**
   * An arrow function, since it is handed to the button as it is and would lose "this" as a
   * method.
   */
  #leave = () => goToPage(this.options.model);
}
