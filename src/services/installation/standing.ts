import { sameId } from "@/lib/ids";
import type { InstallationInfo } from "@/wire/installer";
import type { Id } from "@/wire/reply";

/** What it was asked for: records from before then may still come until that time. */
export interface Asked {
  isOn: boolean;
  until: number;
}

/** How a hub or repeater stands with its installer. */
export interface Standing {
  info?: InstallationInfo;
  /** When its mode ends, in milliseconds; nothing while no record tells. */
  endsAt?: number;
  /** The mode that it has accepted, until a record shows it or the time is over. */
  asked?: Asked;
  /** Also after a test that was refused. */
  isInTest: boolean;
}

/** In the order in which it is told. */
export type News =
  | { event: "isExtended" }
  | { event: "devicePowerUp"; device: Id }
  | { event: "devicePowerDown" }
  | { event: "begun" }
  | { event: "over" }
  | { event: "testOver"; isTimeUp: boolean };

/** Polls that were under way when the hub was asked still tell of the time before. */
const longestEcho = 15_000;

export const unknown: Standing = { isInTest: false };

export const askFor = (isOn: boolean, now: number): Asked => ({ isOn, until: now + longestEcho });

/** Whether it is on, by what the last record shows. Nothing while that may be an echo. */
export const judge = (
  { isOn, until }: Asked,
  isShown: boolean,
  now: number,
): boolean | undefined => (isShown === isOn || now >= until ? isShown : undefined);

/** Whether its device is being tested, by an installer or without one. */
export const isTested = ({ info }: Standing, device: Id | undefined): boolean =>
  [info?.InstallationProcessDevicePkId, info?.SignalStrengthTestDevicePkId].some((key) =>
    sameId(key, device),
  );

export const isOn = ({ asked, info }: Standing): boolean =>
  asked?.isOn ?? info?.IsInInstallationMode ?? false;

/** What a polled record makes of it. A reply without a record brings the last one again. */
export function follow(
  before: Standing,
  info: InstallationInfo,
  now: number,
): { standing: Standing; news: News[] } {
  const { info: last, asked } = before;
  const seconds = info.SecondsRemainingTillEndOfInstallation;
  const isEcho = asked && judge(asked, info.IsInInstallationMode, now) === undefined;
  const standing: Standing = {
    info,
    endsAt: info === last ? before.endsAt : seconds ? now + seconds * 1000 : undefined,
    ...(isEcho && { asked }),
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
