/*
 * Runs one search at a time and draws its state: a spinner, the list, or an empty page with a
 * refresh button. Subclasses say how to search and how a row looks. `#search` holds the controller
 * of the running search, and both the template and the header button depend on it, so it must be
 * changed before each render. An empty result leads to a question whether to search again.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { View } from "@/base/view";
import { HeaderButton } from "@/common/header_button";
import { type Content, emptyList, type IconName, recordList, spinner } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { ask } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import { onPause } from "@/platform/app_life";

interface SearchTexts {
  title: string;
  searching: string;
  none: string;
  /** The text of the question that opens when nothing was found. */
  noneMessage: unknown;
  again: string;
  stop: string;
}

/** Looks for something around the phone or a camera, and lists what was found. */
export abstract class SearchScreen<
  Item,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  protected items: readonly Item[] = [];
  readonly #refresh = new HeaderButton(this);
  /** Set while a search is running. */
  #search: AbortController | undefined;

  abstract texts(): SearchTexts;
  abstract icon: IconName;
  /** Resolves to `undefined` after a failure, for which a message was shown. */
  abstract look(ended: AbortSignal): Promise<readonly Item[] | undefined>;
  abstract keyOf(item: Item): string;
  abstract row(item: Item): Content;

  /** What an earlier search has found. */
  known?(): readonly Item[] | undefined;

  override onShow(): void {
    this.whenRemoved(() => this.stop());
    // A search doesn't go on while the app is in the background. The render after it swaps the
    // spinner for the refresh button, and the listener itself goes with the screen.
    this.whenRemoved(
      onPause(() => {
        this.stop();
        this.render();
      }).remove,
    );
    // Results that are already known are shown without a new search; with none, the search starts
    // right away.
    this.items = this.known?.() ?? [];
    if (this.items.length) this.render();
    else void this.search();
  }

  /**
   * May be called at any time, also when no search is running.
   */
  protected stop(): void {
    this.#search?.abort();
    this.#search = undefined;
  }

  protected async search(): Promise<void> {
    // Ends a search that is still running, so that two can't write to `items`.
    this.stop();
    const search = new AbortController();
    this.#search = search;
    this.items = [];
    this.render();
    const found = await this.look(search.signal);
    // A stopped search may still deliver. Its result is dropped, as a newer search may be under
    // way or the screen gone.
    if (search.signal.aborted) return;
    // Clears `#search`, or else the next render would still show the spinner.
    this.stop();
    this.items = found ?? [];
    this.render();
    // After a failure the user has already seen a message, so the question is only for a search
    // that worked and found nothing.
    if (!found || found.length) return;
    const { title, noneMessage: message, again: ok, stop: cancel } = this.texts();
    const isSure = await ask({ title, message, ok, cancel });
    if (isSure && !this.isRemoved) await this.search();
  }

  override template(): Markup {
    const { searching, none, title } = this.texts();
    if (this.#search) this.#refresh.hide();
    else {
      const look = { icon: "icon-ic_refresh", label: getText("popupUpdate") };
      this.#refresh.show(look, () => void this.search());
    }
    if (this.items.length) {
      return recordList(
        this.items,
        (item) => this.keyOf(item),
        (item) => this.row(item),
        title,
      );
    }
    return html`${emptyList({
      icon: this.icon,
      title: this.#search ? searching : none,
      action: this.#search ? spinner() : undefined,
    })}`;
  }
}
