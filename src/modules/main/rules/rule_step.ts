import { View } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Rule } from "@/services/rules/rule";
import { guardRule } from "./leaving";

export interface StepOptions extends ScreenOptions {
  rule: Rule;
}

/**
 * A screen that the rule's editor opens for a trigger or an action. Only the editor saves the rule.
 */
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

  /** Whether the screen that led here has changes that aren't in the rule yet. */
  protected isFormEdited(): boolean {
    return false;
  }

  /**
   * Returns what the rule gets when the user accepts this screen. Undefined if there is nothing to
   * accept.
   */
  protected pending(): unknown {
    return undefined;
  }

  /** Returns what `pending` was when the user came. */
  protected before(): unknown {
    return this.pending();
  }

  /** The address of another step. */
  at(place: string): string {
    return `#rules/${this.rule.cid}/${place}`;
  }
}
