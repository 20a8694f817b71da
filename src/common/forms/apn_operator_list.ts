/*
 * Offers the operators listed under the country in the panel's settings, and stores the tapped
 * one. The country is read once, when the screen loads.
 */
import { texts } from "@/i18n/manager";
import { loadApnData } from "@/lib/apn_data";
import type { ScreenOptions } from "@/lib/screen_router";
import { getPanelAPN, setAPNOperator } from "@/services/settings/mobile_data";
import { type Choice, ChoiceScreen } from "./choice_screen";

/** The mobile operators of the chosen country. A tap also sets the operator's access point. */
export default class ApnOperatorList<
  Options extends ScreenOptions = ScreenOptions,
> extends ChoiceScreen<string, Options> {
  #operators: string[] | undefined;

  override async load(): Promise<void> {
    const { Country = "" } = getPanelAPN();
    // With no country, or one that the table lacks, this gives an empty list rather than
    // undefined, so the screen shows the text from `empty`.
    this.#operators = Object.keys((await loadApnData())[Country] ?? {});
  }

  override choices(): Choice<string>[] | undefined {
    return this.#operators?.map((operator) => ({ value: operator, label: operator }));
  }

  override empty = () => texts.errors.countryFirst;

  override chosen(): string | undefined {
    return getPanelAPN().Operator;
  }

  override choose(operator: string): Promise<void> {
    // The promise keeps the screen open until the operator is set; if it resolves to false, the
    // mark is taken back.
    return setAPNOperator(operator);
  }
}
