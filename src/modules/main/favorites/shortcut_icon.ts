import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { type Content, icon } from "@/common/templates";
import { findDevice, readKind } from "@/services/favorites/shortcut";
import type { ShortcutRecord } from "@/wire/storage";

/** Returns the icon of a favorite, even if its device was removed. */
export function shortcutIcon(shortcut: ShortcutRecord): Content {
  if (shortcut.isTap) return icon("icon-ic_tap_action");
  if (shortcut.shortcutType === codes.shortcutTypes.Rule) return icon("icon-ic_smart_rules");
  return deviceFace(findDevice(shortcut) ?? readKind(shortcut)).icon;
}
