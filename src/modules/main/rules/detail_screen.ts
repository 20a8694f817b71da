import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { deviceFace } from "@/common/device_face";
import { acceptButtons, type Content, list, listRow } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Holder } from "@/services/rules/kinds/kind";
import { isMadeBy } from "@/services/rules/rule_codes";
import { getDevice, type RulePart } from "@/services/rules/rule_parts";
import type { AnyDeviceTrigger, RuleAction } from "@/wire/rules";
import { goToEditor } from "./leaving";
import { RuleStep, type StepOptions } from "./rule_step";

export interface DetailOptions extends StepOptions {
  /** The code of the trigger (b) or the action (c). */
  type: string;
  model: Device;
}

/**
 * A screen for the details of a trigger or an action, such as "on" or "off". The rule gets them
 * when the user accepts them.
 */
export abstract class DetailScreen<Choice> extends RuleStep<DetailOptions> {
  readonly isTrigger: boolean;
  #choice: { value: Choice } | undefined;

  constructor(options: DetailOptions) {
    super(options);
    this.isTrigger = options.type.startsWith("b");
  }

  /** The current model of the device, since a full poll replaces the models. */
  get device(): Device {
    const { model } = this.options;
    return devicesManager.getDeviceByPkId(model.id) ?? model;
  }

  /**
   * The action that the new one replaces: the one that was tapped, or else the one for this device.
   */
  get earlierAction(): RuleAction | undefined {
    const { device, rule } = this;
    const tapped = rule.getActions()[Number(this.options.params?.at)];
    return getDevice(tapped) === device ? tapped : rule.getActionOf(device);
  }

  /** Returns what converts the choice into a trigger or an action, and back. */
  abstract kind(): Holder<Choice, AnyDeviceTrigger> | Holder<Choice>;
  /**
   * Returns the choice that the screen starts with. `earlier` is the one in the rule, if there is
   * one.
   */
  abstract start(earlier: Choice | undefined): Choice;
  abstract controls(choice: Choice): Content;

  /** Shows a message and returns false if something is wrong with the choice. */
  check(_choice: Choice): boolean {
    return true;
  }

  acceptLabel(): string {
    return getText("globalBtnAccept");
  }

  cancel(): void {
    PubSubService.publish("routeBack");
  }

  get choice(): Choice {
    this.#choice ??= { value: this.start(this.#getEarlier()) };
    return this.#choice.value;
  }

  protected override pending(): unknown {
    return this.choice;
  }

  choose(value: Choice): void {
    this.#choice = { value };
    this.render();
  }

  #getEarlier(): Choice | undefined {
    const part = this.isTrigger ? this.rule.get("triggerDevice") : this.earlierAction;
    if (!part || !isMadeBy(this.options.type, part)) return undefined;
    return (this.kind() as Holder<Choice, RulePart>).read(part, this.device);
  }

  override template(): Markup {
    return html`<div class="stack">
      ${deviceHead(this.device)} ${this.controls(this.choice)} ${this.buttons()}
    </div>`;
  }

  buttons(): Content {
    return acceptButtons(this.acceptLabel(), {
      cancel: () => this.cancel(),
      accept: () => this.accept(),
    });
  }

  accept(): void {
    const { choice } = this;
    if (this.check(choice) && this.put(choice)) goToEditor(this.rule);
  }

  /**
   * Puts the choice into the rule. If the hub doesn't know the device any more, shows a message and
   * returns false.
   */
  put(choice: Choice): boolean {
    const part = this.kind().make(this.device, choice);
    if (!part) showMessage(texts.rules.popups.unableEditRule);
    else if (this.isTrigger) this.rule.setTriggerDevice(part as AnyDeviceTrigger);
    else this.putAction(part as RuleAction);
    return part !== undefined;
  }

  protected putAction(action: RuleAction): void {
    this.rule.putAction(action, this.earlierAction);
  }
}

function deviceHead(device: Device): Content {
  const { icon, name, kind } = deviceFace(device);
  return list([listRow({ picture: icon, title: name, subtitle: kind, still: true })]);
}
