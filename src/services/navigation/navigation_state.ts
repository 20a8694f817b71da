import type { AnyView } from "@/base/view";
import { openHere } from "@/lib/messages";
import type { PopupHandle, PopupName } from "@/lib/popups";

/** Asks before unsaved work is left. */
export interface NavigationGuard {
  /** Whose guard it is, as a rule the screen's id. */
  key: string;
  /** While it gives false there is nothing to ask about. */
  isNeeded?: () => boolean;
  /** Forgets the work, when the user leaves it. */
  discard?: () => void;
  /** The question, where it isn't "exitConfiguration". */
  popup?: PopupName;
  /** The way back leads to the page that the work belongs to. Only menu and footer leave it. */
  isInside?: boolean;
  /** Something on this very screen waits for its "OK": the way back would lose that, too. */
  hasOwnEdits?: () => boolean;
}

/** The next page's code may take a moment. */
const longestLeave = 1000;

/** Where the user is, came from, and may go. */
export class NavigationState {
  /** There is one at a time. */
  guard: NavigationGuard | undefined;
  /** The address of its screen. Who is quick has left that before the next one guards itself. */
  #guarded: string | undefined;
  /** Whether to leave its work. */
  #question: PopupHandle | undefined;

  /** Addresses without "#", the oldest first. */
  #backStack = ["dashboard"];
  /** When the way back was taken, until the next page begins. */
  #leftAt = Number.NEGATIVE_INFINITY;

  blockNavigation(guard: NavigationGuard): void {
    if (this.guard?.key !== guard.key) this.#question?.close();
    this.guard = guard;
    this.#guarded = location.hash;
  }

  /** For as long as the screen is there. */
  guardScreen(screen: AnyView, guard: Omit<NavigationGuard, "key">): void {
    this.blockNavigation({ ...guard, key: screen.cid });
    screen.whenRemoved(() => this.removeNavigationBlock(screen.cid));
  }

  /** For edits that end with the screen: once its address is left they are saved, or given up. */
  guardEdits(screen: AnyView, hasOwnEdits: () => boolean): void {
    this.guardScreen(screen, { hasOwnEdits, isNeeded: () => false });
  }

  removeNavigationBlock(key: string): void {
    if (this.guard?.key !== key) return;
    this.guard = undefined;
    this.#question?.close();
  }

  /** Runs a navigation of the menu, the footer or a popup, if the user lets it. */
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

  /** The page before keeps its own way back. */
  checkIfCanGoBack(back: () => void): void {
    const { isInside, hasOwnEdits } = this.guard ?? {};
    const keepsWork = isInside && this.#isAtGuard() && !hasOwnEdits?.();
    if (!this.guard || keepsWork) back();
    else this.#leave(back);
  }

  #isAtGuard = () => location.hash === this.#guarded;

  #leave(go: () => void): void {
    const discard = this.guard?.discard;
    this.askFirst(() => {
      this.guard = undefined;
      discard?.();
      go();
    });
  }

  /** For what may yet fail to lead away: until it does, the work stays guarded. */
  askFirst(go: () => void): void {
    if (this.#losesWork()) {
      // The last one counts: of two questions that ask the same, only the first would be answered.
      this.#question?.close();
      this.#question = openHere(this.guard?.popup ?? "exitConfiguration", go);
    } else go();
  }

  #losesWork(): boolean {
    if (!this.guard) return false;
    const { isNeeded, hasOwnEdits } = this.guard;
    return this.#isAtGuard() ? hasOwnEdits?.() || isNeeded?.() !== false : isNeeded?.() === true;
  }

  /**
   * The routers call it when a route has been handled: while a screen is built, the stack still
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

  /** A second tap on a page that is already being left counts for nothing. */
  routeBack(): void {
    if (this.#backStack.length < 2 || Date.now() - this.#leftAt < longestLeave) return;
    this.#leftAt = Date.now();
    if (!this.#forget(location.hash.slice(1))) this.#backStack.pop();
    location.hash = `#${this.#backStack.at(-1)}`;
  }

  /** It may lead back at once, if what it is about is gone. */
  pageBegins(): void {
    this.#leftAt = Number.NEGATIVE_INFINITY;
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

export const navigationState = new NavigationState();
