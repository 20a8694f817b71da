import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { field, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { MessageTexts } from "@/lib/messages";
import { areTagsReserved } from "@/modules/main/devices/guard_tags";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { userManager } from "@/services/users/user_manager";
import type { DevicePage, Part } from "./device_page";

export const isTag = (device: Device) => device.get("Type") === codes.deviceTypes.Tag;

export const getOwner = (tag: Device) => userManager.getUser(tag.get("owner") ?? "");

export const isReservedTag = (device: Device) => isTag(device) && areTagsReserved(getOwner(device));

/** Whether the tag belongs to the user. A tag with an unknown owner doesn't. */
export const isOwnTag = (device: Device) =>
  isTag(device) && sameId(device.get("owner"), userManager.getCurrentUser()?.id);

/** Returns "" for a code of zeros alone, which means that there is none. */
export const plainCode = (code: string | null | undefined) =>
  (/[1-9]/.test(code ?? "") && code) || "";

/** Returns the tag's code from the last poll, without the user's edits. */
export const storedCode = (tag: Device): string | undefined =>
  devicesManager.getDeviceByPkId(tag.id)?.get("accessCode") ?? undefined;

export const hasCode = ({ device, state }: Pick<DevicePage, "device" | "state">): boolean =>
  state.get("hasCode") ?? plainCode(device.get("accessCode")) !== "";

/** Whether the user has entered a code for the tag. */
export const givesCode = ({ device, draft, code }: DevicePage): boolean =>
  isTag(device) &&
  plainCode(device.get("accessCode")) !== "" &&
  (code.isReplaced || draft.edits.accessCode !== undefined);

/** Whether the hub's readers accept codes, and the user may choose the code of this tag. */
export function canHaveCode({ device, isRestricted }: DevicePage): boolean {
  const holder = userManager.getUserByName(device.get("userName") ?? "");
  return (
    isTag(device) &&
    Boolean(panelConfigurationsService.getAccessCodeLength()) &&
    (!isRestricted || isOwnTag(device)) &&
    !areTagsReserved(holder)
  );
}

/** The code that a tag's owner types at a reader instead of holding the tag to it. */
export const passcode: Part<"accessCode"> = {
  fields: ["accessCode"],
  show(page) {
    if (!canHaveCode(page)) return nothing;
    const { device, draft, state, code } = page;
    const stored = storedCode(device);
    const isOn = hasCode(page);
    const { passcode: label } = texts.devicesSection;
    return html`${settingRows([
      {
        label,
        flag: {
          isOn,
          onChange(hasCode) {
            code.restore();
            state.set({ hasCode });
            draft.change({ accessCode: hasCode ? plainCode(stored) : "" });
          },
        },
      },
    ])}${
      isOn
        ? field(
            code.cover(stored, {
              name: "accessCode",
              label,
              value: device.get("accessCode") ?? "",
              type: "tel",
              inputMode: "numeric",
              maxLength: panelConfigurationsService.getAccessCodeLength(),
              isMarked: state.get("refused") === "accessCode",
              onInput(accessCode) {
                // Keeps the field while it is empty or has only zeros so far.
                state.set({ hasCode: true });
                draft.change({ accessCode });
              },
            }),
          )
        : nothing
    }`;
  },
};

/** Returns what is wrong with a code, if anything. An empty code is allowed. */
export function findCodeFault(code: string): MessageTexts | undefined {
  if (/\D/.test(code)) return texts.devicesSection.popups.accessCodeNumbersError;
  const isWrong = code && code.length !== panelConfigurationsService.getAccessCodeLength();
  return isWrong ? wrongLength() : undefined;
}

export function wrongLength(): MessageTexts {
  const { accessCodeLengthError } = texts.devicesSection.popups;
  const length = panelConfigurationsService.getAccessCodeLength() ?? 0;
  const path = ["devicesSection", "popups", "accessCodeLengthError", "message"] as const;
  return { ...accessCodeLengthError, message: getText(path, { length }) };
}
