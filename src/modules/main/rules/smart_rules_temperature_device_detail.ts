import { html } from "lit-html";
import { field } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { type TemperatureLimit, temperatureTrigger } from "@/services/rules/kinds/security_devices";
import { isOnByDefault } from "./defaults";
import { DetailScreen } from "./detail_screen";
import { either } from "./either";
import { goToEditor } from "./leaving";

/**
 * The hub always gets the limit in °C. If the app shows °F, it rounds to half degrees, so that a
 * limit looks the same after it was converted to °C and back.
 */
const toShown = (celsius: number) =>
  panelSettings.isCelsiusFormat() ? celsius : Math.round((celsius * 9) / 2.5 + 64) / 2;
const fromShown = (degrees: number) =>
  panelSettings.isCelsiusFormat() ? degrees : Math.round(((degrees - 32) * 50) / 9) / 10;

/** Lets the user choose the temperature above or below which the rule starts. */
export default class TemperatureTrigger extends DetailScreen<TemperatureLimit> {
  override kind = () => temperatureTrigger;
  override cancel = () => goToEditor(this.rule);
  /** The limit as it is typed. */
  #text: string | undefined;

  override start(earlier: TemperatureLimit | undefined): TemperatureLimit {
    return (
      earlier ?? {
        isLower: isOnByDefault("SmartRulesTriggerTemperatureDetectedBy"),
        value: this.device.get("temperatureLevel") ?? 0,
      }
    );
  }

  override controls({ isLower, value }: TemperatureLimit) {
    const { HIGHER, LOWER, temperatureDetectedBy, than } = texts;
    return html`${either({
      label: temperatureDetectedBy,
      left: { label: HIGHER, icon: "chevron-up" },
      right: { label: LOWER, icon: "chevron-down" },
      isRight: isLower,
      onChoose: (choice) => this.choose({ ...this.choice, isLower: choice }),
    })}
    ${field({
      name: "limit",
      label: than,
      type: "text",
      inputMode: "decimal",
      value: this.#text ?? String(toShown(value)),
      action: html`<span class="field-unit">${panelSettings.getScaleString()}</span>`,
      onInput: (text) => {
        this.#text = text;
        const shown = Number.parseFloat(text.replace(",", ".")) || 0;
        this.choose({ ...this.choice, value: fromShown(shown) });
      },
    })}`;
  }
}
