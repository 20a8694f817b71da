import { isEqual } from "underscore";
import { attemptEach } from "@/base/attempt";
import { Collection } from "@/base/collection";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { sameId, sameText } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { errorManager } from "@/services/requests/error_manager";
import { forHub } from "@/services/session/lifetime";
import type { RuleRecord } from "@/wire/rules";
import { Rule } from "./rule";
import { getDevice } from "./rule_parts";

const refusals = [
  "RuleNotFound",
  "RuleDisabled",
  "RuleRequestEmpty",
  "RuleValidationError",
  "RuleNameIsInUse",
  "RuleStopNotAllowed",
  "RuleUpdateStatusNotAllowed",
  "RuleMaximumZWaveSwitches",
] as const;

/** The hub's smart rules from the last polls, and new ones that aren't saved yet. */
class Rules extends Collection<Rule> {
  start(): void {
    for (const name of refusals) {
      errorManager.registerHandler(codes.errors[name], this, () =>
        showMessage({
          title: getText("popupArmFailedTitle"),
          message: getText(["errors", name]),
          button: getText("popupClose"),
        }),
      );
    }
    window.addEventListener("hashchange", () => this.#giveUpDrafts());
  }

  updateRules(
    records: RuleRecord[],
    { showErrors, overwrite }: { showErrors: boolean; overwrite: boolean },
  ): void {
    if (overwrite) {
      const listed = new Set(attemptEach(records, ({ Id }) => Id));
      this.remove(this.filter((rule) => !rule.isNew() && !listed.has(rule.get("Id") ?? 0)));
    }
    attemptEach(records, (record) => {
      const rule = this.get(record.Id);
      const answer = rule?.get("LastPanelStatusResponse");
      if (rule) rule.follow(record);
      else this.add(Rule.read(record));
      // A full poll repeats failures that the user has been told of.
      const isNews = !overwrite || !isEqual(record.LastPanelStatusResponse, answer);
      if (showErrors && isNews) this.get(record.Id)?.handleStatusResponse();
    });
  }

  removeRules(records: RuleRecord[], { showErrors }: { showErrors: boolean }): void {
    attemptEach(records, (record) => {
      this.remove(this.filter((rule) => sameId(rule.id, record.Id)));
      if (showErrors) Rule.read(record).handleStatusResponse();
    });
  }

  /** Returns what is wrong with a name, as the key of the message in `rules.popups`. */
  validateName(name: string, named?: Rule): "emptyName" | "repeatedName" | undefined {
    if (!name.trim()) return "emptyName";
    const isTaken = this.some((rule) => rule !== named && sameText(rule.get("name"), name));
    return isTaken ? "repeatedName" : undefined;
  }

  /** Whether a rule watches or controls one of the device's endpoints. */
  isDeviceHasRules(device: Device): boolean {
    return this.some((rule) =>
      [rule.get("triggerDevice"), ...rule.getActions()].some((part) =>
        sameId(getDevice(part)?.get("ParentDeviceId"), device.id),
      ),
    );
  }

  /** Drops the unsaved changes of all rules except the one whose pages are open. */
  #giveUpDrafts(): void {
    const [page, id = ""] = location.hash.slice(1).split("/");
    const shown = page === "rules" ? this.get(id) : undefined;
    for (const rule of this.filter((each) => each !== shown && each.isUnsaved())) {
      if (rule.isNew()) this.remove(rule);
      else rule.restore();
    }
  }
}

export const rules = forHub(new Rules());
