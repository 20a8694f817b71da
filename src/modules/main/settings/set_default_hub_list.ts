/*
 * Offers the hubs of hubsService as choices and hands the picked one to generalService. Hub ids
 * travel through the screen as strings, and "sync" or "reset" of the service redraws it.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { emptyList } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { hubsService } from "@/services/hub/hubs_service";
import { generalService } from "@/services/settings/general_service";
import type { HubEntry } from "@/wire/hubs";

/** The choice of the hub that a login opens. */
export default class SetDefaultHub extends ChoiceScreen<string> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(hubsService, "sync reset", this.renderSoon);
  }

  override load = () => hubsService.recoverData();

  override choices(): Choice<string>[] | undefined {
    const hubs: HubEntry[] = hubsService.toJSON();
    // An empty list means nothing until the load is over, so undefined stands for "not known yet".
    // After the load, an account without hubs gives [].
    if (!hubs.length && !this.isLoaded) return undefined;
    return hubs.map(({ PanelId, Name, IsDefault }) => ({
      value: String(PanelId),
      label: IsDefault ? `${Name} ${texts.defaultHub}` : Name,
    }));
  }

  override chosen(): string {
    return hubsService.getDefaultPanelId();
  }

  override choose(panelId: string): void {
    void generalService.setDefaultPanel(panelId);
  }

  override empty() {
    return emptyList({ icon: "icon-ic_hub", title: texts.hubEmptyList });
  }
}
