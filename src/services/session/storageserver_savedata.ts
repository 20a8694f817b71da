import { PubSubService } from "@/base/bus";
import { sameText } from "@/lib/ids";
import { runtimeService } from "@/services/phone/runtime_service";
import type { AllPanelsLevel, PanelLevel } from "@/services/polling/polling_record";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import type { Account, Reply } from "@/wire/reply";
import type { ShortcutRecord } from "@/wire/storage";
import { accountFields, currentHub, dataModel } from "./data_model";
import { whenHubEnds, whenSessionEnds } from "./lifetime";

interface Levels {
  panel: PanelLevel;
  allPanels: AllPanelsLevel;
}

export type WhenReplied = (isSaved: boolean) => void;

/**
 * The levels as the server has them: missing until a poll has returned them, `null` if they can't
 * be read.
 */
type KnownLevels = { [Name in keyof Levels]?: Levels[Name] | null };

/** A level as the server last had it, with the number of the save that it came with. */
interface Stored {
  values: object;
  save: number;
}

interface SaveOptions {
  /**
   * The account to save for, by default the session's. Nothing is saved if another user is logged
   * in.
   */
  account?: Account;
  whenReplied?: WhenReplied;
  /** Keeps a value that the server already has. */
  givesWay?: boolean;
  /** Whether the user asked for the change. If so, it may replace a level that can't be read. */
  isWish?: boolean;
  /** Undoes the changes if the server refuses them, and shows a message. */
  goesBack?: boolean;
}

type WaitingSaves = Record<keyof Levels, (() => void)[]>;

const noSaves = (): WaitingSaves => ({ panel: [], allPanels: [] });

/**
 * Saves the app's data about a user on the server. There is one record (a "level") for each hub,
 * and one for all hubs.
 */
class UserStorage {
  #levels: KnownLevels = {};
  /** For each level that was changed here: what the server last had. */
  #stored = new WeakMap<object, Stored>();
  #lastSave = 0;
  /** The server replaces a level as a whole, so a save waits until its level is known. */
  #waiting = noSaves();
  /** The shortcuts that the server has, or that were sent to it last. */
  #storedShortcuts: string | undefined;
  #ignoreTagAccessCodePopup = false;

  start(): void {
    whenHubEnds(() => this.#forgetHub());
    // Saves that are still queued must not go to the next user's account.
    const forgetWaiting = () => {
      this.#waiting = noSaves();
    };
    whenSessionEnds(forgetWaiting);
    PubSubService.subscribe("loginService:setCredentials", forgetWaiting);
  }

  updateData(panel?: PanelLevel | null, allPanels?: AllPanelsLevel | null): void {
    if (panel !== this.#levels.panel) {
      this.#storedShortcuts = panel ? shortcutsText(panel) : undefined;
    }
    this.#levels = { panel, allPanels };
    for (const name of ["panel", "allPanels"] as const) {
      if (this.#levels[name] === undefined) continue;
      // A save that still can't be sent is queued again.
      for (const save of this.#waiting[name].splice(0)) save();
    }
  }

  /** Saves the PIN's digest. `whenReplied` is called with whether the server has accepted it. */
  sendPinCode(
    digest: string,
    userName?: string,
    password?: string,
    whenReplied?: WhenReplied,
  ): void {
    const account = userName && password ? { userName, password } : undefined;
    const options = { account, whenReplied, goesBack: true, isWish: true };
    this.#save("allPanels", { pincode: digest }, options);
  }

  /** Saves a PIN for an account without one, unless another phone has set one meanwhile. */
  sendFirstPinCode(digest: string, whenReplied?: WhenReplied): void {
    this.#save("allPanels", { pincode: digest }, { givesWay: true, whenReplied });
  }

  /**
   * Saves the shortcuts, unless the server has the same ones already. `whenReplied` is called with
   * whether the server has accepted them.
   */
  sendShortcuts(shortcuts: readonly ShortcutRecord[], whenReplied?: WhenReplied): void {
    if (shortcutsText({ shortcuts }) === this.#storedShortcuts) return;
    this.#save("panel", { shortcuts }, { whenReplied, goesBack: true, isWish: true });
  }

  setLastAccessCodeLength(lastAccessCodeLength: number): void {
    this.#save("panel", { lastAccessCodeLength });
  }

  setSkipInstallationToolAttentionMessage(skipInstallationToolAttentionMessage: boolean): void {
    const isWish = skipInstallationToolAttentionMessage;
    this.#save("panel", { skipInstallationToolAttentionMessage }, { isWish });
  }

  /**
   * Notes that this phone has changed the length of the access codes itself, so it shows no notice
   * about that. Isn't sent to the server.
   */
  setIgnoreTagAccessCodePopupOnSameClient(flag: boolean): void {
    this.#ignoreTagAccessCodePopup = flag;
  }

  getIgnoreTagAccessCodePopupOnSameClient = () => this.#ignoreTagAccessCodePopup;

  /**
   * Changes the level's own object, since the polling result holds the same one and has to change,
   * too.
   */
  #save<Name extends keyof Levels>(
    name: Name,
    changes: Levels[Name],
    options: SaveOptions = {},
  ): void {
    const known = this.#levels[name];
    const level = known === null && options.isWish ? {} : known;
    if (!level) {
      this.#waiting[name].push(() => this.#save(name, changes, options));
      return;
    }
    if (options.account && !isLoggedIn(options.account)) return;
    if (options.givesWay && Object.keys(changes).some((key) => key in level)) return;
    const stored = this.#stored.get(level) ?? { values: { ...level }, save: 0 };
    this.#stored.set(level, stored);
    Object.assign(level, changes);
    const sent = { ...level };
    this.#lastSave += 1;
    const save = this.#lastSave;
    void this.#send(name, level, options).then((outcome) => {
      if (!outcome) return;
      if (!isAccepted(outcome)) {
        if (options.goesBack) {
          // Polls without changes pass on the same object again, so it needs its old values back.
          replace(level, changes, { from: sent, to: stored.values });
          tellUnexplained(outcome);
        }
      } else if (save > stored.save) {
        // A later change may have failed already and gone back to what the server had until now.
        replace(level, sent, { from: stored.values, to: sent });
        Object.assign(stored, { values: sent, save });
      }
      options.whenReplied?.(isAccepted(outcome));
    });
  }

  /** Resolves to `undefined` if the session has ended or the request was a duplicate. */
  async #send(
    name: keyof Levels,
    level: object,
    { account = accountFields() }: SaveOptions,
  ): Promise<Outcome<Reply> | undefined> {
    const isPanelLevel = name === "panel";
    if (isPanelLevel) this.#storedShortcuts = shortcutsText(level);
    const outcome = await post("userStorage/SaveData", {
      applicationId: runtimeService.getApplicationType(),
      value: JSON.stringify(level),
      ...account,
      ...(isPanelLevel && { panelId: currentHub() }),
    });
    if (outcome.kind === "duplicate" || outcome.kind === "outdated") return undefined;
    if (isPanelLevel && !isAccepted(outcome)) this.#storedShortcuts = undefined;
    return outcome;
  }

  /**
   * Forgets the hub's level and the saves that are queued for it. Saves for all hubs stay queued.
   */
  #forgetHub(): void {
    this.#levels = {};
    this.#waiting.panel = [];
    this.#storedShortcuts = undefined;
    this.#ignoreTagAccessCodePopup = false;
  }
}

/** Replaces the changed values, except where another change has replaced them already. */
function replace<Level extends object>(
  level: Level,
  changes: Level,
  { from, to }: { from: Level; to: Level },
): void {
  for (const key of Object.keys(changes) as (keyof Level)[]) {
    if (level[key] !== from[key]) continue;
    if (key in to) level[key] = to[key];
    else delete level[key];
  }
}

function isLoggedIn({ userName }: Account): boolean {
  return sameText(userName, dataModel.session.get("username"));
}

function shortcutsText({ shortcuts = [] }: PanelLevel): string {
  return JSON.stringify(shortcuts);
}

export const userStorage = new UserStorage();
