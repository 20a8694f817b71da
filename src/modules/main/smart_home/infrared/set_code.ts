/*
 * Asks for a code, sends it to the extender and offers to go on to the device's screen. A code
 * passes check before save writes it; once that is done, the code is kept on the device and
 * #tryOut asks how to go on. If the writing fails, the form stays and a message may follow.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { texts } from "@/i18n/manager";
import { ask, showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { leaveWhenDevicesGo } from "@/modules/main/smart_home/deletions";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { isUntold, keepCode, writeCode } from "./exchange";
import type { ExtenderOptions } from "./extender_screen";

const greatest = 999;

/** Sets the extender up with the code for the air conditioner's maker. */
export default class ExtenderCode extends FormScreen<"code", ExtenderOptions> {
  readonly #known = this.options.model;
  /**
   * Undefined until the user types. This tells an untouched field, which shows the known code,
   * from an edited one, whose text outlasts a new render.
   */
  #typed: string | undefined;

  override onShow(): void {
    leaveWhenDevicesGo(this);
  }

  override template() {
    return html`<div class="stack">
      <p class="muted">${texts.thermostatZXT120IRCodeInstruction2}</p>
      ${this.form()}
    </div>`;
  }

  override fields(): FormField<"code">[] {
    const { method, value = "" } = this.#findDevice().getDeviceAdditionalData();
    const { Code } = codes.irZXT120ConfigurationMethodCodes;
    const known = method !== undefined && Number(method) === Code ? String(value) : "";
    return [
      {
        name: "code",
        label: texts.thermostatZXT120IRCodeInputPlaceHolder,
        value: this.#typed ?? known,
        inputMode: "numeric",
        maxLength: 20,
        enterKey: "done",
        onInput: (text) => {
          this.#typed = text;
        },
      },
    ];
  }

  override submitLabel = () => texts.apply;
  override cancel = () => PubSubService.publish("routeBack");

  override check({ code }: Entries<"code">) {
    const text = code.trim();
    // The pattern is needed besides the limit, since Number would also accept "1e2". "042" passes
    // as 42 and is sent as typed; "1000" is turned down.
    if (/^\d+$/.test(text) && Number(text) <= greatest) return [];
    this.#tell(texts.thermostatZXT120IRCodePopupInvalidCode);
    return ["code"] as const;
  }

  override async save(entries: Entries<"code">): Promise<undefined> {
    const code = entries.code.trim();
    const outcome = await writeCode(this.#findDevice, code, this.removal);
    if (outcome.kind === "done") {
      keepCode(this.#findDevice(), code);
      this.keepEntries();
      // Not awaited, so saving ends without waiting for the user's answer.
      void this.#tryOut();
    } else if (isUntold(outcome)) this.#tell(texts.thermostatZXT120IRCodePopupFailure);
  }

  async #tryOut(): Promise<void> {
    const { goTo } = fromHere();
    const isReady = await ask({
      title: texts.thermostatZXT120IRCodeTitle,
      message: texts.thermostatZXT120IRCodePopupSuccess,
      cancel: texts.popupRetry,
    });
    if (isReady) goTo(`#zwaves/${this.#known.id}`);
  }

  #tell(message: string): void {
    showMessage({ title: texts.thermostatZXT120IRCodeTitle, message, button: texts.popupClose });
  }

  /**
   * An arrow function, because writeCode receives it detached from the screen. The device from the
   * start steps in if the manager no longer holds it.
   */
  #findDevice = (): Device => devicesManager.getDeviceByPkId(this.#known.id) ?? this.#known;
}
