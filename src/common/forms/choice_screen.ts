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

/** What the frame gives to the screens behind the login. */
interface OwnPage {
  title: string;
  /** The address that the choice, the arrow and the back key lead to. */
  back: string;
}

/** One of several things: a tap marks it, hands it over and leads back, or on. */
export abstract class ChoiceScreen<
  Value,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  #tapped: { value: Value } | undefined;
  protected isLoaded = false;

  /** Nothing while they are on their way. */
  abstract choices(): readonly Choice<Value>[] | undefined;
  /** The present one; nothing is marked where there is none. */
  abstract chosen(): Value | undefined;
  /** The screen waits for a promise. One of false means that nothing was chosen after all. */
  abstract choose(value: Value): unknown;

  /** Asks for the choices, where the screen doesn't know them by itself. */
  load?(): Promise<unknown>;

  /** For a choice before the login, where no frame is around it. */
  ownPage?(): OwnPage;

  /** Where the choice leads, if not back. */
  next(_value: Value): string | undefined {
    return this.ownPage?.().back;
  }

  /** In place of a list without choices. */
  empty(): Content {
    return emptyList({ icon: "info", title: texts.shortcutsDetailEmptyList });
  }

  /** What the choice is about, above the list. */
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
   * Leads on after a choice. Screens whose choice is saved by another page override this: the page before
   * may be a different one.
   */
  protected leave(value: Value): void {
    const next = this.next(value);
    if (next) location.hash = next;
    else PubSubService.publish("routeBack");
  }
}

const notLoaded = () => emptyList({ icon: "warning", title: texts.errors.Unknown });
