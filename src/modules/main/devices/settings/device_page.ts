import type Backbone from "backbone";
import { html, nothing } from "lit-html";
import type { GuardedCode } from "@/common/forms/guarded_code";
import { type Content, type SettingRow, sectionHeader, settingRows } from "@/common/templates";
import { askIn } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device, DeviceFields } from "@/services/devices/device";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import { navigationState } from "@/services/navigation/navigation_state";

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
  /** Of a tag. */
  code: GuardedCode;
  /** Puts a switch back that was tapped in vain. */
  redraw(): void;
  /** Ends with the page. */
  ended: AbortSignal;
}

export interface PageState {
  /** The field that was refused. */
  refused?: "Name" | "accessCode";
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
export function leadAway(page: DevicePage, address: string): Pick<SettingRow, "href" | "onTap"> {
  const onTap = (event: Event) => {
    if (!page.draft.isChanged) return;
    event.preventDefault();
    void leaveFor(page, address);
  };
  return { href: address, onTap };
}

export async function leaveFor({ draft }: DevicePage, address: string): Promise<void> {
  if (draft.isChanged && !(await askIn("exitConfiguration"))) return;
  draft.restore();
  location.hash = address;
}

/**
 * Leads from a screen behind the device's page to the page, which saves what was chosen. The page before
 * may be another one, after a reload or the browser's "back".
 */
export const goToPage = (draft: DeviceDraft): void =>
  navigationState.goUp(`controls/device/${draft.get("PkId")}`);

/** Saves what was changed. False when it wasn't taken: the user has been told. */
export type Save = (page: DevicePage) => Promise<boolean>;

/** Undefined where the device has no such setting. */
type DefineRow<Row = SettingRow> = (page: DevicePage) => Row | undefined;

/** Tells something, or does it at once: nothing is changed here that the page would have to save. */
export type PlainRow = DefineRow<SettingRow & { flag?: undefined; href?: undefined }>;

export type Field = keyof DeviceFields;

/** A row where something is changed, or on the screen behind it, with how that gets saved. */
export type Setting<Saved extends Field = never> = { row: DefineRow } & (
  | {
      /** Fields of the device's record. The compiler lets a kind have those that it saves. */
      fields: readonly Saved[];
    }
  | {
      /** By a request of its own, before the record. */
      save: Save;
    }
  | {
      /** The screen behind it saves by itself. */
      isSavedThere: true;
    }
);

/** A piece of the page. */
export interface Part<Saved extends Field = never> {
  /** Gives `nothing` where there is none. */
  show(page: DevicePage): Content;
  /** What it changes, as for a `Setting`. */
  fields?: readonly Saved[];
  saves?: readonly Save[];
}

export type AnyPart = Part<Field>;

/** A switch for a field of the device's record. */
export const flagFor = <Name extends Field>(name: Name, define: PlainRow): Setting<Name> => ({
  fields: [name],
  row(page) {
    const { device, draft } = page;
    const onChange = (isOn: boolean) => draft.change({ [name]: isOn });
    const row = define(page);
    return row && { ...row, flag: { isOn: Boolean(device.get(name)), onChange } };
  },
});

/** Rows that belong together. Who may not manage the device only reads them. */
export function rows<Saved extends Field = never>(
  ...settings: readonly (PlainRow | Setting<Saved>)[]
): Part<Saved> {
  const define = (setting: PlainRow | Setting<Saved>, page: DevicePage) =>
    typeof setting === "function" ? setting(page) : setting.row(page);
  return {
    show: (page) =>
      settingRows(
        settings.flatMap((setting) => {
          const row = define(setting, page);
          return row ? { isDisabled: page.isRestricted && canBeTapped(row), ...row } : [];
        }),
      ),
    fields: settings.flatMap((setting) => ("fields" in setting ? setting.fields : [])),
    saves: settings.flatMap((setting) => ("save" in setting ? setting.save : [])),
  };
}

function canBeTapped({ href, onTap, flag }: SettingRow): boolean {
  return Boolean(href ?? onTap ?? flag);
}

/** Rows below a title, which tell something. */
export function section(title: () => string, ...definitions: PlainRow[]): Part {
  const list = rows(...definitions);
  return {
    show(page) {
      const content = list.show(page);
      return content === nothing ? nothing : html`<div>${sectionHeader(title())}${content}</div>`;
    },
  };
}
