import type Backbone from "backbone";
import { PubSubService } from "../base/bus";
import type { Account } from "../wire/reply";
import { codes } from "./codes";
import { accountFields, dataModel } from "./data_model";
import { runtimeService } from "./runtime_service";
import { post } from "./sync";
import type { AllPanelsLevel, PanelLevel } from "./update_agent";

interface Levels {
  panel: PanelLevel;
  allPanels: AllPanelsLevel;
}

export type WhenReplied = (isSaved: boolean) => void;
type WaitingSaves = Record<keyof Levels, (() => void)[]>;

const noSaves = (): WaitingSaves => ({ panel: [], allPanels: [] });

/** Saves what the app keeps on the server for the user: one level for each hub, one for all. */
class UserStorage {
  #levels: Partial<Levels> = {};
  /** The server replaces a level as a whole, so a save waits until its level is known. */
  #waiting = noSaves();
  /** The shortcuts that the server is known to hold. */
  #storedShortcuts = "";
  #pinAccount: Account | undefined;
  #ignoreTagAccessCodePopup = false;

  start(): void {
    PubSubService.subscribe("resetModelData", () => this.#forgetHub());
    PubSubService.subscribe("session:logout", () => {
      this.#pinAccount = undefined;
    });
  }

  updateData(panel?: PanelLevel, allPanels?: AllPanelsLevel): void {
    if (panel && panel !== this.#levels.panel) this.#storedShortcuts = shortcutsText(panel);
    this.#levels = { panel, allPanels };
    if (allPanels) this.#forgetOtherAccount();
    for (const name of ["panel", "allPanels"] as const) {
      if (this.#levels[name]) for (const save of this.#waiting[name].splice(0)) save();
    }
  }

  /** `whenReplied` hears whether the server has taken it. */
  sendPinCode(
    digest: string,
    userName?: string,
    password?: string,
    whenReplied?: WhenReplied,
  ): void {
    if (userName && password) this.#pinAccount = { userName, password };
    this.#save("allPanels", { pincode: digest }, whenReplied);
  }

  sendShortcuts(shortcuts: Backbone.Collection): void {
    const changed = { shortcuts: shortcuts.toJSON() };
    if (shortcutsText(changed) !== this.#storedShortcuts) this.#save("panel", changed);
  }

  setLastAccessCodeLength(lastAccessCodeLength: number): void {
    this.#save("panel", { lastAccessCodeLength });
  }

  setSkipInstallationToolAttentionMessage(skipInstallationToolAttentionMessage: boolean): void {
    this.#save("panel", { skipInstallationToolAttentionMessage });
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
    whenReplied?: WhenReplied,
  ): void {
    const level = this.#levels[name];
    if (!level) {
      this.#waiting[name].push(() => this.#save(name, changes, whenReplied));
      return;
    }
    Object.assign(level, changes);
    void this.#send(name, level, whenReplied);
  }

  async #send(name: keyof Levels, level: object, whenReplied?: WhenReplied): Promise<void> {
    const isPanelLevel = name === "panel";
    const shortcuts = shortcutsText(level);
    const outcome = await post("userStorage/SaveData", {
      applicationId: runtimeService.getApplicationType(),
      value: JSON.stringify(level),
      ...(isPanelLevel
        ? { ...accountFields(), panelId: dataModel.session.get("panelId") ?? "" }
        : (this.#pinAccount ?? accountFields())),
    });
    if (outcome.kind !== "reply") return;
    const isSaved = outcome.reply.Response === codes.errors.OK;
    if (isSaved && isPanelLevel) this.#storedShortcuts = shortcuts;
    whenReplied?.(isSaved);
  }

  #forgetHub(): void {
    this.#levels = {};
    this.#waiting = noSaves();
    this.#storedShortcuts = "";
    this.#ignoreTagAccessCodePopup = false;
  }

  /** The PIN may have been sent along with a login that failed, before somebody else's. */
  #forgetOtherAccount(): void {
    const user = dataModel.session.get("username")?.toLowerCase();
    if (!this.#pinAccount || this.#pinAccount.userName.toLowerCase() === user) return;
    this.#pinAccount = undefined;
    this.#waiting.allPanels = [];
  }
}

function shortcutsText({ shortcuts = [] }: PanelLevel): string {
  return JSON.stringify(shortcuts);
}

export const userStorage = new UserStorage();
