import { html, nothing } from "lit-html";
import { texts } from "@/i18n/manager";
import type { ThermostatControl } from "@/services/devices/thermostat/thermostat_control";
import { type Content, card, classIcon, controlRow, icon, list, listRow } from "./templates";

interface PanelOptions {
  /** Draws again after every change of the control. */
  changed(): void;
  /** It was switched on or off. */
  switched?(): void;
  /** Switched on again, a rule's thermostat begins with its first mode. */
  isInRule?: boolean;
}

const holdDelay = 400;
const repeatTime = 100;

/** All that can be set of a thermostat. */
export function thermostatPanel(control: ThermostatControl, options: PanelOptions): Content {
  const { changed, switched, isInRule = false } = options;
  const does = (change: () => void) => () => {
    const wasOff = control.isOff;
    change();
    changed();
    if (control.isOff !== wasOff) switched?.();
  };
  const step = (by: 1 | -1) => does(() => control.stepTemperature(by));
  return html`${card(html`<div class="set-point">
      ${stepButton("chevron-down", texts.down, step(-1), !control.hasTemperatureSet)}
      <div class="set-point-value" role="status">
        <span class="muted">${texts.setTo}</span>
        <strong>${control.setPoint === undefined ? "--" : `${control.setPoint}°`}</strong>
        ${control.sensorText && !control.isOff ? html`<span class="muted">${control.sensorText}</span>` : nothing}
      </div>
      ${stepButton("chevron-up", texts.up, step(1), !control.hasTemperatureSet)}
    </div>`)}
    ${list([
      ...(control.hasMode
        ? [
            controlRow({
              icon: "icon-ic_on",
              title: control.isOff ? texts.off : texts.on,
              control: "switch",
              checked: !control.isOff,
              onChange: does(() => control.toggleOnOff(!isInRule)),
            }),
          ]
        : []),
      listRow({
        picture: classIcon(control.modeIconClass),
        title: texts.mode,
        value: control.modeText,
        disabled: !control.hasMode,
        onTap: does(() => control.toggleMode()),
      }),
      listRow({
        icon: "icon-ic_fanonly",
        title: texts.fan,
        value: control.hasFan ? control.fanText : "",
        disabled: !control.hasFan,
        onTap: does(() => control.toggleFan()),
      }),
    ])}`;
}

/** Goes on for as long as it is held. */
function stepButton(
  name: "chevron-up" | "chevron-down",
  label: string,
  step: () => void,
  disabled: boolean,
): Content {
  const hold = ({ currentTarget }: Event) => {
    const button = currentTarget as HTMLElement;
    const repeat = () => {
      if (!button.isConnected) return;
      step();
      timer = setTimeout(repeat, repeatTime);
    };
    step();
    let timer = setTimeout(repeat, holdDelay);
    for (const type of ["pointerup", "pointercancel"]) {
      window.addEventListener(type, () => clearTimeout(timer), { once: true });
    }
  };
  return html`<button
    type="button"
    class="icon-button step-button"
    aria-label=${label}
    ?disabled=${disabled}
    @pointerdown=${hold}
    @click=${({ detail }: MouseEvent) => detail === 0 && step()}
  >${icon(name)}</button>`;
}
