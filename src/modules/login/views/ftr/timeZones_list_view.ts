/*
 * Puts a shared list of time zones into a page of the registration wizard. The list itself comes
 * from the base class; this class adds the title, the ways back and the place where the choice is
 * kept, which is the hub's settings. The arrow, the app's back button and `next` all name the same
 * address.
 */
import type { Markup } from "@/base/view";
import { page } from "@/common/templates";
import { TimeZoneChoice } from "@/common/views/time_zone_choice";
import { texts } from "@/i18n/manager";
import { goTo } from "@/modules/login/ftr/wizard_page";
import { timeZonesManager } from "@/services/ftr/timeZones_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import type { TimeZone } from "@/wire/registration";

const back = goTo("#hubConfiguration");

/** By which clock the new hub goes. */
export default class HubTimeZone extends TimeZoneChoice {
  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    // Registered before the base class is awaited, so the back button already works while that is
    // still busy.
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
