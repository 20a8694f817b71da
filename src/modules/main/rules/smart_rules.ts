/*
 * Draws the list of smart rules and starts the creation of a new one. Events from the rules, the
 * devices, the hub state and the service package schedule a new drawing, and after a drawing the
 * edit mode is adjusted to what the user may still edit. Each row joins the state of a rule with
 * the slots for its deletion, which checks the rule's status first. If a saved name was handed
 * over, the matching row is marked and scrolled into view once.
 */
import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { ListEditing } from "@/common/list_editing";
import { button, recordList, waiting } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isLoadingScreen, type ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { Rule } from "@/services/rules/rule";
import { deleteRule, refreshStatus } from "@/services/rules/rule_commands";
import { rules } from "@/services/rules/rules";
import { canEditRules, tellWhenNotSynced } from "./permission";
import { ruleRow } from "./rule_row";
import { takeSavedName } from "./saved_rule";

const { active, disabled, fail, pending, reloading } = codes.ruleStatus;
const maxRules = 20;

/** The list of the hub's smart rules with their states, and the button for a new one. */
export default class SmartRules extends View<ScreenOptions> {
  readonly #editing = new ListEditing(this, {
    icon: "icon-ic_trash",
    whenBegun: () => Backbone.history.navigate("rules/edit"),
    // Editing also ends when the last rule is removed. If another screen is loading by then, its
    // address has to stay.
    whenDone: () => {
      if (!isLoadingScreen()) Backbone.history.navigate("rules", { replace: true });
    },
  });

  /**
   * Taken once when the view is built, so the mark stays on the same name through later redraws.
   */
  readonly #savedName = takeSavedName();
  #isSavedInView = false;

  constructor(options: ScreenOptions) {
    super({ ...options, noBinding: true });
    for (const source of [rules, devicesManager, hubState, panelServicePackage]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override onShow(): void {
    tellWhenNotSynced();
    this.#showSaved();
  }

  override template(): Markup {
    if (!devicesManager.isKnown()) return waiting();
    const { new: label } = texts.rules.newRule;
    const canAdd = canEditRules() && !this.#editing.isOn;
    return html`<div class="stack">
      ${canAdd ? button(label, { icon: "add", wide: true, onTap: create }) : nothing}
      ${
        rules.length
          ? recordList(
              rules.filter((rule) => !rule.isNew()),
              ({ cid }) => cid,
              (rule) =>
                ruleRow(rule, {
                  ...this.#beside(rule),
                  isSaved: Boolean(this.#savedName) && rule.get("name") === this.#savedName,
                  refresh: canEditRules() && refresh,
                }),
              getText("smartRules"),
            )
          : nothing
      }
    </div>`;
  }

  override onRender(): void {
    const canEdit = canEditRules() && rules.length > 0;
    // Edit mode can't outlast the last rule or the right to edit, so it is closed here instead of
    // only being withdrawn.
    if (!canEdit && this.#editing.isOn) this.#editing.end();
    else this.#editing.follow(canEdit);
    this.#showSaved();
  }

  /**
   * Scrolls to the rule that was just saved. New rules are the last ones, and some appear only
   * after the next poll.
   */
  #showSaved(): void {
    // Both `onShow` and `onRender` come here. A view outside the page has no positions to measure,
    // and once the row has been shown, later redraws must not pull the user back to it.
    if (!this.#savedName || !this.el.isConnected || this.#isSavedInView) return;
    const row = this.find(".is-lit");
    if (!row) {
      // Rows further down are drawn a moment later.
      if (this.find("li:empty")) this.after(0, () => this.#showSaved());
      return;
    }
    this.#isSavedInView = true;
    const [place, page] = [row, this.el].map((el) => el.getBoundingClientRect());
    // Puts the row in the middle of the page. With a row 60 high at 900 and a page 600 high at
    // 100, it scrolls by 900 - 100 - 270 = 530, and the row ends up at 370, with 270 free above
    // and below.
    if (place && page) this.el.scrollTop += place.top - page.top - (page.height - place.height) / 2;
  }

  #beside(rule: Rule) {
    // A rule without a status counts as pending, so it gets no `remove` callback.
    const status = rule.get("Status") ?? pending;
    const isSettled = status !== pending && status !== reloading;
    return this.#editing.slots({
      key: rule.cid,
      name: rule.get("name") ?? "",
      remove: isSettled ? () => this.#remove(rule) : undefined,
      mayRemove: () => {
        const canBeDeleted = status === active || status === disabled;
        if (!canBeDeleted) showMessage(texts.popoupCanBeDelete);
        return canBeDeleted;
      },
    });
  }

  #remove(rule: Rule): void {
    const hasFailed = rule.get("LastPanelStatusResponse")?.Status === fail;
    if (rule.isRunning() && !hasFailed) showMessage(texts.rules.popups.deleteRuleActionFailed);
    else void deleteRule(rule);
  }
}

const refresh = (rule: Rule) => void refreshStatus(rule);

function create(): void {
  if (rules.length >= maxRules) {
    showMessage(texts.rules.popups.maxRuleNumber);
    return;
  }
  const rule = new Rule({ name: "", uiState: "new" });
  // Silent, since an "add" event would redraw this list just before it is left, and the list
  // leaves new rules out anyway.
  rules.add(rule, { silent: true });
  location.hash = `rules/${rule.cid}`;
}
