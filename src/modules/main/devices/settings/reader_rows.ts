/*
 * Defines the settings page's parts for readers and keypads. They differ in when a change is sent:
 * the code length is only displayed here and links to its own screen, the outdoor and doorbell
 * switches edit the page's draft, and the unlock button sends its request at once. The doorbell
 * row depends on the outdoor switch, so the two have to stay in step.
 */
import { nothing } from "lit-html";
import { codes } from "@/codes";
import { button } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isAccepted } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import { type DevicePage, flagFor, leadAway, type Part, type Setting } from "./device_page";

/** The length of the codes. It is a setting of the hub, and the same for all readers. */
export const passcodeLength: Setting = {
  isSavedThere: true,
  row(page) {
    const { passcodeLength: label, passcodeLengthTagline, disabled } = texts.devicesSection;
    const isSupported = panelCapabilitiesService.isQB7AccessCodeSupport();
    // 0 stands for "disabled", which is also what a hub without support for these codes gets. An
    // `undefined` length is passed on as it is, so it isn't mistaken for disabled.
    const length = isSupported ? panelConfigurationsService.getPasscodeLength() : 0;
    const isOffered = panelServicePackage.isActionAllowed("ManageQb7AccessCodeSettings");
    const hasReader = devicesManager.qb7Exist() || devicesManager.kpdExist();
    // The row is hidden only if the action is allowed, the hub supports the codes and there is
    // neither kind of reader. Without the permission the row is shown, but has no link.
    return {
      label,
      note: passcodeLengthTagline,
      value: length === 0 ? disabled : length,
      ...(isOffered && leadAway(page, `#controls/passcodeLength/${page.device.id}`)),
      isShown: !isOffered || !isSupported || hasReader,
    };
  },
};

/** Whether the reader is installed outdoors. Only then can it have a doorbell. */
export const outdoor: Setting<"isOutdoorMode" | "doorBellEnabled"> = {
  fields: ["isOutdoorMode", "doorBellEnabled"],
  row({ device, draft }) {
    const isOn = Boolean(device.get("isOutdoorMode"));
    return {
      label: isOn ? texts.devicesSection.outdoor : texts.devicesSection.indoor,
      flag: {
        isOn,
        // Switching to indoor turns the doorbell off in the same change, because its row
        // disappears and the user could no longer do it. Switching to outdoor leaves the
        // doorbell's value alone.
        onChange: (isOutdoorMode) =>
          draft.change({ isOutdoorMode, ...(!isOutdoorMode && { doorBellEnabled: false }) }),
      },
    };
  },
};

export const doorbell = flagFor("doorBellEnabled", ({ device }) => ({
  label: texts.devicesSection.doorBell,
  isShown: Boolean(device.get("isOutdoorMode")),
}));

/** A button that unlocks a keypad which has locked itself after wrong codes. */
export const unlockButton: Part = {
  show(page) {
    const { Type, isLockout, isLocked } = page.device.attributes;
    const isKeypad = Type === codes.deviceTypes.TagReaderKeypad;
    // Only `isLockout` depends on the service package. A `TagReaderKeypad` with `isLocked` gets
    // the button in any case.
    const mayUnlock = isLockout && panelServicePackage.isManageAnyDeviceTypesAllowed();
    return mayUnlock || (isKeypad && isLocked)
      ? button(texts.devicesSection.pressToUnlock, {
          kind: "secondary",
          icon: "icon-ic_lock",
          onTap: () => void unlock(page),
        })
      : nothing;
  },
};

async function unlock({ device, draft }: DevicePage): Promise<void> {
  const outcome = await withSpinner(() => deviceRequestManager.setDeviceLockoutState(device));
  if (isAccepted(outcome)) {
    // Either flag can bring up the button, so both are cleared, in the held device as well as in
    // the page's draft. The button needn't wait for a poll to go away.
    const free = { isLockout: false, isLocked: false };
    devicesManager.getDeviceByPkId(device.id)?.set(free);
    draft.follow(free);
  } else tellUnexplained(outcome);
}
