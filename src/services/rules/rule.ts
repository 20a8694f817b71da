import Backbone from "backbone";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import type { Device } from "@/services/devices/device";
import { currentHub } from "@/services/session/data_model";
import type {
  AnyDeviceTrigger,
  HouseTrigger,
  RuleAction,
  RuleRecord,
  RuleTrigger,
  ScheduleTrigger,
} from "@/wire/rules";
import {
  getDevice,
  getPendingHubName,
  isMissing,
  isUnrecognized,
  type RulePart,
} from "./rule_parts";
import {
  getSlot,
  isSameContent,
  type RuleContent,
  readContent,
  type TriggerSlot,
} from "./rule_record";

interface RuleFields
  extends RuleContent,
    Pick<RuleRecord, "Id" | "LastExecuted" | "LastExecutionStopped" | "LastPanelStatusResponse"> {
  /** The status that the hub reported, or a mark for a request that is under way. */
  Status: number;
  uiState: "new" | "show" | "edit";
  /** The rule has changes that aren't saved on the server yet. */
  dirty: boolean;
  /** Where the user has set the Active switch, until that is saved. */
  activeChoice: boolean | undefined;
  /** How many requests to run the rule are under way. */
  runRequests: number;
}

type AppState = "missingTriggerDevice" | "missingActionDevice" | "partialMissingActionDevice";

const { actionTypes, ruleStatus, ruleStatusDescription, ruleSystemStates } = codes;

/** If a rule has more actions, the editor shows none of them. */
export const maxActions = 20;

/** `Status` while a rule is being deleted. Only the app uses this number. */
export const deletingStatus = -2;

const parts = [
  "name",
  "schedule",
  "triggerArmMode",
  "triggerDevice",
  "furtherTriggers",
  "actions",
] as const;

/**
 * A rule of the hub, and at the same time the draft that the editor's screens change. It remembers
 * its content from the server, and returns to that when the user leaves without saving.
 */
export class Rule extends Backbone.Model<Partial<RuleFields>> {
  #served = this.getContent();
  #reportedStatus: number = ruleStatus.pending;
  /** The last failure of the hub that was shown to the user. */
  #toldAnswer: RuleRecord["LastPanelStatusResponse"] = null;

  override defaults(): Partial<RuleFields> {
    return {
      name: "",
      Status: ruleStatus.pending,
      uiState: "show",
      furtherTriggers: [],
      actions: [],
    };
  }

  static read(record: RuleRecord): Rule {
    const rule = new Rule();
    // The address of a rule contains its `cid`, and has to lead to the same rule after a reload, but
    // not to another hub's rule.
    rule.cid = `rule${currentHub()}-${record.Id}`;
    rule.follow(record);
    return rule;
  }

  /**
   * Takes over the record from a poll. If the rule's content has changed on the server, unsaved
   * changes are dropped. A new status or a new run keeps them.
   */
  follow(record: RuleRecord): void {
    const { Id, Status, LastExecuted, LastExecutionStopped, LastPanelStatusResponse } = record;
    const served = readContent(record);
    const isDraftKept = this.isDirty() && isSameContent(served, this.#served);
    this.#served = served;
    this.#reportedStatus = Status;
    this.set({
      Id,
      Status,
      LastExecuted,
      LastExecutionStopped,
      LastPanelStatusResponse,
      ...(!isDraftKept && { ...served, uiState: "show", dirty: false }),
    });
  }

  getContent(): RuleContent {
    return this.pick(...parts) as RuleContent;
  }

  /** Returns the content without the user's edits. */
  getServedContent = () => this.#served;

  /** Returns the status that the hub last reported, whatever was requested since. */
  getReportedStatus = () => this.#reportedStatus;

  /** Drops all unsaved changes. The status stays, since the hub decides it. */
  restore(): void {
    this.set({ ...this.#served, uiState: "show", dirty: false, activeChoice: undefined });
  }

  /** Remembers the content as saved, once the server has accepted it. */
  keep(content: RuleContent): void {
    this.#served = content;
    this.set({ ...content, uiState: "show", dirty: false });
  }

  isDirty = () => Boolean(this.get("dirty"));
  /** Whether something would be lost if the user left the rule now. */
  isUnsaved = () => this.isNew() || this.isDirty() || this.get("activeChoice") !== undefined;

  setTriggerDevice(triggerDevice: AnyDeviceTrigger): void {
    this.#setTrigger("triggerDevice", triggerDevice);
  }

  setSchedule(schedule: ScheduleTrigger): void {
    this.#setTrigger("schedule", schedule);
  }

  setTriggerArmMode(mode: HouseTrigger): void {
    if (JSON.stringify(mode) === JSON.stringify(this.get("triggerArmMode"))) return;
    this.#setTrigger("triggerArmMode", mode);
  }

  /** Removes a trigger and all actions, since they were chosen for this trigger. */
  deleteTrigger(slot: TriggerSlot): void {
    this.#setTrigger(slot, undefined, { actions: [] });
  }

  #setTrigger(slot: TriggerSlot, trigger?: RuleTrigger, changes: Partial<RuleFields> = {}): void {
    const furtherTriggers = this.get("furtherTriggers")?.filter((each) => getSlot(each) !== slot);
    const dirty = this.isDirty() || !this.isNew();
    this.set({ ...changes, [slot]: trigger, furtherTriggers, dirty });
  }

  /**
   * Puts an action in the place of an earlier one, by default the one for the same device. Without
   * an earlier one, the action is added at the end.
   */
  putAction(action: RuleAction, earlier = this.getActionOf(getDevice(action))): void {
    const actions = this.getActions();
    this.setActions(
      earlier ? actions.map((each) => (each === earlier ? action : each)) : [...actions, action],
    );
  }

  removeAction(action: RuleAction): void {
    this.setActions(this.getActions().filter((each) => each !== action));
  }

  /** Sets the actions. New ones beyond `maxActions` are left out. */
  setActions(actions: readonly RuleAction[]): void {
    const places = Math.max(maxActions, this.getActions().length);
    this.set({ actions: actions.slice(0, places), dirty: true });
  }

  getActions = (): readonly RuleAction[] => this.get("actions") ?? [];

  /**
   * Whether the rule disarms, as edited or as saved: the hub runs the saved rule until it has taken
   * over the changes.
   */
  disarms(): boolean {
    return [...this.getActions(), ...this.#served.actions].some(
      (action) =>
        action.TypeId === actionTypes.SystemAction &&
        action.SystemState === ruleSystemStates.standby,
    );
  }

  /** Returns the action that controls this device. */
  getActionOf(device: Device | undefined): RuleAction | undefined {
    return device && this.getActions().find((action) => getDevice(action)?.id === device.id);
  }

  /** Returns the triggers in the order in which they are sent. */
  getAllTriggers() {
    const { schedule, triggerArmMode, triggerDevice } = this.attributes;
    return [schedule, triggerArmMode, triggerDevice].filter((trigger) => trigger !== undefined);
  }

  hasActions = () => this.getActions().length > 0;
  hasTriggers = () => this.getAllTriggers().length > 0;
  canFinish = () => this.hasActions() && this.hasTriggers();

  /** Whether the rule only switches devices at random for a while. Such a rule can be stopped. */
  isR12Rule(): boolean {
    const isRange = Boolean(this.get("schedule")?.Duration);
    return (
      isRange && this.getActions().every(({ TypeId }) => TypeId === actionTypes.RepetitiveAction)
    );
  }

  isRunning = () => this.isR12Rule() && this.#isExecuting();
  #isExecuting = () =>
    Boolean(this.get("LastExecuted")) && this.get("LastExecutionStopped") === null;

  checkPendingStatus = () => this.get("Status") === ruleStatus.pending;

  /** Whether a newer version of the app made the rule. Here it can only be deleted. */
  isUnrecognized = () => this.#getParts().some(isUnrecognized);

  #getParts = (): RulePart[] => [...this.getAllTriggers(), ...this.getActions()];

  /**
   * Returns which of the rule's devices were removed or can't be reached: the trigger's, or some or
   * all of the actions'.
   */
  getAppState(): AppState | undefined {
    const trigger = this.get("triggerDevice");
    if (trigger && isMissing(trigger)) return "missingTriggerDevice";
    const missing = this.getActions().filter(isMissing).length;
    if (!missing) return undefined;
    return missing === this.getActions().length
      ? "missingActionDevice"
      : "partialMissingActionDevice";
  }

  /**
   * Returns the name of the hub or repeater that still has to synchronize one of the rule's
   * devices, or "" if none has to.
   */
  hubNameOfNotSynchronizedRule(): string {
    const parts = [this.get("triggerDevice"), ...this.getActions()];
    return parts.map(getPendingHubName).find(Boolean) ?? "";
  }

  /**
   * Shows a message if the hub couldn't carry out the rule. While the rule runs, this needs
   * `force`.
   */
  handleStatusResponse(force = false): void {
    const answer = this.get("LastPanelStatusResponse");
    if (answer?.Status !== ruleStatus.fail || answer === this.#toldAnswer) return;
    if (!force && this.#isExecuting()) return;
    this.#toldAnswer = answer;
    const { StatusDescription: reason } = answer;
    const values = { rule: this.get("name") ?? "", error: reason };
    openPopup("ruleStatusResponse", undefined, undefined, {
      modelParams: {
        title: getText("popupRuleStatusResponse"),
        message: getText(["errors", failureTexts[reason] ?? "ruleActionFailure"], values),
        button: getText("popupClose"),
      },
    });
  }
}

Rule.prototype.idAttribute = "Id";

const failureTexts: Record<number, "ruleActionFailureDevices" | "maxRulesNumber"> = {
  [ruleStatusDescription.DeviceNotFound]: "ruleActionFailureDevices",
  [ruleStatusDescription.RuleListFull]: "maxRulesNumber",
};
