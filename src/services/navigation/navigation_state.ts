import type { AnyView } from "@/base/view";
import { openHere } from "@/lib/messages";
import type { PopupHandle, PopupName } from "@/lib/popups";
import { isLoadingScreen } from "@/lib/screen_router";

/** How the user is asked before unsaved work is lost. */
export interface NavigationGuard {
  /** Identifies the guard. Usually the id of its screen. */
  key: string;
  /** Whether there is unsaved work. By default there always is, while the screen is open. */
  isNeeded?: () => boolean;
  /** Drops the unsaved work. Called when the user leaves it. */
  discard?: () => void;
  /** The popup that asks, if it isn't "exitConfiguration". */
  popup?: PopupName;
  /**
   * For sub-screens. Going back leads to the page that has the unsaved work, so only other ways out
   * lose it.
   */
  isInside?: boolean;
  /**
   * Whether this screen has edits that its own "OK" hasn't confirmed yet. Going back loses them,
   * too.
   */
  hasOwnEdits?: () => boolean;
}

/**
 * How long a second tap on "back" is ignored, in milliseconds. The next page's code may take a
 * moment to load.
 */
const longestLeave = 1000;

/** Knows the way back, and asks before the user leaves unsaved work. */
export class NavigationState {
  /** The guard of the present work. There is only one at a time. */
  guard: NavigationGuard | undefined;
  /**
   * The address of the guarded screen. The user may have left it before the next screen sets its
   * own guard.
   */
  #guarded: string | undefined;
  /** The open question whether to leave the unsaved work. */
  #question: PopupHandle | undefined;

  /** Addresses without "#", the oldest first. */
  #backStack = ["dashboard"];
  /** When the user last went back. Reset as soon as the next page begins. */
  #leftAt = Number.NEGATIVE_INFINITY;
  /** The address that the user is going back to, until its page begins. */
  #backTo: string | undefined;

  blockNavigation(guard: NavigationGuard): void {
    if (this.guard?.key !== guard.key) this.#question?.close();
    this.guard = guard;
    this.#guarded = location.hash;
  }

  /** Sets a guard that is removed together with the screen. */
  guardScreen(screen: AnyView, guard: Omit<NavigationGuard, "key">): void {
    this.blockNavigation({ ...guard, key: screen.cid });
    screen.whenRemoved(() => this.removeNavigationBlock(screen.cid));
  }

  /**
   * Guards edits that only this screen has. Once its address is left they have been saved or given
   * up, so no question is asked any more.
   */
  guardEdits(screen: AnyView, hasOwnEdits: () => boolean): void {
    this.guardScreen(screen, { hasOwnEdits, isNeeded: () => false });
  }

  removeNavigationBlock(key: string): void {
    if (this.guard?.key !== key) return;
    this.guard = undefined;
    this.#question?.close();
  }

  /**
   * Runs a navigation from the menu, the footer or a popup. Asks first if unsaved work would be
   * lost.
   */
  checkIfCanNavigate(go: () => void): void {
    if (this.guard) {
      this.#leave(() => {
        go();
        this.#backStack = ["dashboard"];
      });
    } else go();
  }

  leaveFor(address: string): void {
    this.checkIfCanNavigate(() => {
      location.hash = address;
    });
  }

  /**
   * Goes back. Asks first if unsaved work would be lost. Unlike `checkIfCanNavigate` this doesn't
   * clear the back stack.
   */
  checkIfCanGoBack(back: () => void): void {
    const { isInside, hasOwnEdits } = this.guard ?? {};
    const keepsWork = isInside && this.#isAtGuard() && !hasOwnEdits?.();
    if (!this.guard || keepsWork) back();
    else this.#leave(back);
  }

  #isAtGuard = () => location.hash === this.#guarded;

  #leave(go: () => void): void {
    // Without a question, nothing is lost: the way may lead back to the page that has the edits.
    const discard = this.#losesWork() ? this.guard?.discard : undefined;
    this.askFirst(() => {
      this.guard = undefined;
      discard?.();
      go();
    });
  }

  /**
   * Asks first if unsaved work would be lost, but keeps the guard: `go` may fail to lead to another
   * screen.
   */
  askFirst(go: () => void): void {
    if (this.#losesWork()) {
      // Replaces an open question, since a second one with the same text wouldn't be shown: the
      // latest way out is the one that counts.
      this.#question?.close();
      // It belongs to the user's last tap, so it comes before questions that have waited longer.
      const options = { isUrgent: true };
      this.#question = openHere(this.guard?.popup ?? "exitConfiguration", go, undefined, options);
    } else go();
  }

  #losesWork(): boolean {
    if (!this.guard) return false;
    const { isNeeded, hasOwnEdits } = this.guard;
    return this.#isAtGuard() ? hasOwnEdits?.() || isNeeded?.() !== false : isNeeded?.() === true;
  }

  /**
   * Called by the routers when a screen is on show. While a screen is being built, the stack still
   * ends with the page that the user comes from.
   */
  routeChanged(): void {
    this.pageBegins();
    const fragment = location.hash.slice(1);
    if (fragment === "dashboard") this.#backStack = [];
    else if (this.#backStack.length > 1) this.#forget(fragment);
    if (fragment) this.#backStack.push(fragment);
    this.#logStack();
  }

  /** Whether the user has gone back to a page that is still being loaded. */
  isGoingBack = (): boolean => isLoadingScreen() && location.hash === this.#backTo;

  /** Goes back one page. Ignores a second tap while the page is still being left. */
  routeBack(): void {
    const isLeaving = Date.now() - this.#leftAt < longestLeave || this.isGoingBack();
    if (this.#backStack.length < 2 || isLeaving) return;
    this.#leftAt = Date.now();
    if (!this.#forget(location.hash.slice(1))) this.#backStack.pop();
    this.#goBackTo(this.#backStack.at(-1));
  }

  #goBackTo(fragment: string | undefined): void {
    location.hash = `#${fragment}`;
    this.#backTo = location.hash;
  }

  /**
   * Lets `routeBack` work again at once. A new page may have to lead back, for example because the
   * device that it is about was deleted.
   */
  pageBegins(): void {
    this.#leftAt = Number.NEGATIVE_INFINITY;
    this.#backTo = undefined;
  }

  /** Goes from a screen to the one above it. Going back from there doesn't lead down again. */
  goUp(fragment: string): void {
    const index = this.#backStack.indexOf(fragment);
    if (index >= 0) this.#backStack.splice(index);
    else this.#forget(location.hash.slice(1));
    this.#goBackTo(fragment);
  }

  popRoute(fragment: string): void {
    this.#forget(fragment);
    this.#logStack();
  }

  getLastPage(): string | undefined {
    return this.#backStack.at(-1);
  }

  /**
   * The page that the way back from the present address leads to. The last page is that address
   * itself if the user has called off the way to another one.
   */
  getPageBefore(): string | undefined {
    return this.#backStack.findLast((page) => page !== location.hash.slice(1));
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

export const navigationState = new NavigationState();
