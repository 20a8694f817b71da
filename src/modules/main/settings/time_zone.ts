import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { hubPlace } from "@/services/settings/hub_place";
import { followTimeZone } from "./follow_time_zone";

/** The hub's country and time zone. Another country only changes which time zones can be chosen. */
export default class TimeZoneSettings extends View<ScreenOptions> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(hubPlace, "change", this.renderSoon);
    // A country that the user has chosen stays on the screen until its time zone is chosen, too.
    followTimeZone(this, hubPlace.getTimeZoneId());
  }

  override template(): Markup {
    return html`<div class="stack">
      ${settingRows([
        {
          label: texts.ftr.countryName,
          value: hubPlace.getCountryName(),
          href: "#settings/countries",
        },
        {
          label: texts.ftr.timeZone,
          value: hubPlace.getTimeZoneName(),
          href: "#settings/changeTimeZone",
        },
      ])}
      <p class="muted">${texts.settings.timeZoneMessage}</p>
    </div>`;
  }
}
