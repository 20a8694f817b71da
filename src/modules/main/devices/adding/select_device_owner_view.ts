import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import type { ScreenOptions } from "@/lib/screen_router";
import { areTagsReserved } from "@/modules/main/devices/guard_tags";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { forgetChoicesIfLeft } from "./way_to_device";

/** Whose a new tag or key fob will be. */
export default class SelectDeviceOwner extends ChoiceScreen<number> {
  #isChosen = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(userManager, "change", this.renderSoon);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
  }

  override onRemove(): void {
    if (!this.#isChosen) forgetChoicesIfLeft();
  }

  override choices(): Choice<number>[] | undefined {
    const users = userManager.getUsers();
    if (!users.length) return undefined;
    const withoutTags = panelServicePackage.getClosedRoles("AllowInstallerOwnTag");
    return users
      .filter((user) => !withoutTags.includes(user.roleId) && !areTagsReserved(user))
      .map(({ id, name, roleId }) => ({
        value: id,
        label: name,
        note: panelServicePackage.getUserRoleNameByRoleId(roleId),
      }));
  }

  override chosen(): undefined {
    return undefined;
  }

  override choose(ownerUserId: number): void {
    // Zeros stand for a code that is still to be chosen; the hub opens to none.
    newDeviceChoices.set({ ownerUserId, ownerCode: panelConfigurationsService.getDefaultCode() });
    this.#isChosen = true;
  }

  override next(): string {
    return "#controls/add";
  }
}
