/*
 * Shows up to two links, one to the keypad code and one to the tags, and hides each if the house
 * has nothing to use it with. The state is read from the shared managers on every rendering, and
 * their events cause a new one.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { editedUser } from "@/services/users/edited_user";
import { hasPasscode } from "@/services/users/passcodes";
import { userManager } from "@/services/users/user_manager";

/** The ways in which a user can identify themselves at the keypad. */
export default class PasscodeAndTags extends View<ScreenOptions> {
  override onShow(): void {
    editedUser.draft?.editedBy(this, { isInside: true });
    // Changes of single devices don't matter here, as the rows depend only on which devices exist.
    this.listenTo(devicesManager, "add remove reset", this.renderSoon);
    this.listenTo(userManager, "change", this.renderSoon);
  }

  override template(): Markup {
    const id = this.options.params?.id;
    // A code length of 0 or none hides the row, even with a keypad.
    const hasCodes =
      devicesManager.kpdExist() && Boolean(panelConfigurationsService.getAccessCodeLength());
    return html`${settingRows([
      {
        label: texts.users.userPasscode,
        value: hasPasscode(userManager.getUser(id ?? "") ?? {})
          ? texts.settings.enableNot
          : texts.settings.disableNot,
        href: `#passCodeView&${id}`,
        isShown: hasCodes,
      },
      {
        label: texts.users.tags,
        href: `#tagList&${id}`,
        isShown: devicesManager.getTags().length > 0,
      },
    ])}`;
  }
}
