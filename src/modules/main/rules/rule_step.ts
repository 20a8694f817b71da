import { View } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Rule } from "@/services/rules/rule";
import { guardRule } from "./leaving";

export interface StepOptions extends ScreenOptions {
  rule: Rule;
}

/** A screen between a rule's editor and its triggers and actions. Only the editor saves the rule. */
export abstract class RuleStep<Options extends StepOptions = StepOptions> extends View<Options> {
  readonly rule: Rule;

  constructor(options: Options) {
    super(options);
    this.rule = options.rule;
    this.listenTo(devicesManager, "add remove reset", this.renderSoon);
  }

  override onShow(): void {
    guardRule(this, this.rule, {
      isInside: true,
      before: this.before(),
      pending: () => this.pending(),
      isFormEdited: () => this.isFormEdited(),
    });
  }

  /** The step that leads here has something to lose. */
  protected isFormEdited(): boolean {
    return false;
  }

  /** What the rule gets with this screen's "OK", where it has one. */
  protected pending(): unknown {
    return undefined;
  }

  /** What that was when the user came. */
  protected before(): unknown {
    return this.pending();
  }

  /** The address of another step. */
  at(place: string): string {
    return `#rules/${this.rule.cid}/${place}`;
  }
}
