import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import type { EventFacts } from "./event_look";

const { TagReader, TagReaderKeypad, UniversalTransmitter } = codes.deviceTypes;

export const isDeletedUser = (name: string) => name.startsWith("{deleted_user}");

export const getAnonymousUserName = (name: string) =>
  isDeletedUser(name) ? texts.deletedUser : name;

export const getUserName = (name: string) =>
  name === "#{t}AssistantUser" ? texts.technician : getAnonymousUserName(name);

export const byUser = (name: string) => getText("byUser", { name });

/** Leaves out the device if its name isn't known. */
export const byUserFrom = (name: string, devName: string | null) =>
  devName ? getText("byUserFromDevice", { name, devName }) : byUser(name);

/** What a tag reader sends if it doesn't know the user. */
const byDeviceAlone = "255";

/** Returns in words which user or device armed, disarmed or called for help. */
export function fromOrBy({ record, user, label, data }: EventFacts): string | null {
  const type = record.Header.DeviceType;
  if (label && (type === TagReader || type === TagReaderKeypad)) {
    return data === byDeviceAlone || !user
      ? getText("fromDevice", { devName: label })
      : byUserFrom(user, label);
  }
  if (label && type === UniversalTransmitter) return getText("fromDevice", { devName: label });
  const name = user || readOnlyText(data);
  return name ? byUser(name) : null;
}

/** Returns the only text in a JSON record, which is the user's name. Other data has none. */
function readOnlyText(data: string): string {
  try {
    const values = Object.values(Object(JSON.parse(data)));
    const [value] = values;
    return values.length === 1 && typeof value === "string" ? getAnonymousUserName(value) : "";
  } catch {
    return "";
  }
}
