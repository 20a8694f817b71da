import { nothing, type TemplateResult } from "lit-html";
import type { Content } from "./content";
import { controlRow, list, listRow, type RowOptions } from "./rows";

/** A row of settings as data: a menu, or the page of a kind of device, is a list of them. */
export interface SettingRow
  extends Pick<RowOptions, "icon" | "picture" | "key" | "href" | "onTap" | "danger"> {
  label: Content;
  note?: Content;
  value?: Content;
  /** Makes it a switch. */
  flag?: { isOn: boolean; isPending?: boolean; onChange(isOn: boolean): void };
  isShown?: boolean;
  isDisabled?: boolean;
}

export function settingRows(
  rows: readonly SettingRow[],
  label?: string,
): TemplateResult | typeof nothing {
  const shown = rows.filter(({ isShown = true }) => isShown);
  return shown.length > 0 ? list(shown.map(settingRow), label) : nothing;
}

function settingRow({ label, note, isDisabled, flag, ...row }: SettingRow): TemplateResult {
  const options: RowOptions = { ...row, title: label, subtitle: note, disabled: isDisabled };
  if (!flag) {
    const isStill = row.href === undefined && !row.onTap;
    return listRow({ ...options, still: isStill, chevron: !isStill && !isDisabled });
  }
  const { isOn, isPending, onChange } = flag;
  return controlRow({
    ...options,
    control: "switch",
    checked: isOn,
    pending: isPending,
    onChange,
  });
}
