import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { type Content, list, listRow } from "@/common/templates";
import type { ScreenOptions } from "@/lib/screen_router";

export interface Choice<Value> {
  value: Value;
  label: Content;
  note?: Content;
  /** A picture, such as a device's. */
  picture?: Content;
  isDisabled?: boolean;
}

/** One of several things: a tap marks it, hands it over and leads back, or on. */
export abstract class ChoiceScreen<
  Value,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  #tapped: { value: Value } | undefined;

  abstract choices(): readonly Choice<Value>[];
  /** The present one; nothing is marked where there is none. */
  abstract chosen(): Value | undefined;
  abstract choose(value: Value): void;

  /** Where the choice leads, if not back. */
  next(_value: Value): string | undefined {
    return undefined;
  }

  /** What the choice is about, above the list. */
  intro(): Content {
    return nothing;
  }

  override template(): Markup {
    const intro = this.intro();
    const marked = this.#tapped ? this.#tapped.value : this.chosen();
    return html`<div class="stack">
      ${intro === nothing ? nothing : html`<p class="muted">${intro}</p>`}
      ${list(
        this.choices().map(({ value, label, note, picture, isDisabled }) =>
          listRow({
            title: label,
            subtitle: note,
            picture,
            disabled: isDisabled,
            current: value === marked,
            onTap: () => this.#tap(value),
          }),
        ),
      )}
    </div>`;
  }

  #tap(value: Value): void {
    if (this.#tapped) return;
    this.#tapped = { value };
    this.render();
    this.choose(value);
    const next = this.next(value);
    if (next) location.hash = next;
    else PubSubService.publish("routeBack");
  }
}
