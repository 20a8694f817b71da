import Backbone from "backbone";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import type { Device } from "@/services/devices/device";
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
  /** Of the hub, or a mark of what is under way. */
  Status: number;
  uiState: "new" | "show" | "edit";
  /** It holds changes that the server hasn't taken over. */
  dirty: boolean;
  /** Where the user has put the Active switch, until that is saved. */
  activeChoice: boolean | undefined;
  /** How many requests to run the rule are under way. */
  runRequests: number;
}

type AppState = "missingTriggerDevice" | "missingActionDevice" | "partialMissingActionDevice";

const { actionTypes, ruleStatus, ruleStatusDescription, ruleSystemStates } = codes;

/** The editor shows no actions at all of a rule that has more. */
export const maxActions = 20;

/** `Status` while a rule is being deleted. The hub doesn't know it. */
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
 * A rule of the hub and, at the same time, the draft that the editor's screens change. It knows how
 * the server last had it, and goes back to that when it is left unsaved.
 */
export class Rule extends Backbone.Model<Partial<RuleFields>> {
  #served = this.getContent();
  #reportedStatus: number = ruleStatus.pending;
  /** The hub's last answer that the user was told of. */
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
    rule.follow(record);
    return rule;
  }

  /**
   * Takes over what a poll tells. A change on the server replaces what the user has changed; a mere
   * status or run leaves that alone.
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

  /** What the hub last said, whatever has been asked for since. */
  getReportedStatus = () => this.#reportedStatus;

  /** Goes back to how the server last had it. The status stays: it is the hub's. */
  restore(): void {
    this.set({ ...this.#served, uiState: "show", dirty: false, activeChoice: undefined });
  }

  /** The server has taken this over. */
  keep(content: RuleContent): void {
    this.#served = content;
    this.set({ ...content, uiState: "show", dirty: false });
  }

  isDirty = () => Boolean(this.get("dirty"));
  /** There is something that leaving the rule gives up. */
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

  /** Takes the actions away, too: they were chosen for this trigger. */
  deleteTrigger(slot: TriggerSlot): void {
    this.#setTrigger(slot, undefined, { actions: [] });
  }

  #setTrigger(slot: TriggerSlot, trigger?: RuleTrigger, changes: Partial<RuleFields> = {}): void {
    const furtherTriggers = this.get("furtherTriggers")?.filter((each) => getSlot(each) !== slot);
    const dirty = this.isDirty() || !this.isNew();
    this.set({ ...changes, [slot]: trigger, furtherTriggers, dirty });
  }

  /** In place of an earlier one, by itself the one that works the same device, or at the end. */
  putAction(action: RuleAction, earlier = this.getActionOf(getDevice(action))): void {
    const actions = this.getActions();
    this.setActions(
      earlier ? actions.map((each) => (each === earlier ? action : each)) : [...actions, action],
    );
  }

  removeAction(action: RuleAction): void {
    this.setActions(this.getActions().filter((each) => each !== action));
  }

  /** New actions beyond the limit are left out. */
  setActions(actions: readonly RuleAction[]): void {
    const places = Math.max(maxActions, this.getActions().length);
    this.set({ actions: actions.slice(0, places), dirty: true });
  }

  getActions = (): readonly RuleAction[] => this.get("actions") ?? [];

  /** As it is shown, or as the hub has it until it takes over what is shown. */
  disarms(): boolean {
    return [...this.getActions(), ...this.#served.actions].some(
      (action) => action.TypeId === 0 && action.SystemState === ruleSystemStates.standby,
    );
  }

  /** The action that works this device. */
  getActionOf(device: Device | undefined): RuleAction | undefined {
    return device && this.getActions().find((action) => getDevice(action)?.id === device.id);
  }

  /** In the order in which they are sent. */
  getAllTriggers() {
    const { schedule, triggerArmMode, triggerDevice } = this.attributes;
    return [schedule, triggerArmMode, triggerDevice].filter((trigger) => trigger !== undefined);
  }

  hasActions = () => this.getActions().length > 0;
  hasTriggers = () => this.getAllTriggers().length > 0;
  canFinish = () => this.hasActions() && this.hasTriggers();

  /** Switches at random for a while, so it can be stopped. */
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

  /** Made by a newer app, so it can only be deleted here. */
  isUnrecognized = () => this.#getParts().some(isUnrecognized);

  #getParts = (): RulePart[] => [...this.getAllTriggers(), ...this.getActions()];

  /** Which devices are gone or can't be reached. */
  getAppState(): AppState | undefined {
    const trigger = this.get("triggerDevice");
    if (trigger && isMissing(trigger)) return "missingTriggerDevice";
    const missing = this.getActions().filter(isMissing).length;
    if (!missing) return undefined;
    return missing === this.getActions().length
      ? "missingActionDevice"
      : "partialMissingActionDevice";
  }

  /** The hub or repeater that has yet to learn of the rule's device; "" when there is none. */
  hubNameOfNotSynchronizedRule(): string {
    const parts = [this.get("triggerDevice"), ...this.getActions()];
    return parts.map(getPendingHubName).find(Boolean) ?? "";
  }

  /** Tells that the hub couldn't do as the rule says. While the rule runs only if `force` is set. */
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
