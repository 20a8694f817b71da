import { html, nothing } from "lit-html";
import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { bulbColours } from "@/common/bulb_colours";
import { levelSlider, levelText } from "@/common/level_slider";
import { coldWhite, swatch, toCssColour } from "@/common/swatch";
import { acceptButtons, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import { navigationState } from "@/services/navigation/navigation_state";
import { reportAction } from "@/services/phone/analytics";
import { updateAgent } from "@/services/polling/update_agent";
import type { BulbColor } from "@/services/rules/zwave_texts";
import { type BulbLight, isDark, unlit } from "./bulb_light";
import { ControlScreen, commands } from "./control_screen";
import { light } from "./device_controls";

const fullLevel = 99;

/** Chooses a bulb's colour and brightness. The bulb gets them with "OK". */
export default class BulbControl extends ControlScreen<BulbLight, ZwaveLedBulb> {
  override control = () => light;
  /** The user's choice. From the first change on, polls don't replace it. */
  #draft: BulbLight | undefined;
  /** The light to which the bulb returns when it is switched on again. */
  #lit: BulbLight = { color: coldWhite, level: fullLevel };
  /** The brightness before the slider was moved, while the user holds the slider. */
  #slidFrom: number | undefined;

  override onShow(): void {
    const isEdited = () => this.#draft !== undefined && !isEqual(this.#draft, this.#known);
    navigationState.guardEdits(this, isEdited);
  }

  override content() {
    const chosen = this.#chosen;
    const isOn = chosen.level > 0;
    const [draft, lit] = [this.#draft, this.#lit];
    return [
      this.picture({
        title: this.nameIs,
        state: this.#reported.level > 0 ? texts.on : texts.off,
        picture: html`${isOn ? glow(chosen.color) : nothing}<button
          type="button"
          class="bulb-switch"
          aria-label=${isOn ? texts.turnOff : texts.turnOn}
          @click=${() => this.#toggle()}
        >${icon("icon-ic_on")}</button>`,
        isChoice: true,
        isActive: isOn,
        awaited: this.awaited(({ color, level }) =>
          level ? html`${swatch(color)}${levelText(level)}` : texts.turnOff,
        ),
      }),
      isOn ? bulbColours(chosen.color, (color) => this.#change({ color })) : nothing,
      commands(
        levelSlider(texts.brightness, chosen.level, (level) => this.#slide(level), {
          onChange: () => {
            this.#slidFrom = undefined;
          },
          onCancel: () => {
            this.#slidFrom = undefined;
            [this.#draft, this.#lit] = [draft, lit];
            this.render();
          },
        }),
      ),
      acceptButtons(getText("globalBtnAccept"), {
        cancel: () => PubSubService.publish("routeBack"),
        accept: () => this.#accept(),
      }),
    ];
  }

  get #reported(): BulbLight {
    return light.report(this.device) ?? unlit;
  }

  get #known(): BulbLight {
    const { color, level } = this.wish.shown ?? unlit;
    return { level, color: isDark(color) ? coldWhite : color };
  }

  get #chosen(): BulbLight {
    return this.#draft ?? this.#known;
  }

  #change(changes: Partial<BulbLight>): void {
    this.#draft = { ...this.#chosen, ...changes };
    this.render();
  }

  /** At 0 the bulb is off, so its light from before is kept. */
  #slide(level: number): void {
    const { color, level: before } = this.#chosen;
    this.#slidFrom ??= before;
    if (level === 0) this.#lit = { color, level: this.#slidFrom || this.#lit.level };
    this.#change({ level });
  }

  #toggle(): void {
    const chosen = this.#chosen;
    if (chosen.level > 0) {
      this.#lit = chosen;
      this.#change({ level: 0 });
    } else this.#change(this.#lit);
    reportAction("smartHome_toggleLedBulb");
  }

  #accept(): void {
    const chosen = this.#chosen;
    // After a pause, the light on show is an old one until the next poll. Nobody has chosen it.
    const isOld = !this.#draft && updateAgent.isBehind();
    if (!isOld) void this.wish.ask(chosen.level > 0 ? chosen : unlit);
    PubSubService.publish("routeBack");
  }
}

const glow = (color: BulbColor) =>
  html`<svg class="bulb-glow" viewBox="0 0 2 2" aria-hidden="true">
    <circle cx="1" cy="1" r="1" fill=${toCssColour(color)} />
  </svg>`;
