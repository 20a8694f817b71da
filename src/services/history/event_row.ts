import { codes } from "@/codes";
import { createDateObject } from "@/lib/dates";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { EventRecord } from "@/wire/events";
import { getEventIcon } from "./event_icon";
import type { EventFacts } from "./event_look";
import { eventKinds } from "./kinds";
import { getUserName } from "./people";

/** What a row of the history or the gallery shows of an event. */
export interface EventRow {
  visible: boolean;
  title: string | null;
  description: string | null;
  /** In the hub's own time. */
  dateOnly: string;
  timeOnly: string;
  dateTime: string;
  /** The style classes of the device's icon and of the sign beside it. */
  familyFont: string;
  familyStatusFont: string;
  isPlayable: boolean;
  isAlarm: boolean;
  /** The name of the user who caused the event. */
  UserName: string;
}

const { dateOnly, timeOnly } = codes.dateTimePatternTypes;

const emptyRow: EventRow = {
  visible: false,
  title: null,
  description: null,
  dateOnly: "",
  timeOnly: "",
  dateTime: "",
  familyFont: "",
  familyStatusFont: "",
  isPlayable: false,
  isAlarm: false,
  UserName: "",
};

/** Events of an unknown kind, and those that can't be read, are not visible. */
export function describeEvent(record: EventRecord): EventRow {
  try {
    const user = getUserName(record.UserName ?? "");
    const facts: EventFacts = {
      record,
      user,
      label: record.Header.DeviceLabel,
      deviceIcon: getEventIcon(record),
      data: record.AdditionalData ?? "",
    };
    const look = eventKinds[record.EventCodeId]?.(facts) ?? { isHidden: true };
    return {
      ...emptyRow,
      ...getEventTime(record.Header.LocalTime),
      visible: !look.isHidden,
      title: look.title === null ? null : look.title || facts.label,
      description: look.description ?? null,
      familyFont: look.icon ?? facts.deviceIcon,
      familyStatusFont: look.status ?? "",
      isPlayable: look.isPlayable ?? false,
      isAlarm: look.isAlarm ?? false,
      UserName: user,
    };
  } catch {
    return emptyRow;
  }
}

function getEventTime(localTime: string): Pick<EventRow, "dateOnly" | "timeOnly" | "dateTime"> {
  const time = createDateObject(localTime.replaceAll('"', ""));
  const day = getFormattedDateTimeByPattern(time, dateOnly);
  const hour = getFormattedDateTimeByPattern(time, timeOnly);
  if (!day) throw new Error("An event has no time");
  return { dateOnly: day, timeOnly: hour, dateTime: `${day}, ${hour}` };
}
