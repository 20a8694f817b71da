/*
 * Builds and recognizes the rule parts that need no chosen device: a tap, a change of the arm
 * mode, messages, the phone alarm and all sirens at once. Several kinds share a `TypeId`, so some
 * `is` tests are broad and others look at a second field such as `SystemState`, `Operation` or
 * `Action`. Code that looks up a kind has to take this overlap into account.
 */
import { codes } from "@/codes";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import type { HouseTrigger, HubAction, MessageAction, RuleAction, RuleTrigger } from "@/wire/rules";
import { type AnyAction, type AnyTrigger, everyday, type PlainAction } from "./kind";

const { deviceTypes, ruleSystemStates } = codes;
const { SystemAction, UserNotificationAction, ZolAction } = codes.actionTypes;
const { SysStateTrigger, UserActionTrigger } = codes.triggerTypes;
const { Alarm, standby } = ruleSystemStates;
type ArmMode = keyof typeof ruleSystemStates;

export const tapTrigger: HouseTrigger = { TypeId: UserActionTrigger };

export const armModeTrigger = (mode: ArmMode): HouseTrigger => ({
  TypeId: SysStateTrigger,
  PartitionId: 0,
  SystemState: ruleSystemStates[mode],
});

/**
 * Works for triggers and actions alike. The `in` check comes first because not every part has a
 * `SystemState`, and TypeScript allows the comparison only after it.
 */
const isMode = (state: number) => (part: RuleTrigger | RuleAction) =>
  "SystemState" in part && part.SystemState === state;

type Kind = Pick<AnyTrigger, "code" | "cause" | "is">;

export const armTrigger = {
  code: "b1",
  cause: "arming",
  // Fits every system state, so a trigger for `standby` fits both this kind and `disarmTrigger`,
  // which stands after it in `houseTriggers`.
  is: ({ TypeId }) => TypeId === SysStateTrigger,
} as const satisfies Kind;

export const disarmTrigger = {
  code: "b2",
  cause: "arming",
  is: isMode(standby),
} as const satisfies Kind;

/** The triggers without a device. Their names are the texts in `rules.armModes`. */
export const houseTriggers = [
  armTrigger,
  disarmTrigger,
  { code: "b4", cause: "tap", is: ({ TypeId }) => TypeId === UserActionTrigger },
  { code: "b13", cause: "alarm", is: isMode(Alarm) },
] as const satisfies readonly Kind[];

/**
 * The type excludes "Alarm": a rule can start on that state but can't set it through this
 * function.
 */
export const armModeAction = (mode: Exclude<ArmMode, "Alarm">): HubAction => ({
  TypeId: SystemAction,
  PartitionId: 0,
  SystemState: ruleSystemStates[mode],
});

const follows = ["time", "tap", "garage"] as const;

/**
 * The actions that arm and disarm. They have a screen of their own, with the icons of `armModes`.
 */
export const armActions = [
  {
    code: "c1",
    name: "Arm",
    icon: undefined,
    follows,
    // Also fits the disarming action, which the narrower entry below picks out by its state.
    is: ({ TypeId }) => TypeId === SystemAction,
  },
  { code: "c2", name: "Disarm", icon: undefined, follows, is: isMode(standby) },
] as const satisfies readonly Omit<AnyAction, "devices">[];

export const messageAction = {
  code: "c12",
  isSelfEvident: true,
  name: "send-message",
  icon: "icon-ic_send_message",
  follows: [...everyday, "input"],
  devices: [],
  isOnce: true,
  // The phone alarm has this `TypeId` too, with `Operation` 0 instead of 1, so it fits here as
  // well.
  is: ({ TypeId }) => TypeId === UserNotificationAction,
  /** Puts the text on one line, since the hub takes no line breaks. */
  make: (text) => ({
    TypeId: UserNotificationAction,
    Operation: 1,
    CaptionMessage: text.replace(/\r\n|\n|\r/g, " "),
  }),
  // An action of another type, or one without a caption, reads as an empty text.
  read: (action) => (action.TypeId === UserNotificationAction && action.CaptionMessage) || "",
} satisfies AnyAction & { make(text: string): MessageAction; read(action: RuleAction): string };

export const phoneAlarmAction = {
  code: "c14",
  name: "alarm",
  icon: "icon-ic_mobile_alarm",
  follows: ["time"],
  devices: [],
  isOnce: true,
  // `Operation` separates this from a message, which `messageAction` makes with 1.
  is: (action) => action.TypeId === UserNotificationAction && action.Operation === 0,
  make: () => ({ TypeId: UserNotificationAction, Operation: 0, CaptionMessage: "" }) as const,
} satisfies PlainAction;

/** The `DeviceId` that stands for all sirens. */
const allSirens = 255;

export const allSirensAction = {
  code: "c19",
  name: "StartAllSiren",
  icon: "icon-ic_siren",
  follows: ["motion", "door"],
  devices: [{ type: deviceTypes.Siren }],
  isOnce: true,
  isAvailable: () => panelCapabilitiesService.isStartAllSirensDimmerTriggerMIMOPowerStripSupport(),
  // 0 and 1 belong to the camera's clip and the single siren in `security_devices.ts`. Any other
  // number counts as all sirens, although `make` writes only 2.
  is: (action) => action.TypeId === ZolAction && action.Action !== 0 && action.Action !== 1,
  // Takes no device, since the fixed `DeviceId` addresses every siren.
  make: () => ({
    TypeId: ZolAction,
    DeviceId: allSirens,
    DeviceType: deviceTypes.Siren,
    Action: 2,
    ActionParameters: 0,
  }),
} satisfies PlainAction;
