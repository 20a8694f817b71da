import { html, nothing, type TemplateResult } from "lit-html";
import { type IconName, icon } from "@/common/icons";
import { getText } from "@/i18n/first_texts";
import { type Content, classes } from "./content";
import { fitted, renewed } from "./fitted";

export type Tone = "neutral" | "ok" | "warning" | "alarm";

/** Give it a label if no text beside it says what is going on. */
export function spinner(label?: string): TemplateResult {
  return html`<span
    class="spinner"
    role=${label ? "status" : nothing}
    aria-label=${label || nothing}
  ></span>`;
}

/** Shown in place of content that is still being loaded. */
export function waiting(): TemplateResult {
  return html`<div class="waiting">${spinner(getText("loading"))}</div>`;
}

export function spinnerOverlay(label: string): TemplateResult {
  return html`<div class="overlay">${spinner(label)}</div>`;
}

/** Without a value, the bar only shows that something is going on. */
export function progressBar(label: string, value?: number, max = 100): TemplateResult {
  return html`<label class=${classes("progress", { "is-unknown": value === undefined })}>
    <span>${renewed(label)}</span>
    <progress max=${max} value=${value ?? nothing}></progress>
  </label>`;
}

export function badge(text: Content, tone: Tone = "neutral"): TemplateResult {
  return html`<span class="badge is-${tone}">${renewed(text)}</span>`;
}

export interface BannerOptions {
  tone?: "info" | "warning" | "alarm";
  /** A button at the end. */
  action?: Content;
}

export function banner(text: Content, options: BannerOptions = {}): TemplateResult {
  const { tone = "info", action = nothing } = options;
  return html`<div class="banner is-${tone}" role=${tone === "alarm" ? "alert" : "status"}>
    ${icon(bannerIcons[tone])}<span>${renewed(text)}</span>${action}
  </div>`;
}

const bannerIcons = { info: "info", warning: "warning", alarm: "alert" } as const;

/** The heading of a screen without a header, such as the login or a step of a wizard. */
export function intro(title: Content, text?: Content, mark?: IconName): TemplateResult {
  return html`<header class="intro">
    ${mark ? icon(mark) : nothing}
    <h1>${fitted(title)}</h1>
    ${text ? html`<p class="muted">${text}</p>` : nothing}
  </header>`;
}

export interface EmptyListOptions {
  icon: IconName;
  title: Content;
  text?: Content;
  action?: Content;
}

export function emptyList(options: EmptyListOptions): TemplateResult {
  return html`<div class="empty">
    ${icon(options.icon)}
    <h2>${fitted(options.title)}</h2>
    ${options.text ? html`<p class="muted">${options.text}</p>` : nothing}
    ${options.action ?? nothing}
  </div>`;
}
