import type { AnyView } from "@/base/view";
import { codes } from "@/codes";
import type { LoadScreen } from "@/lib/screen_router";
import { type FramedScreen, screen } from "@/modules/main/screen";
import type { Device } from "@/services/devices/device";
import type { actions, deviceTriggers } from "@/services/rules/kinds";
import type { Rule } from "@/services/rules/rule";
import type { DetailOptions } from "./detail_screen";

type Load = LoadScreen<new (options: DetailOptions) => AnyView>;
type Kind = (typeof deviceTriggers | typeof actions)[number];

/**
 * The detail screens, by the code of the trigger (b) or the action (c). Kinds with nothing to
 * choose have none.
 */
const details: Partial<Record<string, Load>> = {
  b5: () => import("./zwave_rules_switch_detail"),
  b6: () => import("./smart_rules_lock_device_detail"),
  b7: () => import("./smart_rules_temperature_device_detail"),
  b8: () => import("./zwave_rules_doorlock_detail"),
  b14: () => import("./zwave_rules_switch_detail"),
  b16: () => import("./zwave_rules_garage_door_controller_detail"),
  b17: () => import("./zwave_rules_locksensor_detail"),
  c3: () => import("./zwave_rules_thermostat_detail"),
  c4: () => import("./zwave_rules_switch_detail"),
  c5: () => import("./zwave_rules_doorlock_detail"),
  c6: () => import("./zwave_rules_dimmer_detail"),
  c9: () => import("./smart_rules_siren_detail"),
  c10: () => import("./zwave_rules_switch_random_detail"),
  c11: () => import("./zwave_rules_switch_duration_detail"),
  c12: () => import("./smart_rules_text_message_detail"),
  c15: () => import("./zwave_rules_ledbulb_detail"),
  c16: () => import("./zwave_rules_ledbulb_detail"),
  c17: () => import("./zwave_rules_mimo_output_detail"),
  c21: () => import("./zwave_rules_garage_door_controller_detail"),
} satisfies Record<Extract<Kind, { read: unknown }>["code"], Load>;

const { ZWaveDimmer } = codes.subdeviceTypes;

interface Detail {
  rule: Rule;
  /** The code of the trigger or the action. */
  type: string;
  model: Device | undefined;
}

/**
 * Returns the detail screen for a trigger or an action of a device, if there is something to
 * choose.
 */
export function detailScreen({ rule, type: asked, model }: Detail): FramedScreen | undefined {
  if (!model) return undefined;
  // "c17" and "c18" both stand for the outputs of modules.
  const type = asked === "c18" ? "c17" : asked;
  const isDimmer = type === "c11" && model.get("subType") === ZWaveDimmer;
  const load = isDimmer ? () => import("./zwave_rules_dimmer_duration_detail") : details[type];
  return load && screen({ load, options: () => ({ rule, type, model }), title: "smartRules" });
}
