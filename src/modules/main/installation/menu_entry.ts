import { texts } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { userStorage } from "@/services/session/storageserver_savedata";

/**
 * Starts the installation mode, whose dashboard then opens by itself. If the mode is already on,
 * opens the dashboard.
 */
export function startInstallationTool(): void {
  navigationState.askFirst(() => {
    if (installationToolService.isInInstallationMode()) openInstallationTool();
    else void installationToolService.startInstallationMode();
  });
}

/**
 * Opens the dashboard. When the mode has just begun, a message first explains that the hub doesn't
 * guard the house for now, unless the user has switched that message off.
 */
export function openInstallationTool(): void {
  const open = () =>
    openPopup("installationToolDashboard", undefined, undefined, { preventClose: true });
  const isKnown =
    pollingRecord.getSkipInstallationToolAttentionMessage() ||
    installationToolService.isInInstallationMode();
  if (isKnown) {
    open();
    return;
  }
  const { title, message, checkBoxLabel, button } = texts.installationTool.popups.attention;
  const keepChoice = (isSkipped = false) =>
    userStorage.setSkipInstallationToolAttentionMessage(isSkipped);
  openPopup("messageCheckbox", open, keepChoice, {
    modelParams: { title, message, label: checkBoxLabel, button },
  });
}
