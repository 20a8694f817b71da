/*
 * Lists the kinds of trigger that getPossibleTriggers finds for the rule. Each row is a link that
 * carries the kind's code in its address, so the rule itself isn't changed here.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { emptyList, listRow, recordList } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { getPossibleTriggers } from "@/services/rules/triggers_manager";
import { RuleStep } from "./rule_step";

/** Lets the user choose what kind of event of a device starts the rule. */
export default class TriggerDevices extends RuleStep {
  override template(): Markup {
    const kinds = getPossibleTriggers(this.rule);
    // Without any kinds, a notice takes the place of the list.
    if (!kinds.length)
      return html`${emptyList({ icon: "devices", title: getText("rulesNoDevices") })}`;
    return recordList(
      kinds,
      ({ code }) => code,
      ({ code, name, icon }) =>
        listRow({
          icon,
          title: texts.rules.newEventTypes[name],
          href: this.at(`triggers/devices/${code}`),
        }),
    );
  }
}
