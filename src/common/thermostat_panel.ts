import { html, nothing } from "lit-html";
import { texts } from "@/i18n/manager";
import type { ThermostatControl } from "@/services/smart_home/thermostat/thermostat_control";
import { setPoint } from "./set_point";
import {
  type Content,
  card,
  classIcon,
  controlRow,
  fitted,
  list,
  listRow,
  renewed,
} from "./templates";

interface PanelOptions {
  /** Called after every change of the control, to draw the panel again. */
  changed(): void;
  /** Called when the thermostat was switched on or off. */
  switched?(): void;
  /** For a thermostat in a rule. When it is switched on again, it begins with its first mode. */
  isInRule?: boolean;
  /** Whether the last measured temperature may be old. It isn't shown then. */
  isOutdated?: boolean;
  /** Whether the thermostat was switched on or off and hasn't reported it yet. */
  isSwitching?: boolean;
}

/** Shows everything that can be set on a thermostat. */
export function thermostatPanel(control: ThermostatControl, options: PanelOptions): Content {
  const { changed, switched, isInRule = false, isOutdated, isSwitching } = options;
  const does = (change: () => void) => () => {
    const wasOff = control.isOff;
    change();
    changed();
    if (control.isOff !== wasOff) switched?.();
  };
  const step = (by: 1 | -1) => does(() => control.stepTemperature(by))();
  const { range } = control;
  const degrees = control.setPoint;
  return html`${card(
    setPoint({
      range,
      filled: degrees === undefined ? undefined : [range[0], degrees],
      content: html`<span class="muted">${fitted(texts.setTo)}</span>
        <strong>${renewed(degrees === undefined ? "--" : `${degrees}°`)}</strong>
        ${control.sensorText && !control.isOff ? html`<span class="muted">${renewed(isOutdated ? "--" : control.sensorText)}</span>` : nothing}`,
      step: control.hasTemperatureSet ? step : undefined,
    }),
  )}
    ${list([
      ...(control.hasMode
        ? [
            controlRow({
              icon: "icon-ic_on",
              title: control.isOff ? texts.off : texts.on,
              control: "switch",
              checked: !control.isOff,
              pending: isSwitching,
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
