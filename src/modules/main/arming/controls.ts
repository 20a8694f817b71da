/*
 * Keeps a table with the look, command and checks of each home screen button, and turns an entry
 * into what the templates draw. `describeControl` reads the busy and blocked state anew whenever
 * the screen is drawn, and the tap handler checks the block once more. Commands go to
 * `armingService` or to the phone's dialler. The question about a guard stands outside the table,
 * since its button belongs to the alarm's details.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { ArmControl } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import { showMessage } from "@/lib/messages";
import { dialNumber } from "@/lib/plugins_util";
import { openPopup, type PopupHandle } from "@/lib/popups";
import { isNative } from "@/platform/shell";
import { armingService } from "@/services/arming/arming_service";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import type { HomeButton } from "./home_state";

interface Control extends Pick<ArmControl, "icon" | "main" | "aside"> {
  label: PlainTextKey;
  /** Returns false if the action wasn't carried out. The tap isn't counted then. */
  run: () => unknown;
  event: `dashboard_${string}`;
  /** Whether the command that the button has sent is under way. */
  isBusy?(): boolean;
  isBlocked?(): boolean;
}

const { armPartitions } = codes;

/**
 * What the buttons for arming have in common. They are blocked while the house is being armed or
 * disarmed, but "Disarm" isn't.
 */
const arms = (partition: number, arm: () => unknown) => ({
  // If `canArm` finds an obstacle, its false becomes the result of `run`, so the tap sends no
  // command and isn't counted.
  run: () => canArm() && arm(),
  isBusy: () => armingService.isArming(partition),
  // Asks without a partition, so "Night Arm" is also blocked while "Day Arm" is under way.
  // `isBusy` asks only about the button's own partition.
  isBlocked: () => armingService.isArming() || armingService.isDisarming(),
});

const controls: Record<HomeButton, Control> = {
  dayArm: {
    label: "dayButton",
    icon: "icon-ic_dayarm",
    ...arms(armPartitions.Day, () => armingService.dayArm()),
    event: "dashboard_armDay",
  },
  awayArm: {
    label: "awayButton",
    icon: "icon-ic_armaway",
    main: true,
    ...arms(armPartitions.Full, () => armingService.awayArm()),
    event: "dashboard_armAway",
  },
  nightArm: {
    label: "nightButton",
    icon: "icon-ic_nightarm",
    ...arms(armPartitions.Night, () => armingService.nightArm()),
    event: "dashboard_armNight",
  },
  disarm: {
    label: "standbyButton",
    icon: "icon-ic_disarm",
    main: true,
    // Has neither `canArm` nor `isBlocked` in its way: disarming must stay possible during an
    // installation, a signal test or an arming that is still under way.
    run: () => armingService.disarm(),
    isBusy: () => armingService.isDisarming(),
    event: "dashboard_disarm",
  },
  call: { label: "call", icon: "phone", aside: true, run: call, event: "dashboard_call" },
  dismiss: {
    label: "dismiss",
    icon: "sirens-off",
    run: dismiss,
    event: "dashboard_dismiss",
    isBusy: () => armingService.isDismissing(),
  },
};

export function describeControl(name: HomeButton): ArmControl {
  const { label, run, event, isBusy, isBlocked, ...look } = controls[name];
  const onTap = () => {
    // A second tap may come before the button is drawn as blocked.
    if (isBlocked?.()) return;
    // Only a strict false stops the report. `dismiss` returns undefined and is counted.
    if (run() !== false) reportAction(event);
  };
  return { ...look, label: getText(label), busy: isBusy?.(), blocked: isBlocked?.(), onTap };
}

function canArm(): boolean {
  const { installationInProgress, signalStrengthTestInProgress } = texts.installationTool.toasts;
  const obstacle =
    (installationToolService.isInInstallationMode() && installationInProgress) ||
    (installationToolService.isInSignalStregnthTest() && signalStrengthTestInProgress);
  if (obstacle) PubSubService.publish("openToast", obstacle);
  return !obstacle;
}

function dismiss(): void {
  // Read at the tap and not at the drawing, so that the command fits the present alarm.
  const { AlarmState } = panelsSynchronizationService.attributes;
  if (AlarmState === codes.alarms.PlayingSirens) armingService.dismissSirens();
  else armingService.dismiss();
}

function call(): boolean {
  if (!isNative()) {
    PubSubService.publish("openToast", getText("toastUseMobile"));
    return false;
  }
  const tellOfFailure = () => showMessage(texts.callNotSupported);
  const askForPermission = () =>
    PubSubService.publish("openToast", getText("callButtonErrorPermissions"));
  const number = runtimeService.get("callNumber") ?? "";
  // The result isn't awaited: a call that fails later shows its message through the callbacks, but
  // the tap has already been counted.
  void dialNumber(number, undefined, tellOfFailure, askForPermission);
  return true;
}

/** Asks before a guard is called, since a guard costs money. */
export function requestFastResponse(): PopupHandle {
  // Counts the tap that opens the question, whatever the answer is. The guard is called only from
  // the dialog's callback.
  reportAction("dashboard_fastResponse");
  return openPopup("dialog", () => void hubState.callForFastResponse(), undefined, {
    modelParams: texts.fastResponse.popups.confirmationDialog,
  });
}
