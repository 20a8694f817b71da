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

/** Null is a level that can't be read. */
type KnownLevels = { [Name in keyof Levels]?: Levels[Name] | null };

interface SaveOptions {
  /** Whose level it is, where that was known before the login. */
  account?: Account;
  whenReplied?: WhenReplied;
  /** What the server has by then stays. */
  givesWay?: boolean;
  /** The user's own wish: it takes the place of a level that can't be read. */
  isWish?: boolean;
  /** Takes the changes back when the server doesn't take them, and says so. */
  goesBack?: boolean;
}

type WaitingSaves = Record<keyof Levels, (() => void)[]>;

const noSaves = (): WaitingSaves => ({ panel: [], allPanels: [] });

/** Saves what the app keeps on the server for the user: one level for each hub, one for all. */
class UserStorage {
  #levels: KnownLevels = {};
  /** The server replaces a level as a whole, so a save waits until its level is known. */
  #waiting = noSaves();
  /** The shortcuts that the server holds, or will when it has taken the last save. */
  #storedShortcuts: string | undefined;
  #ignoreTagAccessCodePopup = false;

  start(): void {
    whenHubEnds(() => this.#forgetHub());
    // What one login has left waiting isn't for the next.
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
      // Those that can't go yet wait again.
      for (const save of this.#waiting[name].splice(0)) save();
    }
  }

  /** `whenReplied` hears whether the server has taken it. */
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

  /** For an account without a PIN. One that another phone has set meanwhile holds. */
  sendFirstPinCode(digest: string): void {
    this.#save("allPanels", { pincode: digest }, { givesWay: true });
  }

  /** `whenReplied` hears whether the server has taken them. What it knows already isn't sent. */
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

  /** This phone changed the code's length itself and needs no notice of it. Never sent. */
  setIgnoreTagAccessCodePopupOnSameClient(flag: boolean): void {
    this.#ignoreTagAccessCodePopup = flag;
  }

  getIgnoreTagAccessCodePopupOnSameClient = () => this.#ignoreTagAccessCodePopup;

  /** Changes the level in place: the polling result holds the same record. */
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
    const before = { ...level };
    Object.assign(level, changes);
    void this.#send(name, level, options).then((outcome) => {
      if (!outcome) return;
      if (options.goesBack && !isAccepted(outcome)) {
        // Polls without news hand over the same record again.
        restore(level, changes, before);
        tellUnexplained(outcome);
      }
      options.whenReplied?.(isAccepted(outcome));
    });
  }

  /** Gives nothing when there is no answer for this session. */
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

  /** What waits to be saved for all hubs goes on waiting. */
  #forgetHub(): void {
    this.#levels = {};
    this.#waiting.panel = [];
    this.#storedShortcuts = undefined;
    this.#ignoreTagAccessCodePopup = false;
  }
}

/** A later change of the same thing stays. */
function restore<Level extends object>(level: Level, changes: Level, before: Level): void {
  for (const key of Object.keys(changes) as (keyof Level)[]) {
    if (level[key] !== changes[key]) continue;
    if (key in before) level[key] = before[key];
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
