import { nothing } from "lit-html";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { type Content, icon, iconButton, listRow, type RowOptions } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { canReplace, hasSettings } from "./manageable";
import { outsideAccount } from "./sections";
import { deviceSigns } from "./signs";

const { Pending, Reloading } = codes.deviceAddStatusCodes;

interface Actions {
  /** Called when the row is tapped. It can prevent the device's page from opening. */
  open(event: Event, device: Device): void;
  replace(device: Device): void;
  /** Asks the server again about a camera whose addition is pending. */
  reload(device: Device): void;
}

/**
 * The row of a device in the list. `beside` has the buttons that are shown while the list is
 * edited.
 */
export function deviceRow(
  device: Device,
  actions: Actions,
  beside: Pick<RowOptions, "before" | "after">,
): Content {
  const isAccount = device.get("Type") === outsideAccount;
  const { icon: picture, name, kind } = deviceFace(device);
  const isEdited = beside.before !== undefined;
  return listRow({
    key: device.id,
    picture: isAccount ? icon("icon-sts_home") : (picture ?? nothing),
    title: name,
    subtitle: [addStatus(device), isAccount ? texts.nestAccount.title : kind]
      .filter(Boolean)
      .join(" · "),
    signs: deviceSigns(device),
    href: isAccount ? "#controls/nestDetails" : `#controls/device/${device.id}`,
    still: isEdited || !hasSettings(device),
    onTap: (event) => actions.open(event, device),
    before: beside.before,
    after: isEdited ? beside.after : button(device, actions),
  });
}

function button(device: Device, actions: Actions): Content {
  if (device.get("AddStatus") === Pending) {
    return iconButton("icon-ic_reset", getText("popupUpdate"), {
      onTap: () => actions.reload(device),
    });
  }
  if (!canReplace(device)) return undefined;
  return iconButton("icon-ic_replace_device", texts.devicesSection.popups.replaceTitle, {
    onTap: () => actions.replace(device),
  });
}

function addStatus(device: Device): string | undefined {
  const { pending, reloading } = texts.rules.triggering;
  const words: Partial<Record<string, string>> = { [Pending]: pending, [Reloading]: reloading };
  return words[device.get("AddStatus") ?? ""];
}
