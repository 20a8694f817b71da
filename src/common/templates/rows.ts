import { html, nothing, type TemplateResult } from "lit-html";
import { type IconName, icon } from "@/common/icons";
import { type Content, classes, type Tappable } from "./content";
import { type ControlOptions, choice, switchControl } from "./controls";
import { parted, renewed } from "./fitted";

export interface RowOptions extends Tappable {
  title: Content;
  subtitle?: Content;
  value?: Content;
  icon?: IconName;
  /** A picture in place of the icon, such as a device's. */
  picture?: Content;
  /**
   * The id of the row's record. It is set as `data-key`, for a view with one listener for all rows.
   */
  key?: string | number;
  /** Makes it a link. */
  href?: string;
  /** The row only shows something, for now or always. `href` and `onTap` are ignored. */
  still?: boolean;
  /**
   * The action of the button beside a still row. A tap anywhere on the row does the same, since the
   * row is easier to hit.
   */
  buttonTap?(): void;
  disabled?: boolean;
  danger?: boolean;
  /** Marks the present one of several choices. */
  current?: boolean;
  /** Shown by default on rows that lead somewhere. */
  chevron?: boolean;
  /** Signs at the row's end, before the chevron. */
  signs?: Content;
  /** Separate buttons beside the row. */
  before?: Content;
  after?: Content;
}

/** A row that can be tapped, leads somewhere, or only shows something. */
export function listRow(options: RowOptions): TemplateResult {
  const after = options.after ? html`<span class="row-after">${options.after}</span>` : nothing;
  return html`${options.before ?? nothing}${tapArea(options)}${after}`;
}

function tapArea(options: RowOptions): TemplateResult {
  const { href, still, disabled = false, key, onTap, buttonTap } = options;
  const content = rowContent(options, endSign(options));
  const className = rowClasses(options);
  const dataKey = key ?? nothing;
  if (href !== undefined && !disabled) {
    // A row that is still only for now remains the same element, so that even a long list can be
    // edited without a delay.
    return html`<a
      class=${className}
      data-key=${dataKey}
      href=${still ? nothing : href}
      @click=${still ? buttonTap : onTap}
    >${content}</a>`;
  }
  if (still) {
    return html`<div class=${className} data-key=${dataKey} @click=${buttonTap}>${content}</div>`;
  }
  return html`<button
    type="button"
    class=${className}
    data-key=${dataKey}
    aria-current=${options.current ? "true" : nothing}
    ?disabled=${disabled}
    @click=${onTap}
  >${content}</button>`;
}

export interface ControlRowOptions extends RowOptions, Omit<ControlOptions, "label"> {
  control: "switch" | "radio" | "checkbox";
}

/** A row with a control at its end; a tap anywhere on it works the control. */
export function controlRow(options: ControlRowOptions): TemplateResult {
  const control =
    options.control === "switch" ? switchControl(options) : choice(options.control, options);
  return html`<label class=${rowClasses(options)} data-key=${options.key ?? nothing}>
    ${rowContent(options, control)}
  </label>`;
}

/** A surface for rows that belong together. */
export function list(rows: readonly Content[], label?: string): TemplateResult {
  return html`<ul class="list" role="list" aria-label=${label || nothing}>
    ${rows.map((row) => html`<li>${row}</li>`)}
  </ul>`;
}

export function sectionHeader(title: Content, action: Content = nothing): TemplateResult {
  return html`<div class="section-header"><h2>${renewed(title)}</h2>${action}</div>`;
}

export function card(content: Content, className = ""): TemplateResult {
  return html`<div class="card ${className}">${content}</div>`;
}

function rowClasses(options: RowOptions): string {
  return classes(`row ${options.class ?? ""}`.trim(), {
    "is-disabled": options.disabled,
    "is-danger": options.danger,
    "is-tappable": options.still && options.buttonTap,
  });
}

function rowContent(options: RowOptions, end: Content): TemplateResult {
  const { icon: name, title, subtitle, value, signs } = options;
  return html`${options.picture ?? (name ? icon(name) : nothing)}
    <span class="row-body">
      <span class="row-text">
        <span class="row-title">${parted(title)}</span>
        ${subtitle ? html`<span class="row-subtitle">${parted(subtitle)}</span>` : nothing}
      </span>
      ${value === undefined ? nothing : html`<span class="row-value">${renewed(value)}</span>`}
      ${signs ?? nothing}
    </span>${end}`;
}

function endSign({ chevron, current, href, still }: RowOptions): Content {
  if (current) return icon("check");
  return (chevron ?? (href !== undefined && !still)) ? icon("chevron") : nothing;
}
