/*
 * Decides what a tap on a favorite does. `useShortcut` looks up the rule and the device behind it
 * and hands over to one function per kind, which first checks what could prevent the action, tells
 * the user about it, and otherwise acts. Which taps are reported to analytics differs between
 * these functions.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { parentOf } from "@/modules/main/smart_home/device_state";
import { openDevice, tellOfSilence } from "@/modules/main/smart_home/opening";
import { startVideoPlayer } from "@/modules/main/video/video_utils";
import type { Device } from "@/services/devices/device";
import { findDevice, findRule } from "@/services/favorites/shortcut";
import { shortcuts } from "@/services/favorites/shortcuts";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { reportAction } from "@/services/phone/analytics";
import type { Rule } from "@/services/rules/rule";
import { executeRule } from "@/services/rules/rule_commands";
import type { ShortcutRecord } from "@/wire/storage";

const { ruleStatus, shortcutTypes } = codes;

/**
 * Runs the favorite's rule, opens its device or plays its camera. If that was deleted, the favorite
 * is removed.
 */
export function useShortcut(shortcut: ShortcutRecord): void {
  const rule = findRule(shortcut);
  const device = findDevice(shortcut);
  // The order matters: the favorite counts as outdated only if neither a rule nor a device is
  // found, so the branches below can rely on a device. Types other than Camera and Nest end in the
  // last branch.
  if (rule) runRule(rule);
  else if (!device) removeOutdated(shortcut);
  else if (shortcut.shortcutType === shortcutTypes.Camera) playCamera(device);
  else if (shortcut.shortcutType === shortcutTypes.Nest) openThermostat(device);
  else openZwaveDevice(device);
}

function runRule(rule: Rule): void {
  if (installationToolService.isInInstallationMode()) {
    PubSubService.publish("openToast", texts.installationTool.toasts.installationInProgress);
    return;
  }
  if (rule.checkPendingStatus()) showMessage(texts.popupCantOpenShortcutPendingRule);
  else if (rule.get("Status") !== ruleStatus.disabled) void executeRule(rule);
  reportAction("shortcuts_tapShortcutRules");
}

function removeOutdated(shortcut: ShortcutRecord): void {
  PubSubService.publish("openToast", texts.shortcutsSection.toastMessages.updatingShortcuts);
  void shortcuts.removeAndUpdateShortcut(shortcut);
}

function playCamera(camera: Device): void {
  // Reported before the check, so taps on an unreachable camera count, too. A faulty thermostat
  // returns before its report.
  reportAction("shortcuts_tapShortcutCamera");
  if (camera.hasSupervisionFault()) {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.OfflineDevice });
  } else startVideoPlayer(camera);
}

function openThermostat(thermostat: Device): void {
  if (thermostat.hasSupervisionFault()) {
    showMessage({
      ...texts.zwaves.popups.ZWaveDeviceNotResponding,
      message: texts.nestAccount.popups.ExternalDeviceNotResponding,
    });
    return;
  }
  openDevice(thermostat, true);
  reportAction("shortcuts_tapShortcutZwaves");
}

function openZwaveDevice(device: Device): void {
  // Only an explicit `false` stops here. A value that isn't set lets the device open.
  if (hubState.get("IsZWaveEnabled") === false) {
    showMessage(texts.popupShortcutZWaveDongleDisconnected);
    return;
  }
  // True if just the parent has a fault. The device is then opened through the callback. Without a
  // parent, or with a fault of its own, it is opened directly.
  const isCutOff = !device.hasSupervisionFault() && parentOf(device)?.hasSupervisionFault();
  if (isCutOff) tellOfSilence(device, () => openDevice(device, true));
  else openDevice(device, true);
  reportAction(
    device.isMultiChannelRoot()
      ? "shortcuts_tapShortcutZwavesMultiChannel"
      : "shortcuts_tapShortcutZwaves",
  );
}
