/*
 * Shows one rule and lets the user edit, run, stop and save it. Most handlers only change the
 * model: its "change" event leads to `#follow`, which frees the run button, ends the edit mode if
 * need be and schedules a redraw. The typed name is held apart from a saved rule until `#takeName`
 * has checked it. Triggers and actions are chosen on other screens, which are opened through
 * addresses with the rule's `cid`. Saving leads up to the list only if the user hasn't left in the
 * meantime.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { ListEditing } from "@/common/list_editing";
import {
  button,
  type Content,
  controlRow,
  field,
  list,
  listRow,
  sectionHeader,
} from "@/common/templates";
import { texts } from "@/i18n/manager";
import { openHere, showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { navigationState } from "@/services/navigation/navigation_state";
import { reportAction } from "@/services/phone/analytics";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { getPossibleActions } from "@/services/rules/actions_manager";
import { inputTrigger } from "@/services/rules/kinds/modules";
import { randomAction } from "@/services/rules/kinds/switches";
import { messageAction } from "@/services/rules/kinds/without_device";
import { maxActions, type Rule } from "@/services/rules/rule";
import { getActionCodes, getTriggerFamily } from "@/services/rules/rule_codes";
import { executeRule, isTooShort, saveRule, stopRule } from "@/services/rules/rule_commands";
import { rules } from "@/services/rules/rules";
import { getAvailableSections } from "@/services/rules/triggers_manager";
import { guardRule } from "./leaving";
import {
  actionRow,
  deviceTriggerRow,
  houseTriggerRow,
  type PartRow,
  scheduleRow,
} from "./part_rows";
import { canEditRules, isScheduleOnly, tellWhenNotSynced } from "./permission";
import { noteSaved } from "./saved_rule";

interface Options extends ScreenOptions {
  rule: Rule;
}

const { active } = codes.ruleStatus;
/**
 * Shared with the screen that names a new rule, so that both fields have the same limit.
 */
export const maxNameLength = 20;

/** The editor of a rule, with its name, triggers and actions. Only this screen saves the rule. */
export default class RuleEditor extends View<Options> {
  readonly #rule: Rule;
  /**
   * Read once, so what the screen offers doesn't switch between editable and fixed while it is
   * open.
   */
  readonly #canEdit = canEditRules();
  readonly #editing = new ListEditing(this, {
    whenBegun: () => this.#begin(),
    mayEnd: () => this.#takeName(),
    whenDone: () => this.#rule.set({ uiState: "show" }),
  });
  /** The name as it is typed. */
  #name: string;
  /** Whether the user has asked to run or to stop the rule, and it hasn't changed since. */
  #isTold = false;

  constructor(options: Options) {
    super(options);
    this.#rule = options.rule;
    this.#name = this.#rule.get("name") ?? "";
    guardRule(this, this.#rule);
    // `listenTo` calls the handler with this view as `this`, so a plain method will do here. The
    // handlers that are passed to templates without a wrapper are arrow functions instead.
    this.listenTo(this.#rule, "change", this.#follow);
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
    this.whenRemoved(() => this.#rule.set({ uiState: "show" }));
  }

  override onShow(): void {
    tellWhenNotSynced();
  }

  override onRender(): void {
    this.#editing.follow(this.#canEdit && this.#rule.get("uiState") !== "new");
  }

  override template(): Markup {
    const rule = this.#rule;
    // A rule with exactly `maxActions` actions still shows them, and `#canAddAction` only takes
    // away the row for another one. Beyond that number, the whole section is left out.
    const hasPlace = rule.getActions().length <= maxActions;
    return html`<div class="stack">
      <form @submit=${this.#submit}>${this.#head()}</form>
      <section>${sectionHeader(texts.rules.newRule.trigger)} ${this.#triggers()}</section>
      ${
        rule.hasTriggers() && hasPlace
          ? html`<section>
              ${sectionHeader(texts.rules.newRule.newActions)} ${this.#actions()}
            </section>`
          : nothing
      }
      ${this.#buttons()}
    </div>`;
  }

  #head(): Content {
    const rule = this.#rule;
    if (rule.isNew() || this.#editing.isOn) {
      const { smartRuleName } = texts.rules.newRule;
      return field({
        name: "rule-name",
        label: smartRuleName,
        placeholder: smartRuleName,
        value: this.#name,
        maxLength: maxNameLength,
        enterKey: "done",
        onInput: (name) => this.#type(name),
      });
    }
    const isPending = rule.checkPendingStatus();
    const status = isPending ? rule.getReportedStatus() : rule.get("Status");
    // The user's own choice goes before the status. Because of `??`, a choice of false counts too:
    // a rule whose status is active then shows its switch as off.
    const isActive = rule.get("activeChoice") ?? status === active;
    const { off, on, pending } = texts.rules.triggering;
    const known = isActive ? on : off;
    const row = { title: rule.get("name"), subtitle: isPending ? pending : known };
    if (!this.#canEdit || !(rule.hasTriggers() || rule.hasActions()))
      return list([listRow({ ...row, still: true })]);
    return list([
      controlRow({
        ...row,
        control: "switch",
        checked: isActive,
        onChange: (activeChoice) => rule.set({ activeChoice }),
      }),
    ]);
  }

  /**
   * The text for a saved rule waits in `#name` until it is checked. For a new rule, the set is
   * silent, since a "change" event would run `#follow` and schedule a redraw at each letter.
   */
  #type(name: string): void {
    this.#name = name;
    // A new rule gets its name at once, so that the name stays while the user adds triggers and
    // actions.
    if (this.#rule.isNew()) this.#rule.set({ name: name.trim() }, { silent: true });
  }

  #triggers(): Content {
    const { schedule, triggerArmMode, triggerDevice } = this.#rule.attributes;
    const { addTrigger, chooseTrigger } = texts.rules.newRule;
    const row = (slot: "triggerDevice" | "triggerArmMode" | "schedule", shown: PartRow) =>
      this.#row(slot, shown, () => this.#deleteTrigger(slot));
    return html`${list([
      ...(triggerDevice ? [row("triggerDevice", deviceTriggerRow(triggerDevice))] : []),
      ...(triggerArmMode ? [row("triggerArmMode", houseTriggerRow(triggerArmMode))] : []),
      ...(schedule ? [row("schedule", scheduleRow(schedule))] : []),
      ...(this.#canAddTrigger()
        ? [adder(addTrigger, this.#addTrigger, this.#isClosedByPlan())]
        : []),
    ])}
    ${!this.#rule.hasTriggers() && !this.#editing.isOn ? note(chooseTrigger) : nothing}`;
  }

  /**
   * Triggers have to be complete before the first action, since the row for adding one disappears
   * as soon as the rule has an action. A user action trigger also rules out further triggers,
   * whatever sections are left.
   */
  #canAddTrigger(): boolean {
    return (
      this.#canEdit &&
      !this.#editing.isOn &&
      !this.#rule.hasActions() &&
      this.#rule.get("triggerArmMode")?.TypeId !== codes.triggerTypes.UserActionTrigger &&
      getAvailableSections(this.#rule).length > 0
    );
  }

  #isClosedByPlan = () =>
    isScheduleOnly() && !getAvailableSections(this.#rule).includes("schedule");

  #addTrigger = (): void => {
    if (this.#isClosedByPlan()) {
      displayFeaturesLimitationsMessage();
      return;
    }
    // With a single section left, the choice between sections is skipped: only "schedule" gives
    // `triggers/schedule`, while two or more give `triggers/select`.
    const [only, another] = getAvailableSections(this.#rule);
    this.#open(`triggers/${another ? "select" : only}`);
  };

  #actions(): Content {
    const actions = this.#rule.getActions();
    const { addAction, chooseAction } = texts.rules.newRule;
    const canAdd = this.#canAddAction();
    return html`${list([
      ...actions.map((action, place) =>
        this.#row(`action${place}`, actionRow(action, place), () =>
          this.#rule.removeAction(action),
        ),
      ),
      ...(canAdd ? [adder(addAction, this.#addAction)] : []),
    ])}
    ${canAdd && !actions.length ? note(chooseAction) : nothing}`;
  }

  /**
   * A rule can be full before it reaches `maxActions`: with an input trigger, a message as the
   * first action leaves no place for others.
   */
  #canAddAction(): boolean {
    const [first] = getActionCodes(this.#rule);
    const isFull =
      this.#rule.getActions().length >= maxActions ||
      (getTriggerFamily(this.#rule).trigger === inputTrigger.code && first === messageAction.code);
    return this.#canEdit && !this.#editing.isOn && !isFull;
  }

  /**
   * If arm modes are possible, the user first chooses the sort of action, and the duration isn't
   * checked here. Otherwise the way leads straight to the devices, so a rule that is too short is
   * stopped with a toast first.
   */
  #addAction = (): void => {
    if (getPossibleActions(this.#rule).armModes) this.#open("actions");
    else if (isTooShort(this.#rule)) tellTooShort();
    else this.#open("actions/devices");
  };

  #open(place: string): void {
    location.hash = `rules/${this.#rule.cid}/${place}`;
  }

  #row(
    key: string,
    { title, icon, note: subtitle, place, isMissing }: PartRow,
    remove: () => void,
  ) {
    // A part whose `isMissing` is set can't be opened, but it still gets its `remove` callback
    // below, so the user can take it out of the rule.
    const opens = place && this.#canEdit && !this.#editing.isOn && !isMissing;
    return listRow({
      title,
      subtitle,
      icon,
      class: isMissing ? "is-disabled" : "",
      href: place && `#rules/${this.#rule.cid}/${place}`,
      still: !opens,
      ...this.#editing.slots({
        key,
        name: title,
        remove,
      }),
    });
  }

  #deleteTrigger(slot: "triggerDevice" | "triggerArmMode" | "schedule"): void {
    const remove = () => this.#rule.deleteTrigger(slot);
    // This popup's accept button keeps the trigger, so `remove` is the callback for "cancel".
    if (this.#rule.hasActions()) openHere("deleteRuleTrigger", undefined, remove);
    else remove();
  }

  #buttons(): Content {
    const rule = this.#rule;
    const { start, stopRule: stop, testRule: test } = texts.rules.newRule;
    if (!this.#canEdit || this.#editing.isOn) return nothing;
    if (!rule.isDirty() && !rule.canFinish()) return nothing;
    const runs = rule.isRunning();
    // Running is offered only for an active rule without unsaved changes. The button then stays
    // disabled after a tap until the rule changes or the command fails. Open run requests block
    // only a new test, so a running rule can still be stopped.
    const canRun = !rule.isDirty() && rule.get("Status") === active;
    return html`<div class="btn-container-bottom">
      ${
        canRun
          ? button(runs ? stop : test, {
              kind: "secondary",
              disabled: this.#isTold || (!runs && Boolean(rule.get("runRequests"))),
              onTap: () => void (runs ? this.#tell(stopRule) : this.#test()),
            })
          : nothing
      }
      ${button(start, { onTap: () => void this.#save() })}
    </div>`;
  }

  async #test(): Promise<void> {
    const rule = this.#rule;
    const tell = () => rule.handleStatusResponse(true);
    reportAction("rules_execute");
    // Registered before the command is sent, so that a response that arrives during the wait isn't
    // missed. If the command fails, the handler is removed again, or it would react to a later,
    // unrelated response. `off` finds it by the original function, although it was added with
    // `once`.
    rule.once("change:LastPanelStatusResponse", tell);
    if (!(await this.#tell(executeRule))) rule.off("change:LastPanelStatusResponse", tell);
  }

  async #tell(command: (rule: Rule) => Promise<boolean>): Promise<boolean> {
    this.#isTold = true;
    this.render();
    const isDone = await command(this.#rule);
    // After a stop, the next poll shows what the rule does now, and enables the button again.
    if (!isDone) this.#isTold = false;
    // The view may have been removed during the wait. The result is still returned, since `#test`
    // needs it to clean up its handler.
    if (!this.isRemoved) this.render();
    return isDone;
  }

  async #save(): Promise<void> {
    const rule = this.#rule;
    // A rule that is too short can still be paused.
    const isEdited = rule.isNew() || rule.isDirty();
    if (isEdited && getActionCodes(rule).includes(randomAction.code) && isTooShort(rule)) {
      tellTooShort();
      return;
    }
    // Taken before the wait, so that it stands for the place where saving began. If the user has
    // moved on by the time the command is done, the rule stays saved, but the screen doesn't
    // change under them.
    const { isHere } = fromHere();
    if (!(await saveRule(rule)) || !isHere()) return;
    // The name has to be noted before the way up, since the list takes it as soon as it is built.
    noteSaved(rule);
    navigationState.goUp("rules");
  }

  #submit = (event: Event): void => {
    event.preventDefault();
    // Giving up the focus closes the on-screen keyboard, which would otherwise stay open after
    // Enter.
    (document.activeElement as HTMLElement | null)?.blur();
    if (!this.#takeName()) return;
    if (this.#editing.isOn) this.#editing.end();
    else this.#rule.set({ uiState: "show" });
  };

  /**
   * Starts from the rule's current name, so text left over from earlier typing is dropped. The
   * rule is marked dirty as soon as editing begins, whatever the user changes afterwards.
   */
  #begin(): void {
    this.#name = this.#rule.get("name") ?? "";
    this.#rule.set({ uiState: "edit", dirty: true });
  }

  /**
   * Puts the typed name into the rule, unless it is invalid. The name of a new rule is only checked
   * when the rule is saved.
   */
  #takeName(): boolean {
    const name = this.#name.trim();
    const problem = this.#rule.isNew() ? undefined : rules.validateName(name, this.#rule);
    if (problem) showMessage(texts.rules.popups[problem]);
    else this.#rule.set({ name });
    return !problem;
  }

  #follow(): void {
    this.#isTold = false;
    if (this.#editing.isOn) {
      const isReplaced = this.#rule.get("uiState") === "show";
      // Removing the last action ends the edit mode, since `uiState` stays the same while the
      // actions run out. The check of `uiState` matters when `#begin` sets it to "edit": without
      // it, editing a rule that has no actions could end at once.
      const isEmptied = !this.#rule.hasChanged("uiState") && !this.#rule.hasActions();
      // `#takeName` stands last because it writes to the rule and may show a message, so it must
      // run only when the rule was really emptied.
      if (isReplaced || (isEmptied && this.#takeName())) this.#editing.end();
    }
    this.renderSoon();
  }
}

/**
 * A closed row looks disabled but still reacts to taps, which lets `#addTrigger` explain the limit
 * of the plan.
 */
const adder = (title: string, onTap: () => void, isClosed = false) =>
  listRow({ icon: "add", title, onTap, chevron: true, class: isClosed ? "is-disabled" : "" });

const note = (text: string) => html`<p class="muted list-note">${text}</p>`;

const tellTooShort = () => PubSubService.publish("openToast", texts.rules.durationHigher);
