/*
 * Lists the kinds of device action that are possible for the rule, or a notice if there are none.
 * The rule isn't changed here: each row only links to the address of its kind, where the next step
 * is chosen.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { emptyList, listRow, recordList } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { getPossibleActions } from "@/services/rules/actions_manager";
import { RuleStep } from "./rule_step";

/** Lets the user choose the kind of action that a device or a phone carries out. */
export default class ActionDevices extends RuleStep {
  override template(): Markup {
    const { deviceTypes } = getPossibleActions(this.rule);
    if (!deviceTypes.length) {
      return html`${emptyList({ icon: "devices", title: getText("rulesNoDevices") })}`;
    }
    // A kind with the code "c17" links to "actions/devices/c17". The mere presence of the key
    // "isSelfEvident", whatever its value, leaves out the subtitle.
    return recordList(
      deviceTypes,
      ({ code }) => code,
      (kind) =>
        listRow({
          icon: kind.icon,
          title: texts.rules.newEventTypes[kind.name],
          subtitle:
            "isSelfEvident" in kind ? undefined : texts.rules.newTypeNameDescription[kind.code],
          href: this.at(`actions/devices/${kind.code}`),
        }),
    );
  }
}
