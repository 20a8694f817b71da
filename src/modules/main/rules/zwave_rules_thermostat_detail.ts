/*
 * Lets a thermostat control serve as the choice of a rule step. The panel works on the control,
 * make derives the thermostat's actions from its data, and read rebuilds a control from the values
 * of a stored action.
 */
import { thermostatPanel } from "@/common/thermostat_panel";
import { getText } from "@/i18n/manager";
import type { Holder } from "@/services/rules/kinds/kind";
import { thermostatAction } from "@/services/rules/kinds/thermostats";
import { isThermostatDataValid } from "@/services/smart_home/thermostat/infrared_extender";
import { getThermostatActions } from "@/services/smart_home/thermostat/thermostat_actions";
import {
  type PreviousAction,
  ThermostatControl,
} from "@/services/smart_home/thermostat/thermostat_control";
import { DetailScreen } from "./detail_screen";

const kind: Holder<ThermostatControl> = {
  make: (device, { data }) => thermostatAction.make(device, getThermostatActions(device, data)),
  read: (action, device) => {
    // Gathers the values of all actions into one object. An action without values adds none, a key
    // such as "A B" becomes "AB", and if a key occurs twice, the later value wins.
    const values = thermostatAction
      .read(action)
      .flatMap(({ ActionValues = [] }) => ActionValues)
      .map(({ ActionKey, ActionValue }) => [ActionKey.replace(" ", ""), ActionValue]);
    return new ThermostatControl(device, Object.fromEntries(values) as PreviousAction);
  },
};

/** Lets the user set a thermostat, with the same controls as on its own screen. */
export default class ThermostatAction extends DetailScreen<ThermostatControl> {
  override kind = () => kind;
  override acceptLabel = () => getText("apply");

  override start(control = new ThermostatControl(this.device)): ThermostatControl {
    return control;
  }

  /** Returns a copy, since the control changes its data in place. */
  protected override pending() {
    return { ...this.choice.data };
  }

  override check({ data }: ThermostatControl): boolean {
    return isThermostatDataValid(this.device, data);
  }

  override controls(control: ThermostatControl) {
    // The control stays the same object when its data changes, so the screen is drawn again here
    // instead of choosing a new value.
    return thermostatPanel(control, { changed: () => this.render(), isInRule: true });
  }
}
