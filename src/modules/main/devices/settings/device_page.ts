import type Backbone from "backbone";
import { html, nothing } from "lit-html";
import type { GuardedCode } from "@/common/forms/guarded_code";
import { type Content, type SettingRow, sectionHeader, settingRows } from "@/common/templates";
import { askIn } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device, DeviceFields } from "@/services/devices/device";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import { navigationState } from "@/services/navigation/navigation_state";

/** The options of the device's page and its sub-screens. */
export interface DeviceOptions extends ScreenOptions {
  model: DeviceDraft;
}

/** What the rows of a device's page need. */
export interface DevicePage {
  /** The device as it is now, with the user's edits. */
  device: Device;
  draft: DeviceDraft;
  /** Whether the service plan forbids the user to manage devices of this kind. */
  isRestricted: boolean;
  /** Values that only this page needs. */
  state: Backbone.Model<PageState>;
  /** Only used for tags. */
  code: GuardedCode;
  /** Draws the page again, so that a switch goes back if its change was refused. */
  redraw(): void;
  /** Aborted when the page is removed. */
  ended: AbortSignal;
}

export interface PageState {
  /** The field that was refused. */
  refused?: "Name" | "accessCode";
  /** Whether the tag's code is switched on. The code may still be empty. */
  hasCode?: boolean;
  /** The texts that an HD camera's rows show once the camera has answered. */
  wifiNetwork?: string;
  sdCard?: string;
}

/**
 * Makes a row open a screen that saves its changes at once, not with the page. The user is asked
 * first if the page has unsaved edits, since they would be lost.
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
 * Goes from a sub-screen back to the device's page, which saves what was chosen. After a reload or
 * the browser's "back", "routeBack" could lead to another page.
 */
export const goToPage = (draft: DeviceDraft): void =>
  navigationState.goUp(`controls/device/${draft.get("PkId")}`);

/**
 * Saves a part of the changes. Resolves to false if that failed: the user has been told by then.
 */
export type Save = (page: DevicePage) => Promise<boolean>;

/** Returns `undefined` if the device has no such setting. */
type DefineRow<Row = SettingRow> = (page: DevicePage) => Row | undefined;

/**
 * A row that only shows something, or that does something at once. The page has nothing to save for
 * it.
 */
export type PlainRow = DefineRow<SettingRow & { flag?: undefined; href?: undefined }>;

export type Field = keyof DeviceFields;

/**
 * A row that changes something, or leads to a screen that does, with the way in which this is
 * saved.
 */
export type Setting<Saved extends Field = never> = { row: DefineRow } & (
  | {
      /**
       * The fields of the device's record that the row changes. The compiler only accepts those
       * that the device's kind saves.
       */
      fields: readonly Saved[];
    }
  | {
      /** Saves the change with a request of its own, before the device's record is saved. */
      save: Save;
    }
  | {
      /** The screen that the row opens saves its changes by itself. */
      isSavedThere: true;
    }
);

/** A part of the page, such as a group of rows. */
export interface Part<Saved extends Field = never> {
  /** Returns `nothing` if the device has no such part. */
  show(page: DevicePage): Content;
  /** What the part changes, as in a `Setting`. */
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

/** A group of rows. Users who may not manage the device can only read them. */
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

/** A group of rows with a title, for which the page has nothing to save. */
export function section(title: () => string, ...definitions: PlainRow[]): Part {
  const list = rows(...definitions);
  return {
    show(page) {
      const content = list.show(page);
      return content === nothing ? nothing : html`<div>${sectionHeader(title())}${content}</div>`;
    },
  };
}
