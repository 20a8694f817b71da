import type Backbone from "backbone";
import { html, nothing } from "lit-html";
import { type Content, type SettingRow, sectionHeader, settingRows } from "@/common/templates";
import { askIn } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device } from "@/services/devices/device";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";

/** For the page and its sub-screens. */
export interface DeviceOptions extends ScreenOptions {
  model: DeviceDraft;
}

/** What the rows of a device's page go by. */
export interface DevicePage {
  /** As it is by now, with the edits. */
  device: Device;
  draft: DeviceDraft;
  /** The service plan leaves devices of this kind to others. */
  isRestricted: boolean;
  /** What the page notes for itself. */
  state: Backbone.Model<PageState>;
  /** Puts a switch back that was tapped in vain. */
  redraw(): void;
  /** Ends with the page. */
  ended: AbortSignal;
}

export interface PageState {
  /** The tag's code is switched on, also while nothing is typed yet. */
  hasCode?: boolean;
  /** What an HD camera told of itself, by the row that shows it. */
  wifiNetwork?: string;
  sdCard?: string;
}

/**
 * The way to a screen that changes something at once, and not with the page: edits would get lost there
 * without a word.
 */
export function leadAway(
  { draft }: DevicePage,
  address: string,
): Pick<SettingRow, "href" | "onTap"> {
  const askFirst = async () => {
    if (!(await askIn("exitConfiguration"))) return;
    draft.restore();
    location.hash = address;
  };
  const onTap = (event: Event) => {
    if (!draft.isChanged) return;
    event.preventDefault();
    void askFirst();
  };
  return { href: address, onTap };
}

/** Undefined where the device has no such setting. */
export type Row = (page: DevicePage) => SettingRow | undefined;

/** A piece of the page, or `nothing`. */
export type Part = (page: DevicePage) => Content;

/** Rows that belong together. Who may not manage the device only reads them. */
export function rows(...definitions: Row[]): Part {
  return (page) =>
    settingRows(
      definitions.flatMap((define) => {
        const row = define(page);
        return row ? { isDisabled: page.isRestricted && canBeTapped(row), ...row } : [];
      }),
    );
}

function canBeTapped({ href, onTap, flag }: SettingRow): boolean {
  return Boolean(href ?? onTap ?? flag);
}

export function section(title: () => string, ...definitions: Row[]): Part {
  const list = rows(...definitions);
  return (page) => {
    const content = list(page);
    return content === nothing ? nothing : html`<div>${sectionHeader(title())}${content}</div>`;
  };
}
