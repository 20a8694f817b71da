import type { Markup } from "@/base/view";
import ApnOperatorList from "@/common/forms/apn_operator_list";
import { page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { appState } from "@/services/navigation/app_state";
import { type ApnOptions, addressesOf } from "./apn_addresses";

/** The same choice as in the settings, for a hub or repeater that isn't registered yet. */
export default class NewHubOperator extends ApnOperatorList<ApnOptions> {
  readonly #settings = addressesOf(this.options).settings;

  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    this.listenTo(appState, "app:backButton", this.#back);
    await super.onShow();
  }

  override template(): Markup {
    return page({ title: texts.ftr.operator, onBack: this.#back, content: super.template() });
  }

  /** Here they stand in the order of their letters. */
  override choices() {
    return super.choices()?.toSorted((one, other) => (one.value < other.value ? -1 : 1));
  }

  override next = () => this.#settings;

  #back = (): void => {
    location.hash = this.#settings;
  };
}
