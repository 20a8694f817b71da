import Backbone from "backbone";
import { attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { Collection } from "@/base/collection";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { sameId, sameText } from "@/lib/ids";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { dataModel } from "@/services/session/data_model";
import type { EmailConfirmationStatus } from "@/wire/account";
import type { Id, Time } from "@/wire/reply";
import type { UserRecord } from "@/wire/users";
import { LanguageChoices } from "./language_choices";
import { mergeUser } from "./user_list";

declare module "@/base/bus" {
  interface Topics {
    "userManager:emailConfirmationStatusUpdate": EmailConfirmationStatus | undefined;
  }
}

/** The info center's row that asks the user to read the new terms. */
export interface TermsNotice {
  userReadTermsAndConditions: boolean | undefined;
  Name: string;
  buttonText: string;
  isRemovable: false;
  isExpandable: false;
  isExpanded: false;
  errorCode: number;
  sentTime: Time;
}

const { master, standard, guard } = codes.userRole;

/** The hub's users and the requests about them. Nothing of it is stored. */
class UserManager extends LanguageChoices {
  #users: UserRecord[] = [];

  updateData(changed: UserRecord[], deleted: { id: number }[], overwrite: boolean): void {
    if (overwrite && changed.length) this.#users = [];
    attemptEach(changed, (record) => mergeUser(this.#users, record));
    for (const { id } of deleted) this.#remove(id);
    if (changed.length && !overwrite) this.trigger("newUserHasAdded");
    if (deleted.length) this.trigger("newUserHasDelete");
    this.trigger("change");
    PubSubService.publish(
      "userManager:emailConfirmationStatusUpdate",
      this.getCurrentUser()?.EmailConfirmationStatus,
    );
  }

  /** The server has accepted these fields: the next change builds on them, even before a poll. */
  keepChange(id: Id, fields: Partial<UserRecord>): void {
    const user = this.getUser(id);
    if (!user) return;
    mergeUser(this.#users, { ...user, ...fields });
    this.trigger("change");
  }

  /** The logout and the hub switch. */
  reset(users: UserRecord[]): void {
    this.#users = [...users];
    this.deleteCandidate = undefined;
    this.clearLanguage();
    this.trigger("change");
  }

  #remove(id: Id): void {
    const at = this.#users.findIndex((user) => sameId(user.id, id));
    if (at >= 0) this.#users.splice(at, 1);
    this.deleteCandidate = undefined;
  }

  getUsers = (): readonly UserRecord[] => this.#users;

  getUser(id: Id): UserRecord | undefined {
    return this.#users.find((user) => sameId(user.id, id));
  }

  getUserByEmail = (email: string) => this.#users.find((user) => sameText(user.email, email));
  getUserByName = (name: string) => this.#users.find((user) => sameText(user.name, name));

  getCurrentUser(): UserRecord | undefined {
    const email = dataModel.session.get("username");
    return email ? this.getUserByEmail(email) : undefined;
  }

  canCurrentUserSeeComfortVideo = () => this.getCurrentUser()?.canViewComfortVideo;
  canAccessSmokeCannon = () => this.getCurrentUser()?.canAccessSmokeCannon;
  getPasswordExpirationDays = () => this.getCurrentUser()?.passwordExpirationDays;

  getMasterUsers = () => this.#users.filter(({ roleId }) => roleId === master);
  getStandardUsers = () => this.#users.filter(({ roleId }) => roleId === standard);
  /** Those that count towards the plan's limit. */
  getAppUsers = () => [...this.getStandardUsers(), ...this.getMasterUsers()];

  getCollectionData(): Collection {
    const rows = this.#users.map(
      ({ id, name, roleId }) => new Backbone.Model({ id, name, roleId }),
    );
    return new Collection(rows);
  }

  getDeleteCandidUserId = () => this.deleteCandidate;

  deleteUserById(id: Id): void {
    this.#remove(id);
    this.trigger("change");
  }

  /** Guards alone have a keypad code of their own. */
  isUserAccessCodeEnabled({ roleId, accessCode }: Partial<UserRecord>): boolean {
    return roleId === guard && typeof accessCode === "string";
  }

  getUserDefaultPasscode({ roleId }: Partial<UserRecord>): string | undefined {
    return roleId === guard ? "" : panelConfigurationsService.getAccessCode();
  }

  getUserPasscodeLength(user: Partial<UserRecord>): number {
    return user.roleId === guard
      ? panelSettings.getGuardAccessCodeLength()
      : (this.getUserDefaultPasscode(user)?.length ?? 0);
  }

  getUserReadTermsAndConditionsNotification(): TermsNotice | false {
    const user = this.getCurrentUser();
    if (!user || user.userReadTermsAndConditions) return false;
    return {
      userReadTermsAndConditions: user.userReadTermsAndConditions,
      Name: getText(["eulaAndPrivacy", "infoCenter", "title"]),
      buttonText: getText(["eulaAndPrivacy", "infoCenter", "buttonRead"]),
      isRemovable: false,
      isExpandable: false,
      isExpanded: false,
      errorCode: codes.deviceErrors.userTermsAndConditions,
      sentTime: user.eulaLastUpdatedTime,
    };
  }
}

export const userManager = new UserManager();
