/*
 * Picks the screens of the rule editor, from the list through triggers, schedules and actions to
 * the details of one device. Most entries go through `ofRule`, which finds the rule by the
 * address's id, and `step`, which fills in what the editor's frames have in common. Type codes in
 * the address, such as b6 or c11, choose a details screen from a table. Where nothing is left to
 * choose, a method changes the rule or skips a page and redirects, which yields no screen. The
 * rule travels from step to step by its id in the address and reaches the screen as an option.
 */
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { redirect } from "@/modules/main/redirect";
import { stepNotes } from "@/modules/main/rules/step_notes";
import {
  type Details,
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
  screenMethod,
} from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Rule } from "@/services/rules/rule";
import type { ScheduleCode } from "@/services/rules/rule_codes";
import { rules } from "@/services/rules/rules";

type RuleScreen = Extract<ScreenName, `rules/${string}`>;

/** The screen for the details of a trigger (b) or an action (c). Codes without one have none. */
const detailScreens: Record<string, RuleScreen | undefined> = {
  b5: "rules/zwave_rules_switch_detail",
  b6: "rules/smart_rules_lock_device_detail",
  b7: "rules/smart_rules_temperature_device_detail",
  b8: "rules/zwave_rules_doorlock_detail",
  b14: "rules/zwave_rules_switch_detail",
  b16: "rules/zwave_rules_garage_door_controller_detail",
  b17: "rules/zwave_rules_locksensor_detail",
  c3: "rules/zwave_rules_thermostat_detail",
  c4: "rules/zwave_rules_switch_detail",
  c5: "rules/zwave_rules_doorlock_detail",
  c6: "rules/zwave_rules_dimmer_detail",
  c9: "rules/smart_rules_siren_detail",
  c10: "rules/zwave_rules_switch_random_detail",
  c11: "rules/zwave_rules_switch_duration_detail",
  c12: "rules/smart_rules_text_message_detail",
  c15: "rules/zwave_rules_ledbulb_detail",
  c16: "rules/zwave_rules_ledbulb_detail",
  c17: "rules/zwave_rules_mimo_output_detail",
  c18: "rules/zwave_rules_mimo_output_detail",
  c21: "rules/zwave_rules_garage_door_controller_detail",
};

/**
 * Both must match, so the right id with another type finds nothing. The address gives them as text
 * while records can hold numbers, hence `sameId` and not `===`.
 */
const findByType = (pkId?: string, type?: string): Device | undefined =>
  devicesManager.find(
    (device) => sameId(device.get("PkId"), pkId) && sameId(device.get("Type"), type),
  );

/**
 * `place` is appended as it is and needs its own leading slash: "/actions/devices" gives
 * rules/<cid>/actions/devices. `ofRule` finds the rule by its cid again on the next visit.
 */
const goTo = (rule: Rule, place = "") => redirect(`rules/${rule.cid}${place}`);

/** For a page of one rule, by its id or by the one that it has in this run. Others lead to the list. */
const ofRule =
  (find: (rule: Rule, visit: Parameters<FindScreen>[0]) => ReturnType<FindScreen>): FindScreen =>
  (visit) => {
    // Looked up once here, so the callbacks can count on a rule that exists.
    const rule = rules.get(visit.params.id ?? "");
    return rule ? find(rule, visit) : redirect("rules");
  };

/** A screen of the editor. */
const step = <Name extends ScreenName>(
  page: string,
  screen: Name,
  options: object = {},
  others: Details<Name> = {},
) =>
  screenMethod<Name>({
    page: `rules:${page}`,
    screen,
    // The cast switches off the check against the screen's constructor. The caller must pass the
    // options that the screen needs; the compiler won't notice a missing one.
    options: () => options as never,
    section: "rules",
    title: "smartRules",
    ...others,
  });

/**
 * Without `as const` the animation would widen to string and no longer fit `Details`.
 */
const triggerKind = { animation: "fade", section: "rules_trigger_detail" } as const;

/**
 * The keys are the sections of the address. An unknown one gives undefined through the optional
 * call, and the present screen stays.
 */
const triggerKinds: Record<string, (rule: Rule) => ScreenMethod> = {
  // The title is set after the spread because `Details` leaves it out, so `step` can't take
  // another one.
  schedule: (rule) => ({
    ...step("triggerDetail", "rules/trigger_schedule", { rule }, triggerKind),
    title: "scheduledTrigger",
  }),
  "arm-modes": (rule) => step("triggerDetail", "rules/trigger_armmodes", { rule }, triggerKind),
  devices: (rule) => step("triggerDetail", "rules/trigger_devices", { rule }, triggerKind),
};

/**
 * One screen edits the schedules a1 to a4; the code tells it which of them is meant.
 */
const scheduleEditor = (code: ScheduleCode) =>
  ofRule((rule) => step("selectSchedule", "rules/older_schedule", { rule, code }));

/** An action that has nothing to choose goes straight into the rule. */
const addAction = (name: "phoneAlarmAction" | "allSirensAction") =>
  ofRule(async (rule, { ended }) => {
    const actions = await import("@/services/rules/kinds/without_device");
    // The visitor may have gone elsewhere while the module was loading. Without this check the
    // rule would still get the action and the redirect would pull them back. It has to stay
    // between the import and the change.
    if (ended.aborted) return undefined;
    actions.addOnlyAction(rule, actions[name]);
    return goTo(rule);
  });

/** The editor of smart rules. */
export const rulesScreens = {
  activateRules: {
    ...step("", "rules/smart_rules"),
    page: "rules",
    animation: "fade",
    force: true,
    toplevel: true,
    backLink: kept,
  },
  ruleDetails: ofRule((rule, { cameFrom }) =>
    step(
      "details",
      "rules/smart_rules_details",
      { rule },
      {
        animation: "fade",
        section: "rules_details",
        backLink: cameFrom?.includes("rule") && "rules",
      },
    ),
  ),
  createRule: step("addName", "rules/smart_rules_add_name", undefined, {
    animation: "fade",
    section: "rules_add_name",
    backLink: "rules",
  }),
  activateSelectRuleTrigger: ofRule((rule) => ({
    ...step("triggerDetail", "rules/select_rule_trigger", { rule }, triggerKind),
    title: "triggerType",
  })),
  ruleSelectTrigger: ofRule((rule, { params: { section = "" } }) => {
    if (section !== "tap") return triggerKinds[section]?.(rule);
    // A "tap" has no details to choose, so the trigger is set at once. This comes before the
    // redirect, so the rule's page finds it in place.
    rule.setTriggerArmMode({ TypeId: 5 });
    return goTo(rule);
  }),
  ruleChangeTrigger: ofRule((rule, { params: { section } }) =>
    triggerKinds[section === "arm-modes" ? section : "devices"]?.(rule),
  ),
  ruleSelectDeviceTrigger: ofRule((rule, { params: { filter: type } }) =>
    step("selectDevice", "rules/smart_rules_select_device", { type, rule }),
  ),
  ruleConfigDeviceTrigger: ofRule((rule, { params: { filter: type = "", deviceid = "" } }) => {
    const screen = detailScreens[type];
    const model = devicesManager.get(deviceid);
    // A code without a screen and a device that is gone both lead back to the rule's page, as
    // there is nothing to configure.
    if (!screen || !model) return goTo(rule);
    const section = "rules_device_detail";
    return step("configDeviceTrigger", screen, { rule, type, model }, { section });
  }),
  ruleSelectDaySpecific: scheduleEditor("a1"),
  ruleSelectDayRange: scheduleEditor("a2"),
  ruleSelectWeekSpecific: scheduleEditor("a3"),
  ruleSelectWeekRange: scheduleEditor("a4"),
  ruleSelectWeekdays: ofRule((rule, { params: { section } }) =>
    step(
      "weekDaysList",
      "rules/weekdays_list",
      { rule, section },
      { section: "rules_trigger_weekdays" },
    ),
  ),
  ruleSelectActions: ofRule((rule) => ({
    ...step("selectActions", "rules/choose_action_type", { rule }),
    title: "actionsType",
  })),
  ruleSelectActionsSection: ofRule((rule, { params: { section } }) =>
    step(
      "selectActions",
      section === "arm-modes" ? "rules/action_armmodes" : "rules/action_devices",
      { rule },
    ),
  ),
  ruleSelectDeviceAction: ofRule(async (rule, { params: { filter: type = "" }, ended }) => {
    // Only these two codes may skip the list of devices; for the others the import isn't needed
    // and the list opens directly.
    if (type === "c17" || type === "c18") {
      const { getDeviceTypeCodes } = await import("@/services/rules/actions_manager");
      if (ended.aborted) return undefined;
      // The devices are asked for under c17 even when the address says c18. Taking two entries is
      // enough to tell one device from several.
      const [only, another] = getDeviceTypeCodes(rule, "c17");
      // With a single device there is nothing to choose, so its details open at once. With none or
      // several the list is shown.
      if (only && !another) {
        // The order is that of the details address: first the PkId, then the type, which
        // `findByType` compares there.
        const place = `${only.get("PkId")}/${codes.deviceTypes.ZWave}`;
        return goTo(rule, `/actions/devices/${type}/${place}`);
      }
    }
    return step("selectDeviceActions", "rules/smart_rules_select_action_device", { type, rule });
  }),
  ruleSendMessageAction: ofRule((rule) =>
    step("configDeviceAction", "rules/smart_rules_text_message_detail", { rule, type: "c12" }),
  ),
  ruleIPDCameraAction: ofRule((rule) =>
    step("configDeviceAction", "rules/smart_rules_ipd_camera_details", { rule, type: "c8" }),
  ),
  rulePhoneAlarmAction: addAction("phoneAlarmAction"),
  ruleStartAllSirensAction: addAction("allSirensAction"),
  ruleConfigDeviceAction: ofRule((rule, { params }) => {
    const { filter: type = "", deviceid, deviceType } = params;
    const model = findByType(deviceid, deviceType);
    // The table can't tell devices apart, and c11 has a screen of its own for dimmers. So a dimmer
    // gets the dimmer_duration screen for c11, while a switch gets the table's switch_duration.
    const isDimmer = model?.get("subType") === codes.subdeviceTypes.ZWaveDimmer;
    const screen =
      type === "c11" && isDimmer ? "rules/zwave_rules_dimmer_duration_detail" : detailScreens[type];
    // Leads to the choice of a device and not to the rule's page, so that another can be picked.
    if (!screen || !model) return goTo(rule, "/actions/devices");
    const section = "rules_device_detail";
    return step("configDeviceAction", screen, { rule, type, model }, { section });
  }),
  ruleConfigDeviceActionLEDBulb: ofRule((rule, { params }) => {
    const { filter, pkId, deviceType } = params;
    // The bulb comes from notes kept for the rule, not from the address. Opened directly, the
    // address finds none and leads to the bulb's details screen first, with the same filter, id
    // and type.
    const bulb = stepNotes.get(rule)?.bulb;
    // Only the bulb's own screen knows what the colour is for.
    if (!bulb) return goTo(rule, `/actions/devices/${filter}/${pkId}/${deviceType}`);
    const section = "rules_device_detail";
    return step("configDeviceActionLEDBulb", "rules/bulb_colours", { rule, bulb }, { section });
  }),
} satisfies ScreenMethods;
