import type { EventRecord } from "@/wire/events";

/** What a kind of event shows. A field that it leaves out is as for most events. */
export interface EventLook {
  /** In place of the device's own icon, as a text of style classes. */
  icon?: string;
  /** The sign beside it. */
  status?: string;
  /** In place of the device's name. */
  title?: string | null;
  description?: string | null;
  isHidden?: boolean;
  /** An alarm was raised. */
  isAlarm?: boolean;
  /** A clip belongs to it. */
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
  /** Who caused it, in words; the empty text for nobody. */
  user: string;
  /** The device's name. */
  label: string | null;
  deviceIcon: string;
  /** The record's further data, the empty text for none. */
  data: string;
}

/** An event that can't be read throws, and isn't shown. */
export type EventKind = (event: EventFacts) => EventLook;

/** By `EventCodeId`. */
export type EventKinds = Partial<Record<number, EventKind>>;

type Fields = Readonly<Record<string, unknown>>;

/** The further data of the kinds that send a record. */
export function readData({ data }: EventFacts): Fields {
  return Object(JSON.parse(data));
}

/** A field without which the event would tell something untrue. */
export function need(fields: Fields, name: string): unknown {
  const value = fields[name] ?? undefined;
  if (value === undefined) throw new Error(`An event lacks "${name}"`);
  return value;
}

export const needText = (fields: Fields, name: string) => String(need(fields, name));
