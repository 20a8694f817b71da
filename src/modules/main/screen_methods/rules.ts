import type { AnyView } from "@/base/view";
import {
  actionsManager,
  armModes,
  type Rule,
  RuleAction,
  RuleTrigger,
  rules,
  rulesManager,
  rulesSchedules,
} from "@/common/neighbours";
import { sameId } from "@/lib/ids";
import type { Params } from "@/lib/screen_router";
import { redirect } from "@/modules/main/redirect";
import {
  type Details,
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
} from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import { codes } from "@/services/codes";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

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
  c7: "rules/smart_rules_ip_camera_detail",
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

const findRule = ({ id }: Params): Rule | undefined => rules.get(id ?? "");
const model = (params: Params) => ({ model: findRule(params) });

const findByType = (pkId?: string, type?: string): Device | undefined =>
  devicesManager.find(
    (device) => sameId(device.get("PkId"), pkId) && sameId(device.get("Type"), type),
  );

function goTo(rule: Rule | undefined, place = ""): undefined {
  location.hash = rule ? `rules/${rule.cid}${place}` : "rules";
}

/** A screen of the editor. */
const step = (
  page: string,
  screen: ScreenName,
  options: ScreenMethod["options"],
  others: Details = {},
): ScreenMethod => ({
  page: `rules:${page}`,
  screen,
  options,
  section: "rules",
  title: "smartRules",
  ...others,
});

const triggerKind = { animation: "fade", section: "rules_trigger_detail" } as const;

const triggerKinds: Record<string, ScreenMethod> = {
  schedule: {
    ...step(
      "triggerDetail",
      "rules/trigger_schedule",
      (params) => ({ ...model(params), collection: rulesSchedules }),
      triggerKind,
    ),
    title: "scheduledTrigger",
  },
  "arm-modes": step(
    "triggerDetail",
    "rules/trigger_armmodes",
    (params) => ({ ...model(params), collection: armModes }),
    triggerKind,
  ),
  devices: step("triggerDetail", "rules/trigger_devices", model, triggerKind),
};

/** Puts an action that has nothing to choose into the rule, in place of an earlier one. */
const addAction =
  (type: "c14" | "c19", config: object): FindScreen =>
  ({ params }) => {
    const rule = findRule(params);
    if (!rule) return redirect("rules");
    const actions = rule.get("actions");
    actions.remove(actions.where({ type }));
    actions.add(new RuleAction({ type, typeName: actionsManager.getTypeName(type), config }));
    return goTo(rule);
  };

/** The editor of smart rules. */
export const rulesScreens = {
  activateRules: step("", "rules/smart_rules", () => ({ collection: rules }), {
    page: "rules",
    animation: "fade",
    force: true,
    toplevel: true,
    backLink: kept,
  }),
  ruleDetails: ({ params, cameFrom }) => {
    const rule = findRule(params);
    if (rule && !rule.isNew()) rulesManager.cloneRule(rule);
    return step("details", "rules/smart_rules_details", model, {
      animation: "fade",
      section: "rules_details",
      backLink: cameFrom?.includes("rule") && "rules",
    });
  },
  createRule: step("addName", "rules/smart_rules_add_name", undefined, {
    animation: "fade",
    section: "rules_add_name",
    backLink: "rules",
  }),
  activateSelectRuleTrigger: {
    ...step("triggerDetail", "rules/select_rule_trigger", model, triggerKind),
    title: "triggerType",
  },
  ruleSelectTrigger: ({ params }) => {
    if (params.section !== "tap") return triggerKinds[params.section ?? ""];
    const rule = findRule(params);
    if (!rule) return redirect("rules");
    rule.setTriggerArmMode(new RuleTrigger({ code: "b4", type: "b4" }));
    return goTo(rule);
  },
  ruleChangeTrigger: step("triggerDetail", "rules/smart_rules_change_trigger", model, {
    ...triggerKind,
    shown: (screen, { section }) =>
      (screen as AnyView & { setSection?(section?: string): void }).setSection?.(section),
  }),
  ruleSelectDeviceTrigger: step("selectDevice", "rules/smart_rules_select_device", (params) => ({
    type: params.filter,
    rule: findRule(params),
  })),
  ruleConfigDeviceTrigger: ({ params: { filter = "", deviceid = "" } }) => {
    const screen = detailScreens[filter];
    const device = devicesManager.get(deviceid);
    const options = (params: Params) => ({ rule: findRule(params), type: filter, model: device });
    const section = "rules_device_detail";
    return screen && step("configDeviceTrigger", screen, options, { section });
  },
  ruleSelectDaySpecific: step("selectSchedule", "rules/specific_schedule", model),
  ruleSelectDayRange: step("selectSchedule", "rules/range_schedule", model),
  ruleSelectWeekSpecific: step("selectSchedule", "rules/week_specific_schedule", model),
  ruleSelectWeekRange: step("selectSchedule", "rules/week_range_schedule", model),
  ruleSelectWeekdays: step(
    "weekDaysList",
    "rules/weekdays_list",
    (params) => ({ ...model(params), section: params.section }),
    { section: "rules_trigger_weekdays" },
  ),
  ruleSelectActions: {
    ...step("selectActions", "rules/choose_action_type", model),
    title: "actionsType",
  },
  ruleSelectActionsSection: ({ params }) => {
    const possible = actionsManager.getPossibleActions(findRule(params));
    const [screen, collection] =
      params.section === "arm-modes"
        ? (["rules/action_armmodes", possible.armModes] as const)
        : (["rules/action_devices", possible.deviceTypes] as const);
    return step("selectActions", screen, (asked) => ({ ...model(asked), collection }));
  },
  ruleSelectDeviceAction: ({ params }) => {
    const { id, filter = "" } = params;
    const rule = findRule(params);
    if (filter === "c17" || filter === "c18") {
      const [only, another] = actionsManager.getDeviceTypeCodes(rule, filter);
      if (only && !another) {
        const place = `${only.get("PkId")}/${codes.deviceTypes.ZWave}`;
        location.hash = `rules/${id}/actions/devices/${filter}/${place}`;
        return undefined;
      }
    }
    return step("selectDeviceActions", "rules/smart_rules_select_action_device", () => ({
      type: filter,
      rule,
    }));
  },
  ruleSendMessageAction: step(
    "configDeviceAction",
    "rules/smart_rules_text_message_detail",
    (params) => ({ rule: findRule(params), type: "c12" }),
  ),
  ruleIPDCameraAction: step(
    "configDeviceAction",
    "rules/smart_rules_ipd_camera_details",
    (params) => ({ rule: findRule(params), type: "c8" }),
  ),
  rulePhoneAlarmAction: addAction("c14", { operation: 0, text: "" }),
  ruleStartAllSirensAction: addAction("c19", {
    action: 2,
    actionParameters: 0,
    DeviceId: codes.ruleSystemStates.Alarm,
    DeviceType: codes.deviceTypes.Siren,
  }),
  ruleConfigDeviceAction: ({ params }) => {
    const { filter = "", deviceid, deviceType } = params;
    const rule = findRule(params);
    const device = findByType(deviceid, deviceType);
    const isDimmer = device?.get("subType") === codes.subdeviceTypes.ZWaveDimmer;
    const screen =
      filter === "c11" && isDimmer
        ? "rules/zwave_rules_dimmer_duration_detail"
        : detailScreens[filter];
    if (!screen) return goTo(rule, "/actions/devices");
    return step("configDeviceAction", screen, () => ({ rule, type: filter, model: device }), {
      section: "rules_device_detail",
    });
  },
  ruleConfigDeviceActionLEDBulb: ({ params }) => {
    const { filter = "", pkId, deviceType } = params;
    const rule = findRule(params);
    if (!detailScreens[filter]) return goTo(rule, "/actions/devices");
    const options = () => ({ rule, type: filter, model: findByType(pkId, deviceType) });
    return step("configDeviceActionLEDBulb", "zwave_ledbulb_detail", options, {
      section: "rules_device_detail",
    });
  },
} satisfies ScreenMethods;
