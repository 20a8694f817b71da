/*
 * Shows the kinds of trigger that the rule can still get, as rows that lead to the next step. The
 * table below is narrowed by what the rule allows and by what the panel supports, and each
 * remaining row becomes a link or, where only schedules are permitted, a locked row that explains
 * the limit.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { icon, list, listRow } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { getAvailableSections } from "@/services/rules/triggers_manager";
import { isScheduleOnly } from "./permission";
import { RuleStep } from "./rule_step";

/**
 * The order here is the order on the screen. `name` is matched with the available sections and
 * also ends the address of the next step, so it can't be changed on its own.
 */
const sections = [
  { name: "schedule", label: "schedule", icon: "icon-ic_day_defined" },
  { name: "arm-modes", label: "securityMode", icon: "icon-ic_armaway" },
  { name: "devices", label: "events", icon: "devices" },
  { name: "tap", label: "tap", icon: "icon-ic_tap_action" },
] as const;

/** Lets the user choose what kind of trigger starts the rule. */
export default class TriggerKinds extends RuleStep {
  override template(): Markup {
    const available = getAvailableSections(this.rule);
    // Concerns only the "tap" row, which needs the panel's support as well as being available for
    // the rule.
    const canTap = panelCapabilitiesService.isStartAllSirensDimmerTriggerMIMOPowerStripSupport();
    return html`${list(
      sections
        .filter(({ name }) => available.includes(name) && (name !== "tap" || canTap))
        .map(({ name, label, icon: picture }) =>
          listRow({
            title: getText(label),
            icon: picture,
            ...(name !== "schedule" && isScheduleOnly()
              ? {
                  class: "is-disabled",
                  signs: icon("lock"),
                  onTap: () => displayFeaturesLimitationsMessage(),
                }
              : { href: this.at(`triggers/${name}`), chevron: name !== "tap" }),
          }),
        ),
    )}`;
  }
}
