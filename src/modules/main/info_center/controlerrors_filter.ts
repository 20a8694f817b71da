import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { button } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { type ScreenOptions, untilNextRoute } from "@/lib/screen_router";
import { filtersService } from "@/services/history/filters_service";
import { saveTroubleFilter } from "@/services/info_center/troubles";
import { navigationState } from "@/services/navigation/navigation_state";
import { troubleSwitches } from "./trouble_switches";

const filter = filtersService.get("controlerrors");

/**
 * Lets the user choose the communication troubles that the info center lists. The choice is stored
 * when the user accepts it.
 */
export default class ControlErrorsFilter extends View<ScreenOptions> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(filter, "reset", this.renderSoon);
    this.whenRemoved(() => navigationState.removeNavigationBlock(this.cid));
    // Doesn't wait until this screen is removed, since the info center is drawn before that.
    untilNextRoute().addEventListener("abort", () => filter.restoreSnapshot(), { once: true });
  }

  override template(): Markup {
    const leave = () => PubSubService.publish("routeBack");
    const accept = () => {
      saveTroubleFilter();
      leave();
    };
    return html`${troubleSwitches((status) => this.#toggleStatus(status))}
      <div class="btn-container-bottom">
        ${button(texts.cancel, { kind: "secondary", onTap: leave })}
        ${button(texts.globalBtnAccept, { onTap: accept })}
      </div>`;
  }

  #toggleStatus(serialNumber: number): void {
    const discard = () => filter.restoreSnapshot();
    navigationState.blockNavigation({ key: this.cid, isInside: true, discard });
    filter.toggleFilter({ serialNumber });
  }
}
