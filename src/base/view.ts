import type Backbone from "backbone";
import { type nothing, render, type TemplateResult } from "lit-html";
import { PubSubService, type Topic, type Topics } from "./bus";
import { Vent } from "./vent";

export type Markup = TemplateResult | typeof nothing;
type Handler = (event: Event) => void;

// biome-ignore lint/suspicious/noExplicitAny: views show records of every type
export type AnyModel = Backbone.Model<any>;
// biome-ignore lint/suspicious/noExplicitAny: and are held whatever their options
export type AnyView = View<any>;
// biome-ignore lint/suspicious/noExplicitAny: whoever makes a view knows its options
export type ViewClass = new (options: any) => AnyView;

export interface ViewOptions {
  model?: AnyModel;
  collection?: Backbone.Collection<AnyModel>;
  viewModel?: AnyModel;
  data?: unknown;
  parent?: AnyView;
  el?: HTMLElement;
  /** Don't draw again when the model or the view-model changes. */
  noBinding?: boolean;
}

const viewModelRenderDelay = 10;

let lastId = 0;

/**
 * A piece of the page: draws itself from a template, redraws when its data changes, and stops
 * everything that it started when it is removed. It adds its listeners with the first drawing:
 * while the base constructor runs, a subclass has no fields yet.
 */
export class View<Options extends ViewOptions = ViewOptions> extends Vent {
  readonly cid = `view${++lastId}`;
  readonly el: HTMLElement;
  options: Options;
  model: Options["model"];
  collection: Options["collection"];
  viewModel: AnyModel | undefined;
  data: Options["data"];
  parent: Options["parent"];
  isRemoved = false;
  readonly #removal = new AbortController();
  #isBound = false;
  #pendingRender: ReturnType<typeof setTimeout> | undefined;

  constructor(options?: Options) {
    super();
    this.options = options ?? ({} as Options);
    this.model = this.options.model;
    this.collection = this.options.collection;
    this.viewModel = this.options.viewModel;
    this.data = this.options.data;
    this.parent = this.options.parent;
    this.el = this.options.el ?? document.createElement(this.tagName());
    const className = this.className();
    if (className) this.el.classList.add(...className.split(/\s+/));
    for (const [name, value] of Object.entries(this.attributes()))
      this.el.setAttribute(name, value);
  }

  /**
   * Returns the markup. `data` is what `serializeData` returns, for templates that take a
   * parameter.
   */
  // biome-ignore lint/suspicious/noExplicitAny: a template names the fields it expects
  template?(data: any): Markup;

  onRender?(): void;
  onShow?(...args: unknown[]): void;
  onRemove?(): void;

  tagName(): string {
    return "div";
  }

  className(): string {
    return "";
  }

  attributes(): Record<string, string> {
    return {};
  }

  /** Event handlers by event and selector: `{ "click .js-save": this.save }`. */
  events(): Record<string, Handler> {
    return {};
  }

  /** Events that the view triggers for events of the page: `{ "click .js-back": "back" }`. */
  triggers(): Record<string, string> {
    return {};
  }

  ignoreViewModel(): boolean {
    return false;
  }

  serializeModel(source: AnyModel | undefined = this.model): Record<string, unknown> {
    if (!source) return {};
    const own = source as AnyModel & { serialize?(): Record<string, unknown> };
    return { ...(own.serialize?.() ?? source.attributes) };
  }

  serializeData(): Record<string, unknown> {
    return {
      ...this.serializeModel(),
      ...this.collection?.toJSON(),
      ...this.serializeModel(this.viewModel ?? undefined),
      model: this.model,
      collection: this.collection,
      view: this,
    };
  }

  render(): this {
    this.#bind();
    this.#cancelPendingRender();
    if (!this.template) return this;
    // A template without a parameter reads the view directly, so the records needn't be copied.
    const data = this.template.length > 0 ? this.serializeData() : undefined;
    render(this.template(data), this.el);
    this.triggerMethod("render", this);
    return this;
  }

  remove(): void {
    if (this.isRemoved) return;
    this.isRemoved = true;
    this.#cancelPendingRender();
    this.#removal.abort();
    this.el.remove();
    this.stopListening();
    this.options = {} as Options;
    this.triggerMethod("remove");
  }

  /** Aborted when the view is removed. For listeners and requests that take an `AbortSignal`. */
  get removal(): AbortSignal {
    return this.#removal.signal;
  }

  subscribe<T extends Topic>(topic: T, listener: (payload: Topics[T]) => void): void {
    this.whenRemoved(PubSubService.subscribe(topic, listener).remove);
  }

  /**
   * Runs a function once after a time, unless the view is removed before. Returns a function that
   * cancels it.
   */
  after(milliseconds: number, run: () => void): () => void {
    const timer = setTimeout(() => {
      callOff();
      run();
    }, milliseconds);
    const callOff = this.whenRemoved(() => clearTimeout(timer));
    return callOff;
  }

  /**
   * Runs a function when the view is removed, or now if it is removed already. Returns a function
   * that runs it earlier.
   */
  whenRemoved(end: () => void): () => void {
    if (this.isRemoved) end();
    else this.removal.addEventListener("abort", end, { once: true });
    return () => {
      this.removal.removeEventListener("abort", end);
      end();
    };
  }

  find<E extends HTMLElement = HTMLElement>(selector: string): E | null {
    return this.el.querySelector<E>(selector);
  }

  /** Redraws once for all changes of the same moment. */
  protected renderSoon(): void {
    if (this.isRemoved) return;
    this.#pendingRender ??= setTimeout(() => this.render(), viewModelRenderDelay);
  }

  #cancelPendingRender(): void {
    clearTimeout(this.#pendingRender);
    this.#pendingRender = undefined;
  }

  #bind(): void {
    if (this.#isBound) return;
    this.#isBound = true;
    this.#delegate();
    this.followData();
  }

  /** Makes the view redraw when its data changes. */
  protected followData(): void {
    if (this.options.noBinding) return;
    if (this.model) this.listenTo(this.model, "change", this.render);
    if (this.viewModel && !this.ignoreViewModel()) {
      this.listenTo(this.viewModel, "change", this.renderSoon);
    }
  }

  #delegate(): void {
    const handlers = Object.entries(this.events());
    for (const [key, name] of Object.entries(this.triggers())) {
      handlers.push([key, () => this.triggerMethod(name, this, this.model)]);
    }
    for (const [key, handler] of handlers) {
      const [type = "", ...rest] = key.split(" ");
      const selector = rest.join(" ");
      this.el.addEventListener(
        type,
        (event) => {
          const match = selector ? (event.target as Element).closest(selector) : this.el;
          if (this.el.contains(match)) handler.call(this, event);
        },
        { signal: this.removal },
      );
    }
  }
}
