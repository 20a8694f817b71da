import type { EventRecord } from "@/wire/events";

/** How a kind of event is shown. Fields that are left out are as for most events. */
export interface EventLook {
  /** Replaces the device's own icon. Style classes, separated by spaces. */
  icon?: string;
  /** The sign beside the icon, also as style classes. */
  status?: string;
  /** Replaces the device's name. Null means that there is no title. */
  title?: string | null;
  description?: string | null;
  isHidden?: boolean;
  /** Whether the event is an alarm that was raised. */
  isAlarm?: boolean;
  /** Whether the event has a clip to play. */
  isPlayable?: boolean;
}

/** Signs that many kinds share. */
export const signs = {
  added: "icon-ic_add green_icon",
  removed: "icon-ic_remove red_icon",
  fine: "icon-ic_check green_icon",
  lost: "icon-ic_lost_connection_big red_icon",
} as const;

export interface EventFacts {
  record: EventRecord;
  /** The name of the user who caused the event, or "" if there is none. */
  user: string;
  /** The device's name. */
  label: string | null;
  deviceIcon: string;
  /** The record's `AdditionalData`, or "" if there is none. */
  data: string;
}

/**
 * Returns how an event is shown. If the event can't be read, this throws, and the event is hidden.
 */
export type EventKind = (event: EventFacts) => EventLook;

/** By `EventCodeId`. */
export type EventKinds = Partial<Record<number, EventKind>>;

type Fields = Readonly<Record<string, unknown>>;

/** Returns the additional data of an event, for the kinds that send it as JSON. */
export function readData({ data }: EventFacts): Fields {
  return Object(JSON.parse(data));
}

/** Returns a field, or throws if it is missing: without it, the row would say something untrue. */
export function need(fields: Fields, name: string): unknown {
  const value = fields[name] ?? undefined;
  if (value === undefined) throw new Error(`An event lacks "${name}"`);
  return value;
}

export const needText = (fields: Fields, name: string) => String(need(fields, name));
