import { PubSubService } from "@/base/bus";
import { getText } from "@/i18n/first_texts";
import { openPopup } from "@/lib/popups";
import { navigationState } from "@/services/navigation/navigation_state";
import { zolLogsIsEnabled } from "./debug_log";

type Mask = (value: string) => string;

const stars = "******";
const hide: Mask = () => stars;
const maskEmail: Mask = (text) =>
  text.slice(0, text.includes("@") ? text.indexOf("@") + 2 : 1) + stars;
const maskName: Mask = (name) =>
  name.indexOf(" ") > 0 ? name.slice(0, name.indexOf(" ") + 1) + stars : name;
const maskUrl: Mask = (url) => url.slice(0, url.indexOf(".") + 3) + stars;
const maskHalf: Mask = (text) => text.slice(0, Math.floor(text.length / 2)) + stars;
const maskTail: Mask = (id) => stars + id.slice(Math.floor(id.length - id.length / 3));

/**
 * How fields are masked, by their names in lower case. The first row that matches is used.
 * `Account` contains the hub's own logins for the cameras, `userStorages` the digest of the PIN.
 */
const masks: readonly [names: RegExp, mask: Mask][] = [
  [/^(pushtoken|deviceidentifier)$/, maskHalf],
  [/^(camera)?uid$/, maskTail],
  [/(username|usernametoremove|email(address)?)$/, maskEmail],
  [/(password|token|secret|pincode|accesscode|apikey)$/, hide],
  [/^(emailsubject|emailbody|attachmentname)$/, hide],
  [/(phone(number)?|^mobile|serial(number)?|sessionid|^account|^userstorages)$/, hide],
];

/**
 * Caches the mask of each name: a reply repeats a few names many times, and the screen has to wait
 * while it is logged.
 */
const known = new Map<string, Mask | undefined>();

function findMask(name: string): Mask | undefined {
  if (!known.has(name)) known.set(name, masks.find(([names]) => names.test(name))?.[1]);
  return known.get(name);
}

/** The type of the hub's configuration that contains the keypads' access code. */
const accessCodeConfiguration = 3;

/** A copy of a record in which secrets and personal data are masked, at any depth. */
export function masked(value: unknown, inUsers = false): unknown {
  if (typeof value === "string") return maskedText(value);
  if (Array.isArray(value)) return value.map((item) => masked(item, inUsers));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => {
      const key = name.toLowerCase();
      const mask = inUsers && key === "name" ? maskName : findMask(key);
      if (mask && field !== undefined && field !== null) {
        return [name, mask(typeof field === "object" ? "" : String(field))];
      }
      if (key === "value" && isSecretValue(value)) return [name, stars];
      if (typeof field === "string" && /^[^@\s]+@[^@\s]+$/.test(field))
        return [name, maskEmail(field)];
      return [name, masked(field, key === "users" || key === "deletedusers")];
    }),
  );
}

/** Masks records that are sent as JSON texts, such as the events of the history. */
function maskedText(text: string): string {
  if (!/^\s*[[{]/.test(text)) return text;
  try {
    return JSON.stringify(masked(JSON.parse(text)));
  } catch {
    return text;
  }
}

function isSecretValue(record: object): boolean {
  const { type, applicationId } = record as { type?: unknown; applicationId?: unknown };
  return applicationId !== undefined || Number(type) === accessCodeConfiguration;
}

function write(line: Record<string, unknown>): void {
  try {
    console.log(JSON.stringify(line));
    if (zolLogsIsEnabled()) globalThis.logTracker?.push(line);
  } catch {
    // A line that can't be built is left out, so that logging never makes a request fail.
  }
}

/**
 * Writes one line to the console for each request, reply and failure. While the user has the log
 * switched on, the lines also go to the outside logging service, if the build has one.
 */
export const logService = {
  start(): void {
    PubSubService.subscribe("logs:timeEnded", () => {
      openPopup("dialog", () => navigationState.leaveFor("#settings/logs/timeSelect"), undefined, {
        modelParams: {
          title: getText(["settings", "logsPopupTitle"]),
          message: getText(["settings", "logsAutoDisableMessage"]),
          buttonCancel: getText("popupNo"),
          buttonOk: getText("popupYes"),
        },
      });
    });
  },

  logRequest(apiMethod: string, url: string, body: object, requestTimestamp: number): void {
    const payload = { password: stars, ...(masked(body) as object) };
    write({ type: "request", apiMethod, url: maskUrl(url), requestTimestamp, payload });
  },

  logResponse(apiMethod: string, reply: object, requestTimestamp: number): void {
    const isPoll = apiMethod.toLowerCase() === "getstate";
    if (isPoll && !(reply as { hasUpdate?: unknown }).hasUpdate) return;
    write({ type: "response", apiMethod, requestTimestamp, payload: masked(reply) });
  },

  /** The text of a failed answer may contain anything, so only its length is written. */
  logErrorResponse(
    _apiMethod: string,
    failure: { status?: number; statusText?: string; responseText?: string },
    requestTimestamp: number,
  ): void {
    const { responseText, ...payload } = failure;
    write({
      type: "error",
      requestTimestamp,
      payload: { ...payload, responseLength: responseText?.length },
    });
  },
};
