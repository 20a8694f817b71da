import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { fromHubClock } from "@/services/hub/hub_clock";
import { isAccepted } from "@/services/requests/sync";
import { whenHubEnds } from "@/services/session/lifetime";

const minute = 60_000;
const hour = 60 * minute;

/** What the cameras see now is stored a little later. */
const storingTime = 3 * minute;

const getStorageHours = () =>
  externalPartyAccountsService.getExternalParties()?.Cameramanager?.ServicePackage?.StorageHours ??
  0;

/** Whether the cloud cameras' own plan keeps what they see. */
export const isViewingRecordedVideoAllowed = () => getStorageHours() > 0;

/** Stored video is shown and asked for by the hub's clock. */
export { toHubClock as getDateWithCameraTimezone } from "@/services/hub/hub_clock";

let tempCloudDate: Date | undefined;

/** Where stored video was left last, by the hub's clock. */
export const getTempCloudDate = () => tempCloudDate;

export function setTempCloudDate(date: Date | undefined): void {
  tempCloudDate = date;
}

whenHubEnds(() => setTempCloudDate(undefined));

/** "failed" has been told, or belongs to a session that has ended. */
type Recordings = "found" | "none" | "failed";

/** Whether there is stored video of a moment by the hub's clock. */
export async function getRecordings(DeviceId: number, date: Date): Promise<Recordings> {
  const outcome = await externalPartyAccountsService.externalPartyGetRecordings(
    {
      ExternalPartyGetRecordingsType: "Cameramanager",
      DeviceId,
      RecTime: fromHubClock(date).toISOString(),
    },
    { spinner: true },
  );
  if (!isAccepted(outcome)) return "failed";
  return outcome.reply.ExternalPartyRecordings?.Recordings.length ? "found" : "none";
}

export type StoredVideo = Recordings | "notInPlan" | { daysInPlan: number };

/** The same, after a look at what the plan stores and how long. */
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
