import type { Markup } from "@/base/view";
import { TimeZoneChoice } from "@/common/forms/time_zone_choice";
import { page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import type { TimeZone } from "@/wire/registration";
import { goTo } from "./wizard_page";

const back = goTo("#hubConfiguration");

/** By which clock the new hub goes. */
export default class HubTimeZone extends TimeZoneChoice {
  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    this.listenTo(appState, "app:backButton", back);
    await super.onShow();
  }

  override template(): Markup {
    return page({ title: texts.ftr.timeZone, onBack: back, content: super.template() });
  }

  override chosen(): TimeZone | undefined {
    return timeZonesManager.getTimeZone(panelSettings.getTimeZoneId());
  }

  override choose({ TimeZoneId, Name }: TimeZone): void {
    panelSettings.setTimeZoneId(String(TimeZoneId));
    panelSettings.setTimeZoneName(Name.trim());
  }

  override next = () => "#hubConfiguration";
}
