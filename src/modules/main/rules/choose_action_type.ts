/*
 * Offers the first choice when an action is added to a rule, as links to the two lists that
 * follow. The rule is only read here, to decide whether arm modes are offered; the row for devices
 * is there in either case.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { list, listRow } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { getPossibleActions } from "@/services/rules/actions_manager";
import { RuleStep } from "./rule_step";

/** Lets the user choose between an arm mode and an action of a device. */
export default class ActionKinds extends RuleStep {
  override template(): Markup {
    const armModes = listRow({
      icon: "icon-ic_armaway",
      title: getText("armModes"),
      href: this.at("actions/arm-modes"),
    });
    const devices = listRow({
      icon: "devices",
      title: getText("devices"),
      href: this.at("actions/devices"),
    });
    // The row disappears only if the arm modes are absent. An empty array counts as true and would
    // still show it.
    return html`${list([...(getPossibleActions(this.rule).armModes ? [armModes] : []), devices])}`;
  }
}
