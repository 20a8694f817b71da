import type { EmailConfirmationStatus } from "../src/wire/account";
import type { DeviceRecord } from "../src/wire/devices";
import type { Id } from "../src/wire/reply";
import type { StorageEntry } from "../src/wire/users";
import type { Clock } from "./clock";
import { type Role, roles } from "./codes";
import { Hub, type Member } from "./hub";
import { plans } from "./plans";

/** An account. Tests may change any of it: `account.passwordExpired = true`. */
export interface Account {
  email: string;
  password: string;
  name: string;
  phone: string;
  languageCode: number;
  readTerms: boolean;
  /** 0 confirmed, 1 not confirmed, 2 not required. */
  emailConfirmation: EmailConfirmationStatus;
  passwordExpired: boolean;
  isLocked: boolean;
  formerPasswords: string[];
  defaultHubId: number | undefined;
  /** Data that the app stores for all hubs of this user. */
  storages: StorageEntry[];
  pushToken: string;
}

interface StaffMember {
  email: string;
  password: string;
  /** The hub account that this person logs in with. */
  hubAccount: Account;
}

interface Mail {
  to: string;
  subject: string;
  body: string;
  /** Name of the attached clip. */
  attachment?: string;
}

export const confirmationSubject = "Confirm your address";

/** All accounts and hubs. */
export class Cloud {
  accounts: Account[] = [];
  hubs: Hub[] = [];
  staff: StaffMember[] = [];
  /** Serial numbers of hubs that nobody has registered yet. */
  freeSerials: string[] = [];
  /**
   * Serial numbers of the repeaters that the app can add. `usedRepeaters` holds those that it has
   * added, until they are removed again.
   */
  freeRepeaters: string[] = [];
  usedRepeaters = new Map<DeviceRecord, string>();
  /** E-mail addresses that were confirmed by the link in a mail. Some have no account yet. */
  confirmedAddresses = new Set<string>();
  /** Sent mails, and messages to the SIM cards of hubs, newest last. */
  mails: Mail[] = [];

  constructor(readonly clock: Clock) {}

  addAccount(fields: Pick<Account, "email" | "password" | "name"> & Partial<Account>) {
    const account: Account = {
      phone: "",
      languageCode: 1,
      readTerms: true,
      emailConfirmation: 0,
      passwordExpired: false,
      isLocked: false,
      formerPasswords: [],
      defaultHubId: undefined,
      storages: [],
      pushToken: "",
      // Copied, so that changes by one test don't reach the next.
      ...structuredClone(fields),
    };
    this.accounts.push(account);
    return account;
  }

  addHub(fields: Partial<Hub> & Pick<Hub, "name" | "serialNumber">) {
    const id = Math.max(1000, ...this.hubs.map((hub) => hub.id)) + 1;
    const hub = Object.assign(new Hub(id, this.clock, plans.full(this.clock)), fields);
    this.hubs.push(hub);
    return hub;
  }

  addMember(hub: Hub, account: Account, role: Role, more: Partial<Member> = {}) {
    const ids = this.hubs.flatMap((each) => each.members.map((member) => member.id));
    const member: Member = {
      id: Math.max(0, ...ids) + 1,
      account,
      roleId: roles[role],
      accessCode: "",
      canViewComfortVideo: true,
      canAccessSmokeCannon: true,
      notifications: notificationsOf("4:1,3;5:1,3;6:3"),
      storages: [],
      offers: [],
      ...structuredClone(more),
    };
    hub.members.push(member);
    return member;
  }

  /** Confirms an e-mail address, like the link in a confirmation mail. */
  confirmAddress(email: string) {
    this.confirmedAddresses.add(email.toLowerCase());
    const account = this.findAccount(email);
    if (account) account.emailConfirmation = 0;
  }

  findAccount(email: string) {
    return this.accounts.find((account) => account.email.toLowerCase() === email.toLowerCase());
  }

  hubsOf(account: Account) {
    return this.hubs.filter((hub) => hub.members.some((member) => member.account === account));
  }

  /** The hub with this id, or the one whose repeater has it. */
  findHub(id: Id) {
    return this.hubs.find(
      (hub) =>
        hub.id === Number(id) ||
        hub.repeaters.some((repeater) => repeater.panelState?.PanelId === Number(id)),
    );
  }

  defaultHubOf(account: Account) {
    const hubs = this.hubsOf(account);
    return hubs.find((hub) => hub.id === account.defaultHubId) ?? hubs[0];
  }
}

/**
 * Reads which events a user is told about, and how. "4:1,3;5:2" means: events of group 4 by the
 * methods 1 and 3, those of group 5 by method 2.
 */
export function notificationsOf(text: string) {
  return text
    .split(";")
    .filter(Boolean)
    .flatMap((part) => {
      const [group, methods = ""] = part.split(":");
      return methods.split(",").map((method) => ({
        eventGroupTypeId: Number(group),
        notificationMethodsId: Number(method),
      }));
    });
}
