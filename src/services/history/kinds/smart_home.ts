/*
 * Builds the rows for Z-Wave devices, executed rules and the thermostats' account. The data comes
 * in three forms, and each function parses its own: comma-separated text for Z-Wave, JSON for
 * rules and home states, and a bare name for a connected home. Values that lead to no known look
 * hide the event instead of showing a half-filled row.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import {
  type EventFacts,
  type EventKind,
  type EventKinds,
  type EventLook,
  need,
  needText,
  readData,
  signs,
} from "@/services/history/event_look";
import { byUser } from "@/services/history/people";

const { historyEvents: events, nestHomeAwayStates, subdeviceTypes } = codes;

const removed = (): EventLook => ({ status: signs.removed, description: texts.removed });
const added = (): EventLook => ({ status: signs.added, description: texts.added });

/** The data is a text such as "AddRemoveDongleStatus,1" or "DeviceRemovedStatus". */
const nodeStatus: EventKind = ({ data, label }) => {
  const [status, value] = data.split(",");
  // A device without a label can't be named in the row, so its event is hidden whatever the status
  // says.
  if (label === null) return { isHidden: true };
  if (status === "DeviceRemovedStatus") return removed();
  if (status !== "AddRemoveDongleStatus") return { isHidden: true };
  // The value is an index: "0" picks `removed` and "1" picks `added`. A missing value gives NaN,
  // finds nothing and hides the event, as does "2".
  return [removed, added][Number(value)]?.() ?? { isHidden: true };
};

/** Shows that a device was switched. The data begins with its new level, such as "99,…". */
function level({ record, data, user }: EventFacts): EventLook {
  if (!data) return { isHidden: true };
  // Parsing stops at the comma, so "99,…" gives 99. Text that doesn't start with a number gives
  // NaN, which isn't above 0 and so counts as off.
  const value = Number.parseInt(data, 10);
  const isOn = value > 0;
  const kind = Number(record.Header.SubDeviceType);
  const isLock = kind === subdeviceTypes.ZWaveDoorLock;
  const { Close, Open } = texts.rules.eventTypes;
  // For a door lock, on means closed and off means open.
  const [on, off] = isLock ? [Close, Open] : [texts.turnedOn, texts.turnedOff];
  const isDimmed = isOn && kind === subdeviceTypes.ZWaveDimmer;
  // Level 99 stands for 100%: 50 gives 50.5, rounded down to 50%, and a value above 99, such as
  // 255, is capped at 100%. Only a dimmer that is on shows a percentage.
  const percent = isDimmed ? ` (${Math.min(Math.floor((value / 99) * 100), 100)}%)` : "";
  return {
    status: isOn ? "icon-ic_on purple_icon" : "icon-ic_off light_grey_icon",
    description: `${isOn ? on : off}${percent}${user && `. ${byUser(user)}`}`,
  };
}

/** By `StatusCode`, which is a text in these events. */
const ruleOutcomes: Record<string, () => EventLook> = {
  2: () => ({ status: "icon-ic_check light_grey_icon", description: texts.rulePartial }),
  3: () => ({ status: signs.fine, description: texts.ruleActivated }),
  4: () => ({
    icon: "icon-ic_smart_rules red_icon",
    status: "icon-ic_alert orange_icon",
    description: texts.ruleFailed,
  }),
};

const rule: EventKind = (event) => {
  const data = readData(event);
  const { StatusCode } = data;
  // Only a text finds an outcome: "3" shows the activated rule, but the number 3 hides the event.
  const outcome = typeof StatusCode === "string" ? ruleOutcomes[StatusCode] : undefined;
  // The outcome is spread last so that a failed rule can replace the green icon with its red one.
  return {
    icon: "icon-ic_smart_rules green_icon",
    title: needText(data, "Name"),
    ...(outcome?.() ?? { isHidden: true }),
  };
};

const nestAway = () => ({ icon: "icon-sts_away_grey", description: texts.nestMovedAway });
/**
 * An unknown state is shown in the same way as being away. A state without an entry hides the
 * event.
 */
const nestStates: Record<number, () => EventLook> = {
  [nestHomeAwayStates.Away]: nestAway,
  [nestHomeAwayStates.Unknown]: nestAway,
  [nestHomeAwayStates.AutoAway]: () => ({
    icon: "icon-sts_away_grey",
    description: texts.nestMovedAutoAway,
  }),
  [nestHomeAwayStates.Home]: () => ({ icon: "icon-sts_home", description: texts.nestMovedHome }),
};

/** Events of Z-Wave devices, of rules and of the thermostats' account. */
export const smartHome: EventKinds = {
  [events.ZwaveStatusEvent]: nodeStatus,
  [events.ZwaveStatusEventNew]: nodeStatus,
  [events.ZwaveData]: level,
  [events.RuleExecuted]: rule,
  [events.RuleExecutedEndPartialSuccessEvent]: rule,
  [events.RuleExecutedEndSuccessEvent]: rule,
  [events.RuleExecutedFailEvent]: rule,
  [events.NestHomeConnected]: ({ data }) => ({
    icon: "icon-sts_home_grey",
    status: signs.added,
    title: data,
    description: texts.nestHomeConnected,
  }),
  [events.NestUserDisconnected]: () => ({
    icon: "icon-sts_home_grey",
    status: signs.removed,
    title: null,
    description: texts.nestUserDisconnected,
  }),
  [events.NestHomeStateChanged]: (event) => {
    const data = readData(event);
    const look = nestStates[Number(need(data, "State"))];
    return { title: needText(data, "HomeName"), ...(look?.() ?? { isHidden: true }) };
  },
};
