import type { Markup } from "@/base/view";
import { settingRows } from "@/common/templates";
import { listTroubleSwitches } from "@/services/info_center/troubles";

/** Switches for the communication troubles that the info center lists. */
export function troubleSwitches(toggle: (serialNumber: number) => void): Markup {
  return settingRows(
    listTroubleSwitches().map(({ serialNumber, label, isOn }) => ({
      label,
      flag: { isOn, onChange: () => toggle(serialNumber) },
    })),
  );
}
