import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { fromHubClock } from "@/services/hub/hub_clock";
import { isAccepted } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { whenHubEnds } from "@/services/session/lifetime";

const minute = 60_000;
const hour = 60 * minute;

/** How long it takes until the cameras' video is stored. */
const storingTime = 3 * minute;

const getStorageHours = () =>
  externalPartyAccountsService.getExternalParties()?.Cameramanager?.ServicePackage?.StorageHours ??
  0;

/** Whether the cloud cameras' own service plan includes stored video. */
export const isViewingRecordedVideoAllowed = () => getStorageHours() > 0;

/** Stored video is shown and requested in the hub's time. */
export { toHubClock as getDateWithCameraTimezone } from "@/services/hub/hub_clock";

let tempCloudDate: Date | undefined;

/** Up to where the user has watched stored video, in the hub's time. */
export const getTempCloudDate = () => tempCloudDate;

export function setTempCloudDate(date: Date | undefined): void {
  tempCloudDate = date;
}

/** "failed" needs no further message: one was shown, or the session has ended. */
type Recordings = "found" | "none" | "failed";

let lastAnswer: Promise<Recordings> | undefined;

whenHubEnds(() => {
  setTempCloudDate(undefined);
  lastAnswer = undefined;
});

/** Asks the server whether there is stored video of a moment in the hub's time. */
export function getRecordings(deviceId: number, date: Date): Promise<Recordings> {
  lastAnswer = ask(deviceId, date, lastAnswer);
  return lastAnswer;
}

async function ask(
  DeviceId: number,
  date: Date,
  before: Promise<Recordings> | undefined,
): Promise<Recordings> {
  const outcome = await externalPartyAccountsService.externalPartyGetRecordings(
    {
      ExternalPartyGetRecordingsType: "Cameramanager",
      DeviceId,
      RecTime: fromHubClock(date).toISOString(),
    },
    { spinner: true },
  );
  // The same question was asked a moment ago, so its answer still holds.
  if (outcome.kind === "duplicate" && before) return before;
  tellUnexplained(outcome);
  if (!isAccepted(outcome)) return "failed";
  return outcome.reply.ExternalPartyRecordings?.Recordings?.length ? "found" : "none";
}

export type StoredVideo = Recordings | "notInPlan" | { daysInPlan: number };

/**
 * Like `getRecordings`, but first checks whether the service plan stores video, and for how long.
 */
export async function checkRecordingServiceAndExistance(
  deviceId: number,
  date: Date,
): Promise<StoredVideo> {
  const hours = getStorageHours();
  if (hours <= 0) return "notInPlan";
  const age = Date.now() - fromHubClock(date).getTime();
  if (age > hours * hour) return { daysInPlan: Math.floor(hours / 24) };
  return age < storingTime ? "none" : getRecordings(deviceId, date);
}
