/*
 * Shows the hub's users and leads to the pages where they are added, changed or removed. Changes
 * of the users, the plan or the hub's state render the list again, and each rendering then decides
 * whether editing may go on. The list itself changes no user: its buttons and rows only set the
 * page's address or open a message.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { ListEditing } from "@/common/list_editing";
import { button, type Content, listRow, recordList } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isCurrentUser, levelText } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";

const { master, standard } = codes.userRole;

/** The list of the hub's users, where they can be added, changed and removed. */
export default class UsersList extends View {
  /**
   * Shared by the whole list: it says whether editing is on and supplies the parts of a row that
   * belong to editing.
   */
  readonly #editing = new ListEditing(this, { icon: "icon-ic_trash" });

  override onShow(): void {
    for (const source of [userManager, panelServicePackage, hubState]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    // If only adding is locked, the toast would seem to say that nobody can be removed, either.
    if (this.#canManage && !panelsSynchronizationService.allowsRemoval()) {
      // Shown once when the screen opens, and just to those who could otherwise manage users.
      PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
    }
  }

  override template(): Markup {
    const isSynced = panelsSynchronizationService.isSystemSynced();
    // Hidden users are left out of the rows only. They still count in the checks for editing and
    // for the last master.
    const isHidden = ({ roleId }: UserRecord) =>
      panelServicePackage.isClosedToRole(
        roleId,
        "AllowGuardManagement",
        "AllowDisplayInstallerInApplication",
      );
    return html`<div class="stack">
      ${
        this.#canManage && isSynced && !this.#editing.isOn
          ? button(texts.users.addNewUser, { icon: "add", wide: true, onTap: addUser })
          : nothing
      }
      ${recordList(
        userManager.getUsers().filter((user) => !isHidden(user)),
        ({ id }) => id,
        (user) => this.#row(user),
        texts.menuUsers,
      )}
    </div>`;
  }

  override onRender(): void {
    // Standard users may edit without the right to manage users, since they can remove themselves.
    // With a single user there is nothing to edit.
    const canEdit =
      userManager.getUsers().length > 1 &&
      panelsSynchronizationService.allowsRemoval() &&
      (this.#canManage || userManager.getCurrentUser()?.roleId === standard);
    // The conditions can cease to hold while editing is on, for example when another user
    // disappears. Editing is then ended rather than left on without its button.
    if (!canEdit && this.#editing.isOn) this.#editing.end();
    else this.#editing.follow(canEdit);
  }

  get #canManage(): boolean {
    return panelServicePackage.isActionAllowed("ManageUsers");
  }

  #row(user: UserRecord): Content {
    const { id, name } = user;
    const remove = () => {
      // Opens the page that asks for approval. For id 7 the address is
      // "#users/approveDeleteUser&7".
      location.hash = `#users/approveDeleteUser&${id}`;
    };
    return listRow({
      icon: "account",
      title: name,
      value: this.#editing.isOn ? undefined : levelText(user),
      href: `#users/editUser&${id}`,
      still: this.#editing.isOn,
      ...this.#editing.slots({
        key: id,
        name,
        remove: canRemove(user) ? remove : undefined,
        isAsked: true,
      }),
    });
  }
}

/**
 * Whether the logged-in user may remove this one. Standard users can only remove themselves, and
 * the only master can't remove themselves.
 */
function canRemove(user: UserRecord): boolean {
  const role = userManager.getCurrentUser()?.roleId;
  if (role === standard) return isCurrentUser(user);
  // With two masters, either can remove themselves; with one, that master can still remove the
  // standard users.
  const isLastMaster = userManager.getMasterUsers().length === 1;
  return !(role === master && isCurrentUser(user) && isLastMaster);
}

function addUser(): void {
  // With a maximum of 5, a fourth user leaves room for a fifth, but five users lead to the
  // message. The button stays visible at the limit, so that a tap can explain it.
  if (userManager.getAppUsers().length < panelServicePackage.getMaxAllUsersRestriction()) {
    location.hash = "#users/create";
  } else {
    displayFeaturesLimitationsMessage({
      featureName: texts.featureLimitUsersNumber,
    });
  }
}
