import { html } from "lit-html";
import { field } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { type TemperatureLimit, temperatureTrigger } from "@/services/rules/kinds/security_devices";
import { isOnByDefault } from "./defaults";
import { DetailScreen } from "./detail_screen";
import { either } from "./either";
import { goToEditor } from "./leaving";

/** The hub takes °C, whatever it shows. In °F to the half degree, which tenths of °C give back. */
const toShown = (celsius: number) =>
  panelSettings.isCelsiusFormat() ? celsius : Math.round((celsius * 9) / 2.5 + 64) / 2;
const fromShown = (degrees: number) =>
  panelSettings.isCelsiusFormat() ? degrees : Math.round(((degrees - 32) * 50) / 9) / 10;

/** It gets warmer or colder than a limit. */
export default class TemperatureTrigger extends DetailScreen<TemperatureLimit> {
  override kind = () => temperatureTrigger;
  override cancel = () => goToEditor(this.rule);
  /** As it is typed. */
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
