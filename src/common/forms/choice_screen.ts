import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { type Content, emptyList, list, listRow, page, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";

export interface Choice<Value> {
  value: Value;
  label: Content;
  note?: Content;
  /** A picture, such as a device's. */
  picture?: Content;
  isDisabled?: boolean;
}

/** What a screen before the login has to provide itself. Behind the login, the frame does. */
interface OwnPage {
  title: string;
  /** The address that the choice, the arrow and the back key lead to. */
  back: string;
}

/**
 * A screen with several things to choose from. A tap marks one of them, passes it to `choose`, and
 * then leads back or to `next`.
 */
export abstract class ChoiceScreen<
  Value,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  #tapped: { value: Value } | undefined;
  protected isLoaded = false;

  /** Returns nothing while the choices are being loaded. */
  abstract choices(): readonly Choice<Value>[] | undefined;
  /** Returns the present choice, or nothing if there is none. */
  abstract chosen(): Value | undefined;
  /**
   * Called with the choice. If it returns a promise, the screen stays until that has resolved. If
   * it resolves to false, nothing was chosen after all, and the screen stays open.
   */
  abstract choose(value: Value): unknown;

  /** Loads the choices, if the screen doesn't have them yet. */
  load?(): Promise<unknown>;

  /** Only for a choice before the login, where the screen has no frame. */
  ownPage?(): OwnPage;

  /** Returns the address to which the choice leads. If there is none, it leads back. */
  next(_value: Value): string | undefined {
    return this.ownPage?.().back;
  }

  /** Shown if there is nothing to choose from. */
  empty(): Content {
    return emptyList({ icon: "info", title: texts.shortcutsDetailEmptyList });
  }

  /** A text above the list, which says what the choice is about. */
  intro(): Content {
    return nothing;
  }

  override className(): string {
    return this.ownPage ? "page-wrapper" : "";
  }

  override async onShow(): Promise<void> {
    if (this.ownPage) this.listenTo(appState, "app:backButton", this.#goBack);
    if (!this.load) return;
    await this.load();
    this.isLoaded = true;
    if (!this.isRemoved) this.render();
  }

  override template(): Markup {
    const intro = this.intro();
    const content = html`<div class="stack">
      ${intro === nothing ? nothing : html`<p class="muted">${intro}</p>`} ${this.#list()}
    </div>`;
    const own = this.ownPage?.();
    return own ? page({ title: own.title, onBack: this.#goBack, content }) : content;
  }

  #goBack = (): void => {
    location.hash = this.ownPage?.().back ?? "";
  };

  #list(): Content {
    const choices = this.choices();
    if (!choices) return this.isLoaded ? notLoaded() : waiting();
    if (!choices.length) return this.empty();
    const marked = this.#tapped ? this.#tapped.value : this.chosen();
    return list(
      choices.map(({ value, label, note, picture, isDisabled }) =>
        listRow({
          title: label,
          subtitle: note,
          picture,
          disabled: isDisabled,
          current: value === marked,
          onTap: () => this.#tap(value),
        }),
      ),
    );
  }

  #tap(value: Value): void {
    if (this.#tapped) return;
    this.#tapped = { value };
    this.render();
    const { isHere } = fromHere();
    const end = this.choose(value);
    if (end instanceof Promise) {
      void end.then((isChosen) => isHere() && this.#finish(value, isChosen));
    } else this.leave(value);
  }

  #finish(value: Value, isChosen: unknown): void {
    if (isChosen === false) {
      this.#tapped = undefined;
      this.render();
    } else this.leave(value);
  }

  /**
   * Leaves the screen after a choice. Override it if another page saves the choice, since that may
   * not be the previous page.
   */
  protected leave(value: Value): void {
    const next = this.next(value);
    if (next) location.hash = next;
    else PubSubService.publish("routeBack");
  }
}

const notLoaded = () => emptyList({ icon: "warning", title: texts.errors.Unknown });
