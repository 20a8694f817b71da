import { sameId } from "@/lib/ids";
import type { InstallationInfo } from "@/wire/installer";
import type { Id } from "@/wire/reply";

/** A requested state. Until the time `until`, polls may still show the state before the request. */
export interface Asked {
  isOn: boolean;
  until: number;
}

/** The installation mode and the signal test of a hub or a repeater. */
export interface Standing {
  info?: InstallationInfo;
  /** When the mode ends, in milliseconds since 1970. Left out until a poll has returned it. */
  endsAt?: number;
  /** The mode that the hub has accepted, until a poll shows it or its time `until` has passed. */
  asked?: Asked;
  /** Whether a signal test is on. Also true just after a test was refused. */
  isInTest: boolean;
}

/** What has changed with a poll. Listeners are notified in this order. */
export type News =
  | { event: "isExtended" }
  | { event: "devicePowerUp"; device: Id }
  | { event: "devicePowerDown" }
  | { event: "begun" }
  | { event: "over" }
  | { event: "testOver"; isTimeUp: boolean };

/** How long polls may still show the state before a request, in milliseconds. */
export const longestLag = 15_000;

export const unknown: Standing = { isInTest: false };

export const askFor = (isOn: boolean, now: number): Asked => ({ isOn, until: now + longestLag });

/**
 * Returns whether the mode or the test is on, as the last poll shows it. Returns `undefined` while
 * that poll may be older than the request.
 */
export const judge = (
  { isOn, until }: Asked,
  isShown: boolean,
  now: number,
): boolean | undefined => (isShown === isOn || now >= until ? isShown : undefined);

/** Whether this device is being tested, during an installation or outside of one. */
export const isTested = ({ info }: Standing, device: Id | undefined): boolean =>
  [info?.InstallationProcessDevicePkId, info?.SignalStrengthTestDevicePkId].some((key) =>
    sameId(key, device),
  );

export const isOn = ({ asked, info }: Standing): boolean =>
  asked?.isOn ?? info?.IsInInstallationMode ?? false;

/**
 * Returns the new state after a poll, and what has changed. A poll without a new record passes the
 * last one again.
 */
export function follow(
  before: Standing,
  info: InstallationInfo,
  now: number,
): { standing: Standing; news: News[] } {
  const { info: last, asked } = before;
  const seconds = info.SecondsRemainingTillEndOfInstallation;
  const isOutdated = asked && judge(asked, info.IsInInstallationMode, now) === undefined;
  const standing: Standing = {
    info,
    endsAt: info === last ? before.endsAt : seconds ? now + seconds * 1000 : undefined,
    ...(isOutdated && { asked }),
    isInTest: info.IsInSignalStrengthTest,
  };

  const news: News[] = [];
  if (last && last.SecondsRemainingTillEndOfInstallation < seconds) {
    news.push({ event: "isExtended" });
  }
  const device = info.LastPoweredUpDevicePkId;
  if (device && (info.IsInSignalStrengthTest || info.IsInInstallationMode)) {
    news.push({ event: "devicePowerUp", device });
  }
  if (!device && last?.LastPoweredUpDevicePkId) news.push({ event: "devicePowerDown" });
  if (isOn(standing) !== isOn(before)) news.push({ event: isOn(standing) ? "begun" : "over" });
  if (before.isInTest && !standing.isInTest) {
    const isTimeUp = [last, info].every(
      (record) => record?.SecondsRemainingTillEndOfSignalStrengthTest === 0,
    );
    news.push({ event: "testOver", isTimeUp });
  }
  return { standing, news };
}
