/*
 * Maps each address of the rule editor to a screen, a redirect or a change of the rule. Most
 * entries go through one wrapper that finds the rule first and hands it to the screen as an
 * option. Choices that need no input are applied to the rule at once and followed by a redirect.
 * Screens are imported only when they are opened. The tables are merged at the end, and their
 * order counts, because the first pattern that fits is used.
 */
import type { AnyView } from "@/base/view";
import { codes } from "@/codes";
import type { PlainTextKey } from "@/i18n/text_types";
import { sameId } from "@/lib/ids";
import type { LoadScreen } from "@/lib/screen_router";
import {
  type Addresses,
  type Arrival,
  type FindScreen,
  redirect,
  screen,
} from "@/modules/main/screen";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import type { ScheduleCode } from "@/services/rules/rules_schedules";
import { detailScreen } from "./detail_screens";
import type { StepOptions } from "./rule_step";
import { stepNotes } from "./step_notes";

const title = "smartRules";

/**
 * The place is appended directly to the cid, so it has to begin with a slash, as in
 * "/actions/devices".
 */
const goTo = (rule: Rule, place = "") => redirect(`rules/${rule.cid}${place}`);

/**
 * Finds the rule of an address by its id or its `cid`. If there is none, the address leads to the
 * list of rules.
 */
const ofRule =
  (find: (rule: Rule, arrival: Arrival) => ReturnType<FindScreen>): FindScreen =>
  (arrival) => {
    // Looked up anew on each arrival, so a link to a rule that is no longer there ends at the
    // list.
    const rule = rules.get(arrival.params.id ?? "");
    return rule ? find(rule, arrival) : redirect("rules");
  };

/**
 * What differs between simple steps. The screen's constructor has to manage with the rule alone,
 * since nothing else is passed to it.
 */
interface Step {
  load: LoadScreen<new (options: StepOptions) => AnyView>;
  title: PlainTextKey;
  animation?: "fade";
}

/** A screen that the editor opens and that needs only the rule. */
const step = (row: Step) => ofRule((rule) => screen({ options: () => ({ rule }), ...row }));

/**
 * Keyed by the section in the address. A section without an entry gives undefined, and no screen
 * opens.
 */
const triggerEditors: Partial<Record<string, FindScreen>> = {
  schedule: step({
    load: () => import("./trigger_schedule"),
    title: "scheduledTrigger",
    animation: "fade",
  }),
  "arm-modes": step({ load: () => import("./trigger_armmodes"), title, animation: "fade" }),
  devices: step({ load: () => import("./trigger_devices"), title, animation: "fade" }),
};

/**
 * Four addresses share this one screen, and the code, "a1" to "a4", tells it which schedule to
 * edit.
 */
const olderSchedule = (code: ScheduleCode) =>
  ofRule((rule) =>
    screen({ load: () => import("./older_schedule"), options: () => ({ rule, code }), title }),
  );

/**
 * "triggers/select" has to stand before "triggers/:section". Otherwise "select" would be taken for
 * a section, which has no editor, and nothing would open.
 */
const triggers: Addresses = {
  "rules/:id/triggers/select": step({
    load: () => import("./select_rule_trigger"),
    title: "triggerType",
    animation: "fade",
  }),
  "rules/:id/triggers/:section": ofRule((rule, arrival) => {
    const { section = "" } = arrival.params;
    // Other sections are passed on with the whole arrival, because the editor's entry finds the
    // rule from it again.
    if (section !== "tap") return triggerEditors[section]?.(arrival);
    // A tap trigger has nothing to set up, so it is stored right away and the user returns to the
    // rule.
    rule.setTriggerArmMode({ TypeId: codes.triggerTypes.UserActionTrigger });
    return goTo(rule);
  }),
  "rules/:id/triggers/change/:section": (arrival) =>
    triggerEditors[arrival.params.section === "arm-modes" ? "arm-modes" : "devices"]?.(arrival),
  "rules/:id/triggers/devices/:type": ofRule((rule, { params: { type = "" } }) =>
    screen({
      load: () => import("./smart_rules_select_device"),
      options: () => ({ rule, type }),
      title,
    }),
  ),
  "rules/:id/triggers/devices/:type/:device": ofRule((rule, { params }) => {
    const { type = "", device = "" } = params;
    // If no detail screen fits the type and the device, the user goes back to the rule.
    return detailScreen({ rule, type, model: devicesManager.get(device) }) ?? goTo(rule);
  }),
  "rules/:id/triggers/schedule/day-specific": olderSchedule("a1"),
  "rules/:id/triggers/schedule/day-range": olderSchedule("a2"),
  "rules/:id/triggers/schedule/week-specific": olderSchedule("a3"),
  "rules/:id/triggers/schedule/week-range": olderSchedule("a4"),
  "rules/:id/triggers/schedule/:section/weekdays": ofRule((rule, { params: { section = "" } }) =>
    screen({
      load: () => import("./weekdays_list"),
      options: () => ({ rule, section }),
      title,
    }),
  ),
};

/** Adds an action to the rule without a screen, since there is nothing to choose. */
const addAction = (name: "phoneAlarmAction" | "allSirensAction") =>
  ofRule(async (rule, { ended }) => {
    const { addOnlyAction } = await import("@/services/rules/actions_manager");
    const kinds = await import("@/services/rules/kinds/without_device");
    // The user may have left while the modules were loading. The rule must then stay as it is, and
    // no redirect may follow.
    if (ended.aborted) return undefined;
    // Visiting the address again doesn't give the rule a second action of this kind.
    addOnlyAction(rule, kinds[name].make());
    return goTo(rule);
  });

/**
 * The entries for "c12", "c14", "c19" and "c8" have to stay above "actions/devices/:type", which
 * fits them too and would open the general device list instead.
 */
const actions: Addresses = {
  "rules/:id/actions": step({
    load: () => import("./choose_action_type"),
    title: "actionsType",
  }),
  "rules/:id/actions/arm-modes": step({ load: () => import("./action_armmodes"), title }),
  "rules/:id/actions/:section": step({ load: () => import("./action_devices"), title }),
  "rules/:id/actions/devices/c12": step({
    load: () => import("./smart_rules_text_message_detail"),
    title,
  }),
  "rules/:id/actions/devices/c14": addAction("phoneAlarmAction"),
  "rules/:id/actions/devices/c19": addAction("allSirensAction"),
  "rules/:id/actions/devices/c8(/:device)": step({
    load: () => import("./smart_rules_ipd_camera_details"),
    title,
  }),
  "rules/:id/actions/devices/:type": ofRule(async (rule, { params: { type = "" }, ended }) => {
    // These two kinds skip the list if there is just one device to choose. Both look for it under
    // "c17", but the redirect keeps the type from the address.
    if (type === "c17" || type === "c18") {
      const { getDeviceTypeCodes } = await import("@/services/rules/actions_manager");
      // Checked after the import, since a redirect now would take the user away from a screen
      // opened in the meantime.
      if (ended.aborted) return undefined;
      // Two places are enough to tell one device from several. A single one with the PkId 8 leads
      // to "/actions/devices/c17/8/116"; none or several leave the second condition unmet, and the
      // list opens.
      const [only, another] = getDeviceTypeCodes(rule, "c17");
      if (only && !another) {
        const place = `${only.get("PkId")}/${codes.deviceTypes.ZWave}`;
        return goTo(rule, `/actions/devices/${type}/${place}`);
      }
    }
    return screen({
      load: () => import("./smart_rules_select_action_device"),
      options: () => ({ rule, type }),
      title,
    });
  }),
  "rules/:id/actions(/:at)/devices/:type/:device/:deviceType": ofRule((rule, { params }) => {
    const { type = "", device, deviceType } = params;
    // Both the id and the type from the address have to match. If no device does, the model is
    // undefined and the fallback below leads to the kinds of action.
    const model = devicesManager.find(
      (each) => sameId(each.get("PkId"), device) && sameId(each.get("Type"), deviceType),
    );
    return detailScreen({ rule, type, model }) ?? goTo(rule, "/actions/devices");
  }),
  "rules/:id/actions(/:at)/devices/:type/:device/:deviceType/:bulb": ofRule((rule, { params }) => {
    const { type, device, deviceType } = params;
    // The notes are kept per rule outside the address, so an address opened directly may find
    // none.
    const bulb = stepNotes.get(rule)?.bulb;
    // Without a draft from the bulb's own screen, that screen has to come first.
    if (!bulb) return goTo(rule, `/actions/devices/${type}/${device}/${deviceType}`);
    return screen({
      load: () => import("./bulb_colours"),
      options: () => ({ rule, bulb }),
      title,
    });
  }),
};

/**
 * The back target of "rules/:id" is the list only if the previous address contains "rule", which
 * includes the steps of the editor. Coming from "favorites", it is false.
 */
export const rulesAddresses: Addresses = {
  rules: screen({
    load: () => import("./smart_rules"),
    title,
    toplevel: true,
    animation: "fade",
    force: true,
  }),
  // Stands before "rules/:id", since the first pattern that fits is used.
  "rules/create": screen({
    load: () => import("./smart_rules_add_name"),
    title,
    back: "rules",
    animation: "fade",
  }),
  "rules/:id": ofRule((rule, { cameFrom }) =>
    screen({
      load: () => import("./smart_rules_details"),
      options: () => ({ rule }),
      title,
      back: cameFrom?.includes("rule") && "rules",
      animation: "fade",
    }),
  ),
  ...triggers,
  ...actions,
};
