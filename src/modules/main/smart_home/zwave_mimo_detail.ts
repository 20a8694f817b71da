/*
 * Draws a module's endpoints in the order of their numbers and leads taps on outputs to their own
 * screens. For each endpoint, one method picks the grid classes and another builds the markup;
 * both depend on the endpoint's Id, which settles input or output, column and role. Nothing is
 * switched here: a tap shows a message, changes the location hash or does nothing.
 */
import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import { type Content, classes, fitted, icon, iconButton, spinner } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import type { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { getEndpoints } from "@/services/devices/smoke_cannon";
import { updateAgent } from "@/services/polling/update_agent";
import { ControlScreen } from "./control_screen";
import { isAwaited } from "./device_wish";
import { hasCannon, isSmall, mayFire, mayStop, tellWhenToFire } from "./modules";
import { tellOfSilence } from "./opening";

/** The inputs and outputs of a module. A tap on an output leads to its control. */
export default class ModuleControl extends ControlScreen<never, ZwaveMimo> {
  override content() {
    const { device } = this;
    const face = deviceFace(device);
    const endpoints = getEndpoints(device).toSorted((a, b) => this.#id(a) - this.#id(b));
    return html`<div class="module-head">${face.icon}<h2>${face.name}</h2></div>
      ${this.lostSign()}
      <ul class="module" role="list">
        ${endpoints.map(
          (endpoint) => html`<li class=${this.#area(endpoint)}>${this.#place(endpoint)}</li>`,
        )}
      </ul>`;
  }

  /**
   * A missing Id counts as 0, so such an endpoint sorts first and is drawn as an input.
   */
  #id = (endpoint: ZwaveMimoEndpoint) => endpoint.get("Id") ?? 0;

  /**
   * Returns the classes that place an endpoint: inputs above outputs. A place without an endpoint
   * stays empty.
   */
  #area(endpoint: ZwaveMimoEndpoint): string {
    // On a module that isn't small, odd numbers go left and even ones right: input 1 left, input 2
    // right, output 3 left again but below. A small module keeps everything on the left, with 1
    // above 2.
    const isLeft = isSmall(this.device) || this.#id(endpoint) % 2 === 1;
    return classes(isLeft ? "is-left" : "is-right", { "is-below": !this.#isInput(endpoint) });
  }

  #place(endpoint: ZwaveMimoEndpoint): Content {
    // While polls are behind, the contact's state may be out of date, so the endpoint's own icon
    // and a spinner replace it.
    const isKnown = !updateAgent.isBehind();
    const isClosed = endpoint.isClosed();
    const isInput = this.#isInput(endpoint);
    const isEnabled = this.#isEnabled(endpoint);
    const look = {
      "is-active": isKnown && isClosed,
      "is-disabled": !isEnabled,
      "is-awaited": isAwaited(endpoint),
    };
    const contact = icon(isClosed ? "icon-ic_contact_closed" : "icon-ic_contact_open");
    const word = isClosed ? texts.closed : texts.devicesSection.garageDoorController.statusOpened;
    const content = html`${isKnown ? contact : deviceFace(endpoint).icon}
      <strong>${fitted(endpoint.get("Name"))}</strong>
      ${isKnown ? fitted(word) : spinner(getText("loading"))}`;
    if (isInput) return html`<div class=${classes("module-place", look)}>${content}</div>`;
    // A disabled output only gets aria-disabled, so it still receives taps and #open can explain
    // some of the reasons.
    return html`<button
        type="button"
        class=${classes("module-place is-output", look)}
        aria-disabled=${isEnabled ? nothing : "true"}
        @click=${() => this.#open(endpoint)}
      >${content}</button>
      ${
        this.#isRole(endpoint, "fire") && !isEnabled
          ? iconButton("info", texts.zwaves.popups.ZWaveMimoSmokeCannonFireDisableInfo.title, {
              onTap: tellWhenToFire,
            })
          : nothing
      }`;
  }

  /** Inputs have lower numbers than outputs. */
  #isInput(endpoint: ZwaveMimoEndpoint): boolean {
    return this.#id(endpoint) <= (isSmall(this.device) ? 1 : 2);
  }

  #isRole(endpoint: ZwaveMimoEndpoint, role: "arm" | "fire"): boolean {
    const roles = this.device.getSmokeCannonEndpointsConfigurations();
    return hasCannon(this.device) && roles[role] === this.#id(endpoint);
  }

  #isEnabled(endpoint: ZwaveMimoEndpoint): boolean {
    // The output that fires has its own rule: it stays usable if the module may fire or if this
    // endpoint may be stopped.
    if (!this.#isRole(endpoint, "fire")) return endpoint.isControlEnabled();
    return mayFire(this.device) || mayStop(endpoint);
  }

  #open(endpoint: ZwaveMimoEndpoint): void {
    const { device } = this;
    // The order matters: a silent module is reported before the roles are looked at.
    if (device.hasSupervisionFault()) tellOfSilence(device);
    else if (this.#isRole(endpoint, "arm")) {
      showMessage(texts.zwaves.popups.ZWaveMimoSmokeCannonArmNotAvailable);
    } else if (isSmall(device) || this.#isEnabled(endpoint)) {
      // A small module opens its output even if that is disabled. On others, a tap on a disabled
      // output has no effect here.
      location.hash = `#zwaves/${device.id}/${this.#id(endpoint)}`;
    }
  }
}
