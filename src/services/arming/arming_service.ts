import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { stopMediaPlayer } from "@/lib/plugins_util";
import { type PopupHandle, popupsOpenedBy } from "@/lib/popups";
import { onLeave } from "@/platform/app_life";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { requestKinds } from "@/services/hub/synchronization/arm_mismatch";
import { phoneService } from "@/services/phone/phone_service";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { type CommandFailure, errorManager } from "@/services/requests/error_manager";
import { findExplanations } from "@/services/requests/explanations";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { coverScreen, forbidWaits } from "@/services/requests/waits";
import { hubAccountFields } from "@/services/session/data_model";
import { whenHubEnds, whileSessionLasts } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import type { ArmReply } from "@/wire/arming";
import type { SystemState } from "@/wire/hubs";
import type { Reply } from "@/wire/reply";
import { offerForcedArm, tellFailure } from "./arm_failures";
import {
  arming,
  disarming,
  dismissing,
  HubCommand,
  isArmed,
  isOnGuard,
  type Phase,
  readReport,
  type Step,
} from "./hub_command";

const { armPartitions, errors } = codes;

/**
 * How long the message that "Arm" has failed is on show at least, in milliseconds. Meanwhile a late
 * hub may still report that it arms.
 */
const shortestNotice = 60_000;

/**
 * Sends the commands that change the hub's arm state. The button that was tapped is busy until a
 * poll reports the result. Triggers "change" when there is something else to show.
 */
class ArmingService extends Vent {
  #arming = new HubCommand(arming, () => {});
  #disarming = new HubCommand(disarming, () => {});
  #dismissing = new HubCommand(dismissing, () => {});
  /** The last command to arm or disarm. If an earlier one is refused, the user isn't told any more. */
  #last: HubCommand | undefined;
  /** The exit delay of the last arm command, in seconds. Undefined if the hub arms at once. */
  #exitDelay: number | undefined;
  #partition: number | undefined;
  /**
   * Returns the messages or questions about the last command's failure. They close with the next
   * command, for "Disarm" also once the house is disarmed, and for "Arm" once it is armed again.
   */
  #findFailure: () => readonly PopupHandle[] = () => [];
  /** When the user was told of that failure. */
  #toldAt = 0;
  /** Whether the house was disarmed when the user last tried to arm it, or has been since. */
  #wasDisarmed = false;

  start(): void {
    this.listenTo(pollingRecord.pollingModel, "sync", this.#takeReport);
    this.listenTo(panelsSynchronizationService, "change:AlarmState", coverScreen);
    this.listenTo(errorManager, "command:failed", this.#takeFailure);
    forbidWaits(() => isAtHome() && panelsSynchronizationService.isAlarmed());
    whenHubEnds(() => this.#takeAll("ended"));
    onLeave(() => this.#takeAll("left"));
  }

  awayArm = (isForced = false) => this.#arm(armPartitions.Full, isForced);
  dayArm = (isForced = false) => this.#arm(armPartitions.Day, isForced);
  nightArm = (isForced = false) => this.#arm(armPartitions.Night, isForced);

  async #arm(partition: number, isForced: boolean): Promise<void> {
    this.#stopWaiting();
    this.#exitDelay = partition === armPartitions.Full ? getExitDelay() : undefined;
    this.#partition = partition;
    const command = new HubCommand(arming, (phase) => this.#followArming(phase));
    this.#arming = command;
    this.#last = command;
    this.#wasDisarmed = isArmed(panelsSynchronizationService.attributes) === false;
    command.take("asked");
    panelsSynchronizationService.isSentArmingRequest(requestKinds.arm);
    const outcome = await post(
      "Commands/invokeAPI",
      { methodToInvoke: "Arm", partition, isForced: isForced ? 1 : 0, ...sender() },
      { doNotThrowError: true, ignoreResult: true },
    );
    const armByForce = whileSessionLasts(() => void this.#arm(partition, true));
    this.#takeOutcome(
      command,
      outcome,
      // Shows no message if the hub is counting down already: the next poll shows the count-down.
      (reply) =>
        reply.Response === errors.PanelInCountDownProgress || offerForcedArm(reply, armByForce),
    );
  }

  /** Asks for the PIN first if disarming is protected by it. */
  disarm(): void {
    if (this.#disarming.isFresh) return;
    pincodeService.askForPincodeOnDisarm(() => void this.#disarm());
  }

  async #disarm(): Promise<void> {
    this.#stopWaiting();
    const command = new HubCommand(disarming, (phase) => this.#followDisarming(phase));
    this.#disarming = command;
    this.#last = command;
    command.armType = panelsSynchronizationService.get("ArmType");
    command.alarm = getAlarm();
    command.take("asked");
    stopMediaPlayer();
    panelsSynchronizationService.isSentArmingRequest(requestKinds.disarm);
    const outcome = await post(
      "Commands/invokeAPI",
      { methodToInvoke: "Disarm", ...sender() },
      { doNotThrowError: true, ignoreResult: true },
    );
    this.#takeOutcome(command, outcome);
  }

  /**
   * Stops waiting for earlier commands, since the user's last tap counts. A count-down goes on
   * until the hub reports its end.
   */
  #stopWaiting(): void {
    this.#closeFailure();
    errorManager.forgetCommand(this.#last?.id);
    for (const command of this.#commands) if (command.phase !== "counting") command.take("ended");
  }

  /** Silences an alarm. */
  dismiss(): void {
    const body = { methodToInvoke: "StopSirens", ...sender() } as const;
    void this.#silence(() => post("Commands/invokeAPI", body, { doNotThrowError: true }));
  }

  /** Silences sirens that were started without an alarm. */
  dismissSirens(): void {
    const { email: username, password, panelId } = sender();
    const body = { username, password, panelId, isStart: false } as const;
    void this.#silence(() => post("Panels/StartStopSirens", body, { doNotThrowError: true }));
  }

  async #silence(send: () => Promise<Outcome<Reply>>): Promise<void> {
    if (this.#dismissing.isFresh) return;
    this.#dismissing.take("ended");
    const command = new HubCommand(dismissing, () => this.trigger("change"));
    this.#dismissing = command;
    command.alarm = getAlarm();
    command.take("asked");
    stopMediaPlayer();
    const outcome = await send();
    if (isAccepted(outcome)) command.accept();
    else command.take("ended");
    updateAgent.pollNow();
  }

  /**
   * Whether the house is being armed. With a `partition`, whether it is being armed in that mode.
   */
  isArming = (partition = this.#partition) =>
    this.#arming.isUnderWay && partition === this.#partition;
  isDisarming = () => this.#disarming.isUnderWay;
  isDismissing = () => this.#dismissing.isUnderWay;

  /**
   * The length and the end of the exit delay, while the hub counts down after a command of this
   * app.
   */
  getCountdown(): { seconds: number; endsAt: number } | undefined {
    if (this.#arming.phase !== "counting" || !this.#exitDelay) return undefined;
    return { seconds: this.#exitDelay, endsAt: this.#arming.askedAt + this.#exitDelay * 1000 };
  }

  #takeOutcome(
    command: HubCommand,
    outcome: Outcome<ArmReply>,
    isExplained?: (reply: ArmReply) => boolean,
  ): void {
    if (isAccepted(outcome)) {
      const { Value } = outcome.reply;
      if (typeof Value !== "boolean") command.id = Value;
      command.accept();
      if (command === this.#last) errorManager.setLastGuid(Value);
      updateAgent.pollNow();
      return;
    }
    if (outcome.kind === "failure") {
      // A reply that is lost doesn't matter once the hub has reported.
      if (command.phase !== "sent") return;
      const { failure } = outcome;
      if (failure.status) {
        command.take("ended");
        this.#tell(command, () => errorManager.triggerGeneralError(failure));
      } else command.lose();
      return;
    }
    command.take("ended");
    if (outcome.kind !== "reply" || command !== this.#last) return;
    const { Response: code, url, apiMethod } = outcome.reply;
    // Somebody has armed the house since the last poll before the tap.
    if (code === errors.ArmFailedDifferentPartition) this.#wasDisarmed = false;
    this.#tell(command, () => {
      if (isExplained?.(outcome.reply)) return;
      if (!errorManager.isHandled(code)) tellFailure(code);
      errorManager.triggerError(code, url, apiMethod);
    });
  }

  /** Tells why a command has failed. In an alarm, a message about "Arm" would cover "Disarm". */
  #tell(command: HubCommand, tell: () => void): void {
    const isDisarm = command === this.#disarming;
    if (isDisarm) this.#endQuiet();
    const messages = popupsOpenedBy(isDisarm ? tell : () => popupManager.openLater(tell));
    this.#noteFailure(() => messages);
  }

  #noteFailure(find: () => readonly PopupHandle[]): void {
    this.#findFailure = find;
    this.#toldAt = Date.now();
  }

  #closeFailure(): void {
    for (const { close } of this.#findFailure()) close();
  }

  /**
   * Called before the user is told that "Disarm" has failed. That is about their own tap, so it comes
   * even if an alarm has begun since.
   */
  #endQuiet(): void {
    if (!this.#disarming.wasLeft) popupManager.endQuiet();
  }

  #takeReport(): void {
    const system = panelsSynchronizationService.attributes;
    const report = readReport(system);
    const isDisarmed = isAllDisarmed(system);
    const isSilent = !system.AlarmState;
    if (this.#showsDisarming(system, isDisarmed)) this.#disarming.take(report);
    const isOther = this.#dismissing.isOtherAlarm(describeAlarm(system));
    if (isSilent || isOther) this.#dismissing.take("silent");
    if (isSilent && isDisarmed && this.#last === this.#disarming) this.#closeFailure();
    if (this.#last === this.#arming) this.#closeOldFailure(report);
    if (system.AlarmState) this.#arming.take("alarmed");
    else this.#arming.take(report === "delayed" && !this.#exitDelay ? "armed" : report);
  }

  /** Closes what says that "Arm" has failed, if the house has been disarmed and is armed again. */
  #closeOldFailure(report: Step): void {
    if (report === "disarmed") this.#wasDisarmed = true;
    const isOld = Date.now() - this.#toldAt >= shortestNotice;
    // The user isn't told before the end of an alarm, nor before they have read other messages.
    const isHidden = this.#findFailure().some(({ isOnShow }) => isOnShow === false);
    if (isHidden && !isOld) this.#toldAt = Date.now();
    if (report === "armed" && this.#wasDisarmed && isOld) this.#closeFailure();
  }

  /** Whether a report shows what "Disarm" has done, and doesn't only repeat the state before it. */
  #showsDisarming(system: Partial<SystemState>, isDisarmed: boolean): boolean {
    const { phase, armType } = this.#disarming;
    const isSilent = !system.AlarmState;
    const isOther = this.#disarming.isOtherAlarm(describeAlarm(system));
    if (system.ArmType !== armType) return true;
    // Before the answer, an alarm that begins anew may have done so before the hub got the command.
    if (phase === "sent") return isSilent && (isOther || isDisarmed);
    return isSilent || (isOther && isDisarmed);
  }

  /** Ends a command that the hub accepted but couldn't carry out. The error manager then says why. */
  #takeFailure(failure: CommandFailure): void {
    if (!this.#last || failure.commandId !== this.#last.id) return;
    this.#last.take("ended");
    if (this.#last === this.#disarming) this.#endQuiet();
    else failure.waitsForAlarm = true;
    this.#closeFailure();
    this.#noteFailure(() => findExplanations({ failure }));
  }

  #takeAll(step: Step): void {
    for (const command of [...this.#commands, this.#dismissing]) command.take(step);
  }

  #followArming(phase: Phase): void {
    this.trigger("change");
    if (phase !== "givenUp") return;
    const { hadTime, wasFollowed } = this.#arming;
    this.#tell(this.#arming, () => {
      if (hadTime && wasFollowed) showMessage(texts.popupErrorExitDelayDidntArm);
      else errorManager.triggerGeneralError({});
    });
  }

  #followDisarming(phase: Phase): void {
    this.trigger("change");
    if (phase !== "givenUp") return;
    this.#tell(this.#disarming, () => {
      if (this.#disarming.wasFollowed) errorManager.triggerError(errors.Timeout);
      else if (!this.#isStillAlarmed()) errorManager.triggerGeneralError({});
    });
  }

  /**
   * Whether the first poll after a pause shows that an alarm goes on although the user has tapped
   * "Disarm" before. They see that, and a message would only come after the alarm.
   */
  #isStillAlarmed = () => panelsSynchronizationService.isAlarmed() && this.#disarming.wasLeft;

  get #commands(): HubCommand[] {
    return [this.#arming, this.#disarming];
  }
}

/** The home screen stays on show, without being `inert`, until the next screen has loaded. */
const isAtHome = () =>
  location.hash === "#dashboard" || document.querySelector(".home:not([inert])") !== null;

function getExitDelay(): number | undefined {
  const isEnabled =
    panelConfigurationsService.isExitDelayEnable() && panelCapabilitiesService.isExitDelayEnable();
  return (isEnabled && panelConfigurationsService.getExitDelayTime()) || undefined;
}

/** Whether the hub is disarmed, and all repeaters that have a connection. */
function isAllDisarmed(system: Partial<SystemState>): boolean {
  const repeaters = devicesManager.getRepeaters().map((each) => each.get("panelState") ?? {});
  return isArmed(system) === false && !repeaters.some(isOnGuard);
}

/** Returns the alarm on show, or nothing if it may be another one since a pause. */
function getAlarm(): string | undefined {
  return updateAgent.isBehind()
    ? undefined
    : describeAlarm(panelsSynchronizationService.attributes);
}

function describeAlarm({ AlarmState, AlarmStateTime }: Partial<SystemState>): string {
  return `${AlarmState} ${AlarmStateTime}`;
}

function sender() {
  const { userName: email, password, panelId } = hubAccountFields();
  return { email, password, panelId, phoneType: phoneService.get("phoneType") };
}

export const armingService = new ArmingService();
