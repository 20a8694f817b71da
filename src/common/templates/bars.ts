import { html, nothing, type TemplateResult } from "lit-html";
import { type IconName, icon } from "@/common/icons";
import { type Content, classes, type Tappable } from "./content";
import { fitted } from "./fitted";

export interface HeaderBarOptions {
  title: Content;
  /** The menu or back button. */
  start?: Content;
  /** Buttons of the screen. */
  end?: Content;
  /** Makes the title a button with a chevron, such as the choice of a hub. */
  titleButton?: Tappable;
}

export function headerBar(options: HeaderBarOptions): TemplateResult {
  const { title, titleButton } = options;
  return html`<div class="header-bar">
    ${options.start ?? nothing}
    <h1 class="header-heading" aria-live="polite" tabindex="-1">${
      titleButton
        ? html`<button
            type="button"
            class="header-title ${titleButton.class ?? ""}"
            @click=${titleButton.onTap}
          ><span>${fitted(title)}</span>${icon("chevron-down")}</button>`
        : html`<span class="header-title"><span>${fitted(title)}</span></span>`
    }</h1>
    ${options.end ? html`<div class="header-end">${options.end}</div>` : nothing}
  </div>`;
}

/** Moves the focus to a screen's title, so that it is read out. Does nothing if the focus is taken. */
export function focusTitle(screen: Element | undefined): void {
  if (document.activeElement !== document.body) return;
  screen?.querySelector<HTMLElement>(".header-heading")?.focus();
}

export interface Tab extends Tappable {
  label: Content;
  icon: IconName;
  href: string;
  active?: boolean;
  /** Makes it the round button in the middle, which also shows the state of the house. */
  middle?: "armed" | "disarmed" | "alarm";
}

export function tabBar(tabs: readonly Tab[], label?: string): TemplateResult {
  return html`<nav class="tab-bar" aria-label=${label || nothing}>${tabs.map(tab)}</nav>`;
}

function tab(options: Tab): TemplateResult {
  const className = classes(`tab ${options.class ?? ""}`.trim(), {
    "is-middle": options.middle,
    "is-armed": options.middle === "armed",
    "is-alarm": options.middle === "alarm",
  });
  return html`<a
    class=${className}
    href=${options.href}
    aria-current=${options.active ? "page" : nothing}
    @click=${options.onTap}
  ><span class="tab-mark">${icon(options.icon)}</span>${fitted(options.label)}</a>`;
}

/** A row of marks that shows how many of several steps the user has reached. */
export function stepMarks(reached: number, count: number): TemplateResult {
  const steps = Array.from({ length: count }, (_, index) => index + 1);
  return html`<ol class="steps" aria-label="${reached} / ${count}">
    ${steps.map((step) => html`<li class=${classes("", { "is-reached": step <= reached })}></li>`)}
  </ol>`;
}

export interface MenuTile extends Tappable {
  label: Content;
  icon: IconName;
  href?: string;
  alarm?: boolean;
}

export interface SideMenuOptions {
  /** Large buttons above the entries. */
  tiles?: readonly MenuTile[];
  /** Rows; see `listRow`. */
  entries: readonly Content[];
  /** Rows that stand at the end. */
  lastEntries?: readonly Content[];
  label?: string;
}

/** The menu, with a free strip beside it. A tap on the strip closes the menu. */
export function sideMenu(options: SideMenuOptions): TemplateResult {
  const { tiles = [], entries, lastEntries = [] } = options;
  return html`<nav class="menu" aria-label=${options.label || nothing}>
      ${tiles.length > 0 ? html`<div class="menu-tiles">${tiles.map(menuTile)}</div>` : nothing}
      <ul class="menu-entries" role="list">
        ${entries.map((entry) => html`<li>${entry}</li>`)}
        ${lastEntries.map(
          (entry, index) => html`<li class=${index === 0 ? "is-last" : ""}>${entry}</li>`,
        )}
      </ul>
    </nav>
    <div class="menu-right-space"></div>`;
}

function menuTile(tile: MenuTile): TemplateResult {
  const { href, onTap } = tile;
  const className = classes(`menu-tile ${tile.class ?? ""}`.trim(), { "is-alarm": tile.alarm });
  const content = html`${icon(tile.icon)}${fitted(tile.label)}`;
  return href === undefined
    ? html`<button type="button" class=${className} @click=${onTap}>${content}</button>`
    : html`<a class=${className} href=${href} @click=${onTap}>${content}</a>`;
}
