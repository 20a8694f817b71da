/*
 * Builds the rows for clips, live views and the state of cloud cameras. The three kinds of
 * finished clips set `isPlayable`; whether the current user may watch them is decided apart from
 * this, in `HistoryEvent`. The camera events read a status from the JSON data and choose a text by
 * it.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import {
  type EventFacts,
  type EventKinds,
  type EventLook,
  need,
  needText,
  readData,
  signs,
} from "@/services/history/event_look";
import { isDeletedUser } from "@/services/history/people";

const { cameramanagerUpgadeStatusCodes, cameramanagerZoneProfileModesCodes } = codes;
const { historyEvents: events } = codes;

/**
 * Functions by status code, called for the matching status only. A code that isn't listed here
 * hides the event.
 */
const upgrades: Record<string, () => EventLook> = {
  [cameramanagerUpgadeStatusCodes.Started]: () => ({
    status: "icon-ic_upgrade_event light_grey_icon",
    description: texts.upgradeStarted,
  }),
  [cameramanagerUpgadeStatusCodes.Success]: () => ({
    status: signs.fine,
    description: texts.upgradeFinished,
  }),
  [cameramanagerUpgadeStatusCodes.Failed]: () => ({
    status: "icon-ic_tamper red_icon",
    description: texts.upgradeFailed,
  }),
};

/** Whether a security clip is complete. If its data can't be read, parts may still be missing. */
function isWholeClip(event: EventFacts): boolean {
  // Without the catch, unreadable data would make the whole row fail; now the clip is listed as
  // partial and stays playable. Only the boolean true counts as complete, so a missing field or
  // the text "true" also means partial.
  try {
    return readData(event).IsForced === true;
  } catch {
    return false;
  }
}

/** Events of clips and live views, and of the cloud cameras. */
export const cameras: EventKinds = {
  // The check needs the raw `UserName`, since the marker of a deleted user is gone once a name is
  // turned into display text. A missing name doesn't count as deleted, so that clip can be played.
  [events.VideoMessageEnded]: ({ record, user }) => ({
    status: "icon-ic_rec_video purple_icon",
    description: getText("videoTakenBy", { name: user }),
    isPlayable: !isDeletedUser(record.UserName ?? ""),
  }),
  [events.VideoClipMessageEnded]: (event) => ({
    icon: "icon-ic_camera_detector light_grey_icon",
    isPlayable: true,
    ...(isWholeClip(event)
      ? { status: "icon-ic_rec_video red_icon", description: texts.videoTaken }
      : { status: "icon-ic_partial_video red_icon", description: texts.videoTakenPartial }),
  }),
  [events.RuleVideoClipMessageEnded]: () => ({
    icon: "icon-ic_smart_rules green_icon",
    status: "icon-ic_rec_video purple_icon",
    description: texts.videoTakenRule,
    isPlayable: true,
  }),
  [events.CmLiveViewStarted]: () => ({
    status: "icon-ic_rec_video purple_icon",
    description: texts.videoTakenNoUserName,
  }),
  // Anything but the boolean true is shown as a lost connection.
  [events.CmCameraStatusChanged]: (event) =>
    need(readData(event), "Available") === true
      ? { status: signs.fine, description: texts.connectionRestored }
      : { status: signs.lost, description: texts.connectionLost },
  [events.CmSwUpdrageStatusChanged]: (event) =>
    upgrades[needText(readData(event), "Status")]?.() ?? { isHidden: true },
  // Every status other than `Private` is shown as privacy mode being off.
  [events.CmZoneStatusChanged]: (event) => ({
    description:
      need(readData(event), "Status") === cameramanagerZoneProfileModesCodes.Private
        ? texts.cameramanagerPrivacyModeOn
        : texts.cameramanagerPrivacyModeOff,
  }),
  [events.CmServicePackageChanged]: (event) => ({
    icon: "icon-ic_ip_camera2 light_grey_icon",
    title: texts.ipCameraManagerSection.IpCamerasManagerServicePackage,
    description: getText("cameramanagerServiceLevelChanged", {
      serviceLevelName: needText(readData(event), "ServicePackageName"),
    }),
  }),
};
