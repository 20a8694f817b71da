/*
 * Lists the users who may own a new tag or key fob and stores the chosen one in
 * `newDeviceChoices`, which outlives this screen. The list is drawn again when the users or the
 * service package change. Choosing must come before the screen's removal, since removal without a
 * choice may discard what was stored.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import type { ScreenOptions } from "@/lib/screen_router";
import { areTagsReserved } from "@/modules/main/devices/guard_tags";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { levelText } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";
import { forgetChoicesIfLeft } from "./way_to_device";

/** The choice of the user who gets a new tag or key fob. */
export default class SelectDeviceOwner extends ChoiceScreen<number> {
  #isChosen = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(userManager, "change", this.renderSoon);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
  }

  override onRemove(): void {
    // After a choice, the stored owner and code must survive the way to `#controls/add`, so
    // nothing is forgotten then.
    if (!this.#isChosen) forgetChoicesIfLeft();
  }

  override choices(): Choice<number>[] | undefined {
    const users = userManager.getUsers();
    // `undefined` means that no users are known. If there are users but none may own a tag, the
    // result is an empty list instead.
    if (!users.length) return undefined;
    const canOwnTag = (user: UserRecord) =>
      !panelServicePackage.isClosedToRole(user.roleId, "AllowInstallerOwnTag") &&
      !areTagsReserved(user);
    return users
      .filter(canOwnTag)
      .map((user) => ({ value: user.id, label: user.name, note: levelText(user) }));
  }

  override chosen(): undefined {
    return undefined;
  }

  override choose(ownerUserId: number): void {
    // Zeros stand for a code that is still to be chosen. The hub doesn't accept them at a reader.
    newDeviceChoices.set({ ownerUserId, ownerCode: panelConfigurationsService.getDefaultCode() });
    this.#isChosen = true;
  }

  override next(): string {
    return "#controls/add";
  }
}
