import { attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { EventBase } from "@/base/vent";
import { codes } from "@/codes";
import { sameId, sameText } from "@/lib/ids";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { EmailConfirmationStatus } from "@/wire/account";
import type { Id } from "@/wire/reply";
import type { UserRecord } from "@/wire/users";

declare module "@/base/bus" {
  interface Topics {
    "userManager:emailConfirmationStatusUpdate": EmailConfirmationStatus | undefined;
  }
}

const { master, standard } = codes.userRole;

/** The hub's users, as received with the polls. They aren't stored on the phone. */
class UserManager extends EventBase {
  #users: UserRecord[] = [];
  #deleteCandidate: string | undefined;
  /** Changes that were made here since the last poll was sent, and when the server accepted them. */
  #changes: { id: Id; fields: Partial<UserRecord>; at: number }[] = [];

  updateData(changed: UserRecord[], deleted: { id: number }[], overwrite: boolean): void {
    const known = [...this.#users];
    if (overwrite && changed.length) this.#users = [];
    this.#changes = this.#changes.filter(({ at }) => pollingRecord.isThisPollOlderThan(at));
    attemptEach(changed, (record) =>
      this.#merge({ ...complete(record, known), ...this.#changedFields(record) }),
    );
    for (const { id } of deleted) this.#remove(id);
    // A full poll doesn't name the users who are gone. It only lacks them.
    const isOneGone = known.some(({ id }) => !this.getUser(id));
    if (!this.getUserByEmail(this.#deleteCandidate ?? "")) this.#deleteCandidate = undefined;
    if (deleted.length || isOneGone) this.trigger("newUserHasDelete");
    this.trigger("change");
    PubSubService.publish(
      "userManager:emailConfirmationStatusUpdate",
      this.getCurrentUser()?.EmailConfirmationStatus,
    );
  }

  /**
   * Returns the user's fields that were changed here after the poll had been sent. It may still have
   * their old values.
   */
  #changedFields(user: UserRecord): Partial<UserRecord> {
    const own = this.#changes.filter(({ id }) => sameId(id, user.id));
    return Object.assign({}, ...own.map(({ fields }) => fields));
  }

  /**
   * Replaces the user's record, or adds it. The id identifies a user even if the e-mail address has
   * changed. A user who was removed and added again has a new id, and is found by the address.
   */
  #merge(record: UserRecord): void {
    const { id, email } = record;
    const byId = this.#users.findIndex((user) => sameId(user.id, id));
    const at = byId < 0 ? this.#users.findIndex((user) => sameText(user.email, email)) : byId;
    if (at < 0) this.#users.push(record);
    else this.#users[at] = record;
  }

  /**
   * Stores fields that the server has accepted, so that the next change builds on them even before
   * a poll returns them.
   */
  keepChange(id: Id, fields: Partial<UserRecord>): void {
    const user = this.getUser(id);
    if (!user) return;
    this.#changes.push({ id, fields, at: Date.now() });
    this.#merge({ ...user, ...fields });
    this.trigger("change");
  }

  /** Called at the logout and when the user goes to another hub. */
  reset(users: UserRecord[] = []): void {
    this.#users = [...users];
    this.#deleteCandidate = undefined;
    this.#changes = [];
    this.trigger("change");
  }

  deleteUserById(id: Id): void {
    this.#remove(id);
    this.trigger("change");
  }

  #remove(id: Id): void {
    const at = this.#users.findIndex((user) => sameId(user.id, id));
    if (at >= 0) this.#users.splice(at, 1);
    this.#deleteCandidate = undefined;
  }

  /**
   * E-mail address of the user whose removal was requested, until the user is gone from the list.
   */
  getDeleteCandidUserId = () => this.#deleteCandidate;

  setDeleteCandidUserId(email: string | undefined): void {
    this.#deleteCandidate = email;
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
  /** The users who count towards the plan's limit. */
  getAppUsers = () => [...this.getStandardUsers(), ...this.getMasterUsers()];
}

/**
 * Fills in fields that a new record lacks from the known one, since a save sends the whole record
 * back.
 */
function complete(record: UserRecord, known: readonly UserRecord[]): UserRecord {
  const before = known.find(({ id }) => sameId(id, record.id));
  const { roleId, userNotificationsSettings: settings } = record;
  return {
    ...before,
    ...record,
    roleId: roleId ?? before?.roleId,
    userNotificationsSettings: settings ?? before?.userNotificationsSettings,
  };
}

export const userManager = forHub(new UserManager());
