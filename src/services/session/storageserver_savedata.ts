import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { sameText } from "@/lib/ids";
import { Versions } from "@/lib/versions";
import { runtimeService } from "@/services/phone/runtime_service";
import {
  type AllPanelsLevel,
  type PanelLevel,
  pollingRecord,
} from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import type { Account, Reply } from "@/wire/reply";
import type { ShortcutRecord } from "@/wire/storage";
import { accountFields, currentHub, dataModel } from "./data_model";
import { whenHubEnds, whenSessionEnds } from "./lifetime";

/** The fields of the polling result that hold the levels. */
const fields = {
  panel: "userStorageDataPanelLevel",
  allPanels: "userStorageDataAllPanelsLevel",
} as const;

type LevelName = keyof typeof fields;
type Level = PanelLevel & AllPanelsLevel;

/** The levels are missing until a poll has returned them, and `null` if they can't be read. */
type KnownLevels = { [Name in LevelName]?: Level | null };

export type WhenReplied = (isSaved: boolean) => void;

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

type WaitingSaves = Record<LevelName, (() => void)[]>;

const noSaves = (): WaitingSaves => ({ panel: [], allPanels: [] });

/**
 * Saves the app's data about a user on the server. There is one record (a "level") for each hub,
 * and one for all hubs.
 */
class UserStorage {
  /** The levels as polls have returned them. */
  #polled: KnownLevels = {};
  /** What was changed here since. Each version contains the changes before it, as its request does. */
  readonly #changes = {
    panel: new Versions<Level | undefined>(),
    allPanels: new Versions<Level | undefined>(),
  };
  /**
   * The last change of the hub's level that the server has accepted: when that was, and what polls
   * had returned before it was sent. Undefined once the polls contain it.
   */
  #saved: { at: number; before: Level | null | undefined } | undefined;
  /** The levels on show, with the changes. The polling result holds the same objects. */
  #levels: KnownLevels = {};
  /** The server replaces a level as a whole, so a save waits until its level is known. */
  #waiting = noSaves();
  #ignoreTagAccessCodePopup = false;

  start(): void {
    whenHubEnds(() => this.#forgetHub());
    pollingRecord.pollingModel.on("sync", () => this.#followPolls());
    // Saves that are still queued must not go to the next user's account.
    const forgetWaiting = () => {
      this.#waiting = noSaves();
    };
    whenSessionEnds(forgetWaiting);
    PubSubService.subscribe("loginService:setCredentials", forgetWaiting);
  }

  /**
   * Takes the levels from the polling result. The PIN follows the server at once, but changes of the
   * hub's level stay, since a poll may return what the server had before them.
   */
  updateData(panel?: PanelLevel | null, allPanels?: AllPanelsLevel | null): void {
    const levels = { panel, allPanels };
    for (const name of ["panel", "allPanels"] as const) {
      // Polls that haven't returned the level pass on the same object again.
      if (levels[name] !== this.#levels[name]) {
        this.#polled[name] = levels[name];
        if (name === "allPanels") this.#changes.allPanels.clear();
        else this.#dropSaved();
        this.#show(name);
      }
      if (levels[name] === undefined) continue;
      // A save that still can't be sent is queued again.
      for (const save of this.#waiting[name].splice(0)) save();
    }
  }

  /** Called after each poll, since it may have returned no level. */
  #followPolls(): void {
    const shown = this.#levels.panel;
    if (!this.#dropSaved()) return;
    this.#show("panel");
    if (!isEqual(this.#levels.panel, shown)) updateAgent.trigger("success:getData");
  }

  /**
   * Drops the accepted changes once a poll has returned that was sent after the server's answer. It
   * shows what the server has since then, even if another phone has changed it again.
   */
  #dropSaved(): boolean {
    const { at, before } = this.#saved ?? {};
    if (!at || !pollingRecord.isThisPollNewerThan(at) || this.#polled.panel === before)
      return false;
    this.#saved = undefined;
    this.#changes.panel.follow(undefined);
    return true;
  }

  #show(name: LevelName): void {
    const changes = this.#changes[name].shown;
    const polled = this.#polled[name];
    const level = changes ? { ...polled, ...changes } : polled;
    this.#levels[name] = level;
    pollingRecord.pollingModel.set({ [fields[name]]: level }, { silent: true });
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
   * Saves the shortcuts, unless they were sent last or the server has them already. `whenReplied` is
   * called with whether the server has accepted them.
   */
  sendShortcuts(shortcuts: readonly ShortcutRecord[], whenReplied?: WhenReplied): void {
    const { panel } = this.#levels;
    if (panel && shortcutsText(panel) === shortcutsText({ shortcuts })) return;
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

  #save(name: LevelName, change: Level, options: SaveOptions = {}): void {
    const known = this.#levels[name];
    const level = known === null && options.isWish ? {} : known;
    if (!level) {
      this.#waiting[name].push(() => this.#save(name, change, options));
      return;
    }
    if (options.account && !isLoggedIn(options.account)) return;
    if (options.givesWay && Object.keys(change).some((key) => key in level)) return;
    const before = this.#polled[name];
    const changes = this.#changes[name];
    const settle = changes.add({ ...changes.shown, ...change }, changes.shown);
    this.#show(name);
    void this.#send(name, options).then((outcome) => {
      if (outcome.kind === "outdated") return;
      const isSaved = isAccepted(outcome);
      settle(isSaved);
      if (isSaved && name === "panel") this.#saved = { at: Date.now(), before };
      if (!isSaved && options.goesBack) tellUnexplained(outcome);
      // A refused change without `goesBack` stays on show until a poll returns the level.
      else if (!isSaved) Object.assign(this.#polled[name] ?? {}, change);
      this.#show(name);
      // The lock follows the server, so a poll under way mustn't bring back the old PIN.
      if (name === "allPanels") void updateAgent.requestUpdate();
      else updateAgent.pollNow();
      options.whenReplied?.(isSaved);
    });
  }

  #send(name: LevelName, { account = accountFields() }: SaveOptions): Promise<Outcome<Reply>> {
    return post("userStorage/SaveData", {
      applicationId: runtimeService.getApplicationType(),
      value: JSON.stringify(this.#levels[name]),
      ...account,
      ...(name === "panel" && { panelId: currentHub() }),
    });
  }

  /**
   * Forgets the hub's level and the saves that are queued for it. Saves for all hubs stay queued.
   */
  #forgetHub(): void {
    this.#levels = {};
    this.#polled = {};
    this.#saved = undefined;
    for (const changes of Object.values(this.#changes)) changes.clear();
    this.#waiting.panel = [];
    this.#ignoreTagAccessCodePopup = false;
  }
}

function isLoggedIn({ userName }: Account): boolean {
  return sameText(userName, dataModel.session.get("username"));
}

function shortcutsText({ shortcuts = [] }: PanelLevel): string {
  return JSON.stringify(shortcuts);
}

export const userStorage = new UserStorage();
