import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { button, intro, page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { isCurrentUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { deleteUserFromPanel } from "@/services/users/user_requests";
import type { UserRecord } from "@/wire/users";

const goBack = () => PubSubService.publish("routeBack");

/** Asks before a user is removed from the hub. */
export default class ApproveDeleteUser extends View<ScreenOptions & { user?: UserRecord }> {
  readonly #user = this.options.user;
  #isRemoving = false;

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", goBack);
    // Closes the page when a poll reports the user as removed. An earlier request may have
    // succeeded although its answer got lost.
    this.listenTo(userManager, "newUserHasDelete", this.#leaveWithUser);
    if (!this.#user) location.replace("#users");
  }

  #leaveWithUser(): void {
    const isHere = this.#user && userManager.getUser(this.#user.id);
    if (!isHere && !this.#isRemoving) goBack();
  }

  override template(): Markup {
    const { approveDeleteAreYouSure, approveDeleteMainText, approveDeleteTitle } = texts.users;
    const { name, email } = this.#user ?? {};
    return page({
      title: approveDeleteTitle,
      onBack: goBack,
      content: html`
        ${intro(approveDeleteAreYouSure, html`<b>${name}</b><br />${email}`, "warning")}
        <p>${approveDeleteMainText}</p>
        <div class="btn-container-bottom">
          ${button(texts.globalBtnCancel, { kind: "secondary", onTap: goBack })}
          ${button(texts.globalBtnDelete, { kind: "danger", onTap: () => this.#remove() })}
        </div>`,
    });
  }

  async #remove(): Promise<void> {
    const user = this.#user;
    if (!user) return;
    this.#isRemoving = true;
    const here = fromHere();
    const outcome = await withSpinner(() => deleteUserFromPanel(user.email));
    this.#isRemoving = false;
    const { errors, popupClose, roleFeatureLimited, roleFeatureLimitedTitle } = texts;
    const forget = () => userManager.deleteUserById(user.id);
    const isRemoved = isDone(outcome, {
      ActionInvalidByServicePackage: {
        title: roleFeatureLimitedTitle,
        message: roleFeatureLimited,
        button: popupClose,
      },
      UserErased: () => {
        forget();
      },
      other: {
        title: errors.errorPopupTitle,
        message: errors.FailedRemoveUser,
        button: popupClose,
      },
    });
    // Users who have removed themselves stay in the list: the answer to the next poll decides what
    // happens to their session.
    if (isRemoved && !isCurrentUser(user)) forget();
    // If the answer got lost, a poll may have reported the removal already.
    if (outcome.kind === "reply" || !userManager.getUser(user.id)) here.goBack();
  }
}
