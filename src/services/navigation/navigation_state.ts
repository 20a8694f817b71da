import Backbone from "backbone";
import { openPopup } from "@/base/vent";

/** Asks before a screen with unsaved work is left. */
export interface NavigationGuard {
  /** Whose guard it is, as a rule the screen's id. */
  key: string;
  /** Runs when the user leaves without accepting the popup. */
  cleanFn?: () => void;
  /** Runs when the user accepts it. */
  saveFn?: () => void;
  /** While it gives false there is nothing to ask about. */
  condFn?: () => boolean;
  /** Cancelling the popup leaves, too. */
  exitOnCancel?: boolean;
  popup?: string;
}

export interface AppRecord {
  /** Name of the page on show, as its screen gave it with "pageChange". */
  page: string;
  polling: boolean;
  alarmPopup: boolean;
  "navigation:block": NavigationGuard;
  /** Pages that going back leaves only after a question. */
  noBackPages: string[];
  /** Pages whose own guard is asked when going back. */
  noBackPagesUser: string[];
  noDeviceBackPages: string[];
  noBackPagesEmergencyContact: string[];
  navigatedFromLogin: boolean;
  navigatedFromSwitchHub: boolean;
  passwordPolicyAlreadyHandled: boolean;
}

/** Pages on which a guard without a popup of its own asks nothing. */
const silentPages = {
  navigate: ["rules:details", "history"],
  goBack: ["nest settings", "rules:details", "eventsFilter"],
};

/** Where the user is, came from, and may go. */
export class NavigationState extends Backbone.Model<Partial<AppRecord>> {
  /** Addresses without "#", the oldest first. */
  #backStack = ["dashboard"];

  override defaults(): Partial<AppRecord> {
    return {
      page: "dashboard",
      polling: false,
      alarmPopup: false,
      noBackPages: ["rules:addName", "rules:startConfig", "rules:details"],
      noBackPagesUser: ["users:addNewUser", "users:addExistingUser", "users:userInfo"],
      noDeviceBackPages: ["controls:device"],
      noBackPagesEmergencyContact: ["emergency:editContact"],
    };
  }

  blockNavigation(key: string, cleanFn?: () => void, popup?: string): void {
    this.set({ "navigation:block": { key, cleanFn, popup } });
  }

  blockNavigationWithCondition(
    key: string,
    saveFn?: () => void,
    cleanFn?: () => void,
    popup?: string,
    condFn?: () => boolean,
    exitOnCancel?: boolean,
  ): void {
    this.set({ "navigation:block": { key, saveFn, cleanFn, popup, condFn, exitOnCancel } });
  }

  removeNavigationBlock(key: string): void {
    if (this.get("navigation:block")?.key === key) this.forceRemoveNavigationBlock();
  }

  forceRemoveNavigationBlock(): void {
    this.unset("navigation:block");
  }

  /** Runs a navigation of the menu or the footer, if the screen lets it. */
  checkIfCanNavigate(go: () => void): void {
    const guard = this.get("navigation:block");
    if (this.#isGuardIdle()) this.#leave(guard?.cleanFn, go);
    else if (guard) this.#ask(guard.popup || this.#defaultPopup("navigate"), go);
    else if (this.get("page") !== "forgetPincode") go();
  }

  checkIfCanGoBack(back: () => void): void {
    const guard = this.get("navigation:block");
    const page = this.get("page") ?? "";
    if (this.#isGuardIdle()) {
      this.#leave(guard?.cleanFn, back);
    } else if (this.get("noBackPages")?.includes(page)) {
      this.#ask(guard?.popup || this.#defaultPopup("goBack"), back, { page });
    } else if (this.#hasOwnGuard(page)) {
      this.#ask(guard?.popup, back);
    } else {
      back();
    }
  }

  #isGuardIdle(): boolean {
    const condFn = this.get("navigation:block")?.condFn;
    return condFn !== undefined && !condFn();
  }

  #hasOwnGuard(page: string): boolean {
    const lists = ["noBackPagesUser", "noDeviceBackPages", "noBackPagesEmergencyContact"] as const;
    return lists.some((list) => this.get(list)?.includes(page));
  }

  #defaultPopup(way: keyof typeof silentPages): string | undefined {
    return silentPages[way].includes(this.get("page") ?? "") ? undefined : "exitConfiguration";
  }

  #ask(popup: string | undefined, go: () => void, options?: { page: string }): void {
    const guard = this.get("navigation:block");
    const cancel = () => {
      if (!guard || guard.exitOnCancel) this.#leave(guard?.cleanFn, go);
    };
    if (popup) openPopup(popup, () => this.#leave(guard?.saveFn, go), cancel, options);
    else cancel();
  }

  #leave(finish: (() => void) | undefined, go: () => void): void {
    this.forceRemoveNavigationBlock();
    finish?.();
    // Before the stack is emptied: the way back may stand in it.
    go();
    this.#backStack = ["dashboard"];
  }

  addNoBackPages(page: string): void {
    this.set({ noBackPages: [...(this.get("noBackPages") ?? []), page] });
  }

  removeNoBackPages(page: string): void {
    this.set({ noBackPages: this.get("noBackPages")?.filter((name) => name !== page) });
  }

  /**
   * The routers call it when a route has been handled: while a screen is built, the stack still
   * ends with the page that the user comes from.
   */
  routeChanged(): void {
    const fragment = location.hash.slice(1);
    if (fragment === "dashboard") this.#backStack = [];
    else if (this.#backStack.length > 1) this.#forget(fragment);
    if (fragment) this.#backStack.push(fragment);
    this.#logStack();
  }

  routeBack(): void {
    if (this.#backStack.length < 2) return;
    if (!this.#forget(location.hash.slice(1))) this.#backStack.pop();
    location.hash = `#${this.#backStack.at(-1)}`;
  }

  /** From a screen to the one above it, from where the way back doesn't lead down again. */
  goUp(fragment: string): void {
    const index = this.#backStack.indexOf(fragment);
    if (index >= 0) this.#backStack.splice(index);
    else this.#forget(location.hash.slice(1));
    location.hash = `#${fragment}`;
  }

  popRoute(fragment: string): void {
    this.#forget(fragment);
    this.#logStack();
  }

  getLastPage(): string | undefined {
    return this.#backStack.at(-1);
  }

  getRouteHistoryStack(): string[] {
    return this.#backStack;
  }

  #forget(fragment: string): boolean {
    const index = this.#backStack.indexOf(fragment);
    if (index >= 0) this.#backStack.splice(index, 1);
    return index >= 0;
  }

  #logStack(): void {
    console.log(`routeHistoryStack: ${this.#backStack.join(",")}`);
  }
}
