/*
 * Offers the operators stored for the panel's country: `load` fetches their presets, `choices`
 * lists the names, and a tap hands the name and its preset to the general service.
 */
import { loadApnData, type OperatorPreset } from "@/lib/apn_data";
import { generalService } from "@/services/settings/general_service";
import { type Choice, ChoiceScreen } from "./choice_screen";

/** The mobile operators of the chosen country. One brings the settings of its access point. */
export default class ApnOperatorList extends ChoiceScreen<string> {
  #presets: Readonly<Record<string, OperatorPreset>> | undefined;

  override async load(): Promise<void> {
    const { Country = "" } = generalService.getPanelAPN();
    this.#presets = (await loadApnData())[Country] ?? {};
  }

  /**
   * Undefined until `load` has set the presets, and `template` needs a list. A country without
   * presets gives an empty one.
   */
  override choices(): Choice<string>[] | undefined {
    const operators = this.#presets && Object.keys(this.#presets);
    return operators?.map((operator) => ({ value: operator, label: operator }));
  }

  override chosen(): string | undefined {
    return generalService.getPanelAPN().Operator;
  }

  override choose(operator: string): void {
    generalService.setAPNOperatorWithData(operator, this.#presets?.[operator] ?? {});
  }
}
