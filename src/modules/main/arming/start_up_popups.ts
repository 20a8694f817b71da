import type { AnyView } from "@/base/view";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { isDisarmNeeded, keepOffDisarm } from "@/services/arming/way_to_disarm";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { loginRecord } from "@/services/session/login_record";
import { pincodeService } from "@/services/session/pincode_service";
import { userStorage } from "@/services/session/storageserver_savedata";
import {
  isSettingsDashboardTutorialShown,
  setSettingsDashboardTutorialShown,
} from "@/services/settings/dashboard_tutorial";
import { loadPasswordPolicy } from "@/services/users/passwords";
import { userManager } from "@/services/users/user_manager";

/**
 * Tells the user about a new access code for tags, and then about the default PIN. Waits until a
 * poll has returned what is stored for the user. Shows neither if the user has asked for the
 * tutorial.
 */
export function showPopupsOnStartup(screen: AnyView): void {
  if (isSettingsDashboardTutorialShown()) {
    // Otherwise the tutorial would open at each visit.
    setSettingsDashboardTutorialShown(false);
    return;
  }
  if (!pollingRecord.getUserStorageDataAllPanelsLevel()) {
    screen.listenToOnce(updateAgent, "polling:updated", () => {
      // The user has gone to another screen, and this one is still sliding out. `fromHere` wouldn't
      // do: it also ends at a hub switch, during which this screen stays.
      if (location.hash !== "#dashboard") return;
      showPopupsOnStartup(screen);
      handlePasswordPolicy();
    });
    return;
  }
  if (!announceAccessCode()) openPincodeInfoDialog();
}

/**
 * Tells the user that the tag's access code has changed, since the length of the codes was changed
 * elsewhere. Returns false if there is nothing to tell.
 */
export function announceAccessCode(): boolean {
  const length = panelConfigurationsService.getAccessCodeLength();
  if (length === pollingRecord.getLastAccessCodeLength()) {
    userStorage.setIgnoreTagAccessCodePopupOnSameClient(false);
  }
  const tags = devicesManager.getTags();
  const stored = pollingRecord.getUserStorageDataPanelLevel();
  const isNews =
    stored &&
    panelCapabilitiesService.isQB7AccessCodeSupport() &&
    panelServicePackage.isActionAllowed("ManageQb7AccessCodeSettings") &&
    length !== stored.lastAccessCodeLength &&
    !userStorage.getIgnoreTagAccessCodePopupOnSameClient();
  if (!isNews || !length || !tags.length) return false;
  const user = userManager.getUserByEmail(loginRecord.get("dataUserName") ?? "");
  if (!user || !tags.some((tag) => sameId(tag.get("owner"), user.id))) return false;
  const { title, message, done } = texts.settings.popups.qb7AccessCodeAnnouncement;
  const notice = showMessage({ title, message, button: done }, () => {
    userStorage.setLastAccessCodeLength(length);
    openPincodeInfoDialog();
  });
  // The next return shows it again. Before that, the save would undo what was changed elsewhere.
  updateAgent.agentModel.once("change:polling", notice.close);
  return true;
}

/**
 * Tells the user about the default PIN, which both buttons of the message set. This is due if the
 * account has no PIN, if the PIN was reset, or if an older version has stored it on this phone
 * only.
 */
function openPincodeInfoDialog(): void {
  const wasReset = pincodeService.takeResetMarker();
  if (!pincodeService.isPincodeEnabled) return;
  const defaultPinCode = runtimeService.get("defaultPinCode") ?? "";
  const ask = (
    section: "popupPincodeInit" | "popupPincodeUpdateResetAndLoggedOut",
    reset: (next: () => void) => unknown,
  ) => {
    const leadTo = (address: string) => () =>
      reset(() => {
        location.hash = address;
      });
    openPopup("dialog", leadTo("#settings/pincode"), leadTo("#dashboard"), {
      modelParams: {
        ...texts[section],
        message: markup([section, "message"], { defaultPinCode }),
      },
    });
  };
  const { isPincodeMissing, storedPincode } = pincodeService;
  if (isPincodeMissing && pincodeService.getOldPincode()) {
    ask("popupPincodeUpdateResetAndLoggedOut", (next) =>
      pincodeService.continuePincodeInitAfterAssetsUpdate(next),
    );
  } else if (wasReset || (isPincodeMissing && !storedPincode)) {
    ask("popupPincodeInit", (next) => pincodeService.continuePincodeInit(next));
  }
}

/** How many days before its password expires a user is reminded in an armed house, too. */
const lastDays = 2;

/**
 * Warns of a password that expires soon, after a login and after each return to the app, until the
 * user has answered. In an armed house, where the reminder would cover "Disarm", it waits for the
 * next visit.
 */
export function handlePasswordPolicy(): void {
  const days = userManager.getPasswordExpirationDays();
  if (days === undefined || appState.get("passwordPolicyAlreadyHandled")) return;
  const window = Number(runtimeService.get("passwordExpirationNotificationDays"));
  if (days <= 0 || !window || days > window) return;
  const isUrgent = days <= lastDays;
  if (!isUrgent && isDisarmNeeded()) return;
  const { message1, message2 } = texts.popupChangeExpiredPassword;
  const note = () => appState.set({ passwordPolicyAlreadyHandled: true });
  const change = () => {
    note();
    void changePassword();
  };
  const reminder = openPopup("changePassword", change, note, {
    waitsForAlarm: true,
    modelParams: { message: `${message1} ${days} ${message2}` },
  });
  // The next return may bring another one.
  updateAgent.agentModel.once("change:polling", reminder.close);
  if (!isUrgent) keepOffDisarm(reminder);
}

async function changePassword(): Promise<void> {
  const { goTo } = fromHere();
  if (await loadPasswordPolicy()) goTo("#changeExpiredPassword");
}
