import Backbone from "backbone";
import { attempt } from "@/base/attempt";
import { PubSubService, type Subscription } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import { getText } from "@/i18n/manager";
import { isHubId, sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { type PopupHandle, popupsOpenedBy } from "@/lib/popups";
import { lookInterval, wait } from "@/lib/wait";
import { isAway, onLeave, onPause } from "@/platform/app_life";
import { onNetworkChange } from "@/platform/network";
import { errorManager } from "@/services/requests/error_manager";
import { isAccepted, post } from "@/services/requests/sync";
import { currentHub, dataModel } from "@/services/session/data_model";
import { forPhone, untilSessionEnds } from "@/services/session/lifetime";
import type { InstallationInfo } from "@/wire/installer";
import type { PollingReply } from "@/wire/polling";
import { pollingPolicy } from "./polling_policy";
import { pollingRecord } from "./polling_record";

declare module "@/base/bus" {
  interface Topics {
    handleInInstallationMode: undefined;
  }
}

/** Services that a poll calls. `connect` sets them, since some of them import this module. */
interface Neighbours {
  /** Reads what is stored for the user from the reply into the polling result. */
  userStorage: { setUserStorageData(): void };
  installation: { updateData(info: InstallationInfo): void };
  cloudSession: { open(): unknown; stopPinging(): void };
}

/**
 * Empty values for the sections that are only valid for one reply. Every other section stays valid
 * until a reply contains it again.
 */
const sectionsOfOneReply = (): Partial<PollingReply> => ({
  hasUpdate: false,
  stateDevices: undefined,
  deletedDevices: [],
  users: [],
  deletedUsers: [],
  rules: undefined,
  deletedRules: [],
  userMessages: [],
});

const { errors } = codes;

/**
 * Errors that end polling. `session_state` then ends the session or tells the user how to go on.
 */
export const sessionEndingCodes: readonly number[] = [
  errors.WrongPassword,
  errors.NoAssociatedPanel,
  errors.Lockout,
  errors.ServiceSuspended,
  errors.PasswordExpired,
  errors.AppIsOutdated,
];

const { pollingModel } = pollingRecord;

const pollTimeout = 15_000;

/**
 * How long no refused poll is reported after the user has closed a message about one, in
 * milliseconds. Otherwise the next poll would bring the message back, over "Disarm", too.
 */
const timeBetweenMessages = 30_000;

/**
 * How long polls may be refused with codes that have no message, until the user is told, in
 * milliseconds. What the home screen shows may be old by then.
 */
const longestSilence = 15_000;

/**
 * How many times `catchUp` looks for a reply after each stop: for fifteen seconds in all. It counts
 * instead of comparing times, since the clock runs on while the phone sleeps.
 */
const mostLooks = 15_000 / lookInterval;

/**
 * Returns what counts of a reply, with the hub's whole state: the reply may contain only what has
 * changed of it. A reply without changes may fill some sections with defaults. These are left out,
 * and only the hub's connection is taken from its state.
 */
function readSections(reply: PollingReply): PollingReply {
  const before = pollingModel.get("panelState");
  if (reply.hasUpdate) return { ...reply, panelState: { ...before, ...reply.panelState } };
  const {
    systemState,
    emergencyContactList,
    externalParties,
    panelServiceModeInfo,
    processProgress,
    ...others
  } = reply;
  const IsPanelOffline = reply.panelState?.IsPanelOffline ?? before?.IsPanelOffline;
  return { ...others, panelState: { ...before, IsPanelOffline } };
}

/** Polls the server for the hub's state, and triggers events for each reply. */
class UpdateAgent extends Vent {
  readonly agentModel = forPhone(
    new Backbone.Model<{
      /** Whether a reply has been processed since polling began. */
      firstPolling: boolean;
      polling: boolean;
      /** See the method `isBehind`. */
      isBehind: boolean;
      pollingId?: ReturnType<typeof setTimeout>;
    }>({ firstPolling: false, polling: false, isBehind: false }),
  );

  #neighbours: Partial<Neighbours> = {};
  #isPanelOffline: boolean | undefined;
  /**
   * The number of the current turn. Each poll, start and stop begins a new turn, and what an
   * earlier one has left under way is ignored.
   */
  #turn = 0;
  #looksLeft = 0;
  /**
   * Until when refused polls aren't reported. Ends when polling begins anew: after a pause, the user
   * has to be told that what the home screen shows may be old.
   */
  #quietUntil = 0;
  /** The time of the first refusal since a reply has told anything about the house. */
  #refusedSince: number | undefined;
  /** The open message that polls are refused without a reason. Closes when they work again. */
  #complaint: PopupHandle | undefined;
  /** All messages about refused polls. They close when polling begins anew. */
  #messages: PopupHandle[] = [];
  /** The processes that `holdFullPolls` was called for. */
  readonly #processes = new Set<object>();
  #isFullPollDue = false;

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    for (const code of sessionEndingCodes) {
      errorManager.registerHandler(code, this, () => this.stopPolling());
    }
    this.listenTo(errorManager, "removeLastUpdateTime", () => this.forgetUpdateTime());
    // What a failed command was to change may be shown as done, since the server had accepted it.
    this.listenTo(errorManager, "command:failed", () => this.askForAll());
    onPause(() => this.stopPolling());
    // Polls that began below a dialog of the phone end here, since no second pause follows.
    onLeave(() => this.stopPolling());
    // An alarm may have begun while the network was gone.
    onNetworkChange((isBack) => {
      if (isBack) this.pollNow();
    });
  }

  /**
   * Starts polling from a reply that the caller has just received. While the user is away, it only
   * takes in the reply: the return starts the polls, and may have to ask for the PIN before.
   */
  initPolling(reply: PollingReply): void {
    console.log("update_agent: initPolling");
    const turn = this.#beginTurn();
    const outdated = this.#messages;
    this.#messages = [];
    this.#quietUntil = 0;
    // If this reply is one more refusal without a reason, it opens the complaint again at once.
    if (!this.#complaint) this.#refusedSince = undefined;
    this.#complaint = undefined;
    this.agentModel.set({ polling: true });
    pollingModel.set({ overwrite: true }, { silent: true });
    this.#receive(reply, turn);
    // A message that this reply has opened again stays.
    for (const { close } of outdated) close();
    if (isAway()) this.stopPolling();
    if (!this.agentModel.get("polling")) return;
    attempt(() => this.#neighbours.cloudSession?.open());
  }

  stopPolling(): void {
    console.log("update_agent: stopPolling");
    this.#beginTurn();
    const isBehind = this.isBehind() || this.agentModel.get("polling");
    this.agentModel.set({ firstPolling: false, polling: false, isBehind });
    this.#neighbours.cloudSession?.stopPinging();
    this.#looksLeft = mostLooks;
  }

  /**
   * Stops polling when the session or the hub ends. The next poll asks for everything. Triggers no
   * events.
   */
  resetPolling(): void {
    this.#beginTurn();
    const stopped = { firstPolling: false, polling: false, isBehind: false };
    this.agentModel.set(stopped, { silent: true });
    this.forgetUpdateTime();
  }

  /** Makes the next poll ask for everything, and count as the first. */
  syncFromBackground(): void {
    this.forgetUpdateTime();
    this.agentModel.set({ firstPolling: false });
  }

  /** Polls at once instead of at the next interval, unless a poll is under way. */
  pollNow(): void {
    if (this.agentModel.get("pollingId") !== undefined) void this.requestUpdate();
  }

  /** Polls at once, and asks for everything instead of only for changes. */
  pollAfresh(): Promise<boolean> {
    this.forgetUpdateTime();
    return this.requestUpdate();
  }

  /**
   * Waits while the app is behind, but at most fifteen seconds for each stop. For saves that send a
   * whole record: an old one would undo what was changed elsewhere during the pause. Resolves to
   * false if the user has logged out or gone to another hub meanwhile.
   */
  async catchUp(): Promise<boolean> {
    const ended = untilSessionEnds();
    while (this.isBehind() && this.#looksLeft > 0 && !ended.aborted) {
      this.#looksLeft -= 1;
      await wait(lookInterval);
    }
    return !ended.aborted;
  }

  /** Polls once. Resolves to whether a reply was received and accepted. */
  async requestUpdate(): Promise<boolean> {
    if (!this.agentModel.get("polling")) return false;
    const turn = this.#beginTurn();
    const { username = "", password = "" } = dataModel.session.attributes;
    const panelId = currentHub();
    const lastUpdateTime = pollingRecord.getLastUpdateTime();
    pollingModel.set(
      { requestPanelId: panelId, requestedAt: Date.now(), overwrite: !lastUpdateTime },
      { silent: true },
    );
    const outcome = await post(
      "systemstatus/getState",
      { phoneType: "4", panelId, lastUpdateTime, username, password },
      { doNotThrowError: true, timeout: pollTimeout },
    );
    if (turn !== this.#turn) return false;
    if (outcome.kind === "reply") {
      // Whether a full poll was requested while this one was under way. It must still follow.
      const isFullPollDue = lastUpdateTime !== pollingRecord.getLastUpdateTime();
      this.#receive(outcome.reply, turn, isFullPollDue);
      return isAccepted(outcome);
    }
    if (outcome.kind === "failure") {
      this.#inTurn(turn, [() => pollingPolicy.pollingError()]);
    }
    this.#inTurn(turn, [() => this.#scheduleNext()]);
    return false;
  }

  #receive(reply: PollingReply, turn: number, isFullPollDue = false): void {
    const requested = pollingModel.get("requestPanelId");
    const hub = reply.panelInfo?.PanelId;
    if (isHubId(hub) && requested && !sameId(hub, requested)) {
      this.forgetUpdateTime();
      this.#scheduleNext();
      return;
    }
    const { Response: code, hasUpdate = false } = reply;
    const isLaterPoll = this.firstPollingReceived();
    pollingModel.set({ ...sectionsOfOneReply(), ...readSections(reply) }, { silent: true });
    // If neither the request nor the reply names a hub, it may be about another one.
    const isUnnamed = hub !== undefined && !isHubId(hub) && !requested;
    if (code > 0 || isFullPollDue || isUnnamed) this.forgetUpdateTime();
    // Such a refusal says nothing about the house.
    const isRefusal = code > 0 && !reply.panelState;
    const staysBehind = this.isBehind() && isRefusal;
    if (isRefusal) this.#refusedSince ??= performance.now();
    else {
      this.#refusedSince = undefined;
      this.#complaint?.close();
    }

    this.#inTurn(turn, [
      () => pollingModel.trigger("change", pollingModel),
      () => {
        if (code === errors.InPanelInstallationMode) {
          PubSubService.publish("handleInInstallationMode");
        }
      },
      () => {
        if (code > 0) this.#reportRefusal(code);
      },
      () => {
        if (!staysBehind) this.agentModel.set({ firstPolling: true });
      },
      () => pollingPolicy.pollingSuccess(),
      () => this.trigger("polling:received", { hasUpdate }),
      ...(hasUpdate
        ? [
            () => this.#neighbours.userStorage?.setUserStorageData(),
            () => pollingRecord.updatePackageOffering(),
            () => this.trigger("polling:updated", { timestamp: isLaterPoll }),
          ]
        : []),
      () => this.#trackOffline(),
      () => {
        // A refused poll says nothing about the mode. What an earlier one said is too old to count.
        const known = pollingRecord.getPanelInstallationInfo();
        const info = code > 0 ? reply.panelInstallationInfo : known;
        if (info) this.#neighbours.installation?.updateData(info);
      },
      () => this.#scheduleNext(),
      () => {
        if (hasUpdate) this.#logArmState();
      },
      () => {
        if (staysBehind) return;
        this.agentModel.set({ isBehind: false });
        pollingModel.trigger("sync", pollingModel);
      },
    ]);
  }

  #reportRefusal(code: number): void {
    const isQuiet = performance.now() < this.#quietUntil;
    if (isQuiet && !sessionEndingCodes.includes(code)) return;
    const messages = this.#messages;
    const beQuiet = () => {
      // Otherwise polling has begun anew, which has closed the message, not the user.
      if (messages === this.#messages) this.#quietUntil = performance.now() + timeBetweenMessages;
    };
    const opened = popupsOpenedBy(() => errorManager.triggerError(code));
    messages.push(...opened);
    for (const message of opened) message.whenGone(beQuiet);
    if (this.#complaint || !this.#isSilentTooLong(code)) return;
    const title = getText("popupArmFailedTitle");
    const errorId = namesService.getUnknownErrorCode();
    const message = getText(["errors", "UnkownError"], { errorId });
    this.#complaint = showMessage({ title, message }, undefined, { waitsForAlarm: true });
    messages.push(this.#complaint);
    this.#complaint.whenGone(() => {
      // Polling has begun anew. By then there may be another complaint.
      if (messages !== this.#messages) return;
      this.#complaint = undefined;
      // Otherwise a poll has closed the message, not the user.
      if (this.#refusedSince !== undefined) beQuiet();
    });
  }

  #isSilentTooLong(code: number): boolean {
    const { InPanelInstallationMode } = errors;
    const isExplained = errorManager.isHandled(code) || code === InPanelInstallationMode;
    const since = this.#refusedSince ?? Number.POSITIVE_INFINITY;
    return !isExplained && performance.now() - since >= longestSilence;
  }

  /**
   * Runs the steps in order. An error is reported and doesn't stop the next steps, but they are
   * skipped when a step has begun another turn, for example by stopping the polls.
   */
  #inTurn(turn: number, steps: (() => void)[]): void {
    for (const step of steps) {
      if (turn !== this.#turn) return;
      attempt(step);
    }
  }

  #beginTurn(): number {
    clearTimeout(this.agentModel.get("pollingId"));
    this.agentModel.unset("pollingId");
    this.#turn += 1;
    return this.#turn;
  }

  #scheduleNext(): void {
    const pollingId = setTimeout(() => this.requestUpdate(), pollingPolicy.get("interval"));
    this.agentModel.set({ pollingId });
  }

  /**
   * For a process on the hub that waits for what changes next. A full poll also returns what was
   * there before, which may look like the result. So the full poll after a failed command waits
   * until the process has ended.
   */
  holdFullPolls(): Subscription {
    const process = {};
    this.#processes.add(process);
    return {
      remove: () => {
        this.#processes.delete(process);
        this.#askForAllIfDue();
      },
    };
  }

  /**
   * Makes the next poll ask for everything. While a process holds full polls back, that is the first
   * one after it.
   */
  askForAll(): void {
    this.#isFullPollDue = true;
    this.#askForAllIfDue();
  }

  #askForAllIfDue(): void {
    if (!this.#isFullPollDue || this.#processes.size > 0) return;
    this.#isFullPollDue = false;
    this.forgetUpdateTime();
  }

  /** Makes the next poll ask for everything, not only for changes. */
  forgetUpdateTime(): void {
    pollingModel.unset("lastUpdateTime", { silent: true });
  }

  #trackOffline(): void {
    const before = this.#isPanelOffline;
    this.#isPanelOffline = pollingRecord.isHubOffline();
    if (before !== undefined && before !== this.#isPanelOffline) {
      this.trigger("polling:panelStateOfflineChanged");
    }
  }

  #logArmState(): void {
    const { AlarmState, ArmDelayedState, ArmType } = pollingModel.get("panelState") ?? {};
    console.log(
      `alarmState: ${AlarmState} ArmDelayedState: ${ArmDelayedState} ArmType: ${ArmType}`,
    );
  }

  firstPollingReceived = () => Boolean(this.agentModel.get("firstPolling"));

  /**
   * Whether polling has stopped, in a pause or behind the idle lock, and no reply has told anything
   * about the house since. What the app knows about it may be old then. The next "sync" of the
   * polling model ends it. Unlike `firstPollingReceived`, this is also false if polling has never
   * begun.
   */
  isBehind = () => Boolean(this.agentModel.get("isBehind"));
}

export const updateAgent = new UpdateAgent();
