/*
 * Builds the rows for the hub's links, power, batteries and special modes. The small helpers each
 * fix the icon or the title for one group of events, and the table supplies the sign and the text.
 * Several codes can come from the hub or from a repeater, so the helper or entry first finds out
 * which one it was. `InstallationModeConfiguration` covers several steps under one code and tells
 * them apart by its data.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import {
  type EventFacts,
  type EventKinds,
  type EventLook,
  need,
  readData,
  signs,
} from "@/services/history/event_look";

const { deviceTypes, historyEvents: events, installationModeTypeCodes, panelHierarchyType } = codes;

const hub = "icon-ic_hub light_grey_icon";
const repeater = "icon-ic_repeater light_grey_icon";
const serviceMode = "icon-replace_batteries light_grey_icon";

const ofHub = (status: string, description: string): EventLook => ({
  icon: hub,
  status,
  title: texts.hub,
  description,
});

/**
 * The links tell a repeater by `PanelHierarchyType` and show its `PanelName`. Power and battery
 * events go by the device type in the header and show the label instead, so the two checks aren't
 * interchangeable.
 */
function ofLink({ record }: EventFacts, status: string, description: string): EventLook {
  return record.PanelHierarchyType === panelHierarchyType.repeater
    ? { icon: repeater, status, title: record.PanelName, description }
    : ofHub(status, description);
}

/**
 * Sets no icon, unlike the other helpers. The hub gets its fixed title, and any other device its
 * label.
 */
function ofBattery({ record, label }: EventFacts, status: string, description: string): EventLook {
  const isHub = record.Header.DeviceType === deviceTypes.ControlPanel;
  return { status, title: isHub ? texts.hub : label, description };
}

const ofServiceMode = (status: string, description: string): EventLook => ({
  icon: serviceMode,
  status,
  title: texts.serviceMode.serviceModeTitle,
  description,
});

/** Power, links and modes of the hub and its repeaters. */
export const hubEvents: EventKinds = {
  [events.PanelConnectionLost]: () => ofHub(signs.lost, texts.connectionLost),
  [events.PanelConnectionRestored]: () => ofHub(signs.fine, texts.connectionRestored),
  [events.BackupChannelTestFailed]: () =>
    ofHub("icon-ic_tamper red_icon", texts.backupLinkTestFailed),
  [events.BackupChannelTestSuccessed]: () =>
    ofHub("icon-ic_check_active green_icon", texts.backupLinkTestSucceeded),
  [events.PanelSwitchedToBackupLink]: (event) =>
    ofLink(event, "icon-ic_3G purple_icon", texts.movedTo3G),
  [events.PanelPrimaryLinkRestored]: (event) =>
    ofLink(event, "icon-ic_primary_link purple_icon", texts.movedToLAN),
  [events.ACPowerStatus]: ({ record, label, data }) => {
    const isRepeater = record.Header.DeviceType === deviceTypes.SmartRepeater;
    // The comparison is exact: only "True" means that the power is back. "true" or an empty text
    // would show a power failure, unlike the fast response event, which ignores case.
    const isBack = data === "True";
    return {
      icon: isRepeater ? repeater : hub,
      status: isBack ? "icon-ic_power green_icon" : "icon-ic_power orange_icon",
      title: isRepeater ? label : texts.hub,
      description: isBack ? texts.powerRestored : texts.powerFailure,
    };
  },
  [events.BatteryRemoved]: (event) =>
    ofBattery(event, "icon-battery_hub_dead_line red_icon", texts.panelMissingBattery),
  [events.BatteryRestored]: (event) =>
    ofBattery(event, "icon-full green_icon", texts.panelBatteryRecover),
  [events.ServiceModeStart]: ({ user }) =>
    ofServiceMode(signs.fine, getText(["serviceMode", "startedBy"], { name: user })),
  [events.ServiceModeExtend]: ({ user }) =>
    ofServiceMode(signs.added, getText(["serviceMode", "extendedBy"], { name: user })),
  [events.ServiceModeExpired]: () => ofServiceMode(signs.removed, texts.serviceMode.expired),
  // An end without a user is put down to the system.
  [events.ServiceModeEnd]: ({ user }) =>
    ofServiceMode(
      signs.removed,
      user ? getText(["serviceMode", "endedBy"], { name: user }) : texts.serviceMode.endedBySystem,
    ),
  [events.InstallationModeConfiguration]: (event) => {
    const { installationToolTitle, installationModeStarted, installationModeEnded } =
      texts.installationTool;
    // The rest pattern collects every type except entering and leaving. A type added to the codes
    // later therefore lands in `signalTests` and is hidden without a change here.
    const { EnterInstallationMode, ExitInstallationMode, ...signalTests } =
      installationModeTypeCodes;
    const type = need(readData(event), "InstallationModeType");
    // At most one of the two conditions holds, and spreading false adds nothing. Entering gives
    // the green sign, leaving the orange one, and a signal test is hidden. A type that the codes
    // don't list at all is not hidden and shows just the icon and the title.
    return {
      icon: "icon-multifunction light_grey_icon",
      title: installationToolTitle,
      isHidden: Object.values<unknown>(signalTests).includes(type),
      ...(type === EnterInstallationMode && {
        status: "icon-ic_power green_icon",
        description: installationModeStarted,
      }),
      ...(type === ExitInstallationMode && {
        status: "icon-ic_power orange_icon",
        description: installationModeEnded,
      }),
    };
  },
};
