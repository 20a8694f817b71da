import { codes } from "@/codes";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { sameId } from "@/lib/ids";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { roleIdOf } from "@/services/plan/roles";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";
import { goToForm } from "./leaving";

const { master, standard } = codes.userRole;

/** The choice of a user's level. It lists the levels for which the plan has a place left. */
export default class UserLevel extends ChoiceScreen<number> {
  readonly #draft = editedUser.draft;

  override async onShow(): Promise<void> {
    if (this.#draft) this.#draft.editedBy(this, { isInside: true });
    else location.replace("#users");
  }

  override choices(): Choice<number>[] {
    const { getMasterUsers, getStandardUsers } = userManager;
    const { getMaxMasterUsersRestriction, getMaxStandardUsersRestriction } = panelServicePackage;
    // Doesn't count the edited user, who can keep their own place.
    const count = (users: UserRecord[]) =>
      users.filter(({ id }) => !sameId(id, this.#draft?.value.id)).length;
    const masters = getMasterUsers();
    // Without a master nobody could manage the users any more.
    const isOnlyMaster = masters.length === 1 && sameId(masters[0]?.id, this.#draft?.value.id);
    const hasStandardPlace = count(getStandardUsers()) < getMaxStandardUsersRestriction();
    const levels = [
      { value: standard, isOffered: hasStandardPlace && !isOnlyMaster },
      { value: master, isOffered: count(masters) < getMaxMasterUsersRestriction() },
    ];
    return levels
      .filter(({ isOffered }) => isOffered)
      .map(({ value }) => ({ value, label: panelServicePackage.getUserRoleNameByRoleId(value) }));
  }

  override chosen(): number {
    return roleIdOf(this.#draft?.value.roleId) ?? standard;
  }

  override choose(roleId: number): void {
    this.#draft?.change({ roleId });
  }

  override leave(): void {
    goToForm(this.#draft?.value);
  }
}
