import type { Markup } from "@/base/view";
import { page } from "@/common/templates";
import ApnOperatorList from "@/common/views/apn_operator_list";
import { texts } from "@/i18n/manager";
import { type ApnOptions, addressesOf } from "@/modules/login/ftr/apn_addresses";
import { appState } from "@/services/navigation/app_state";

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
