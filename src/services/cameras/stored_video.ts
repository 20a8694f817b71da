import { getTimezoneOffset } from "@/lib/util";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { panelSettings } from "@/services/hub/panel_settings";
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

const getShift = (date: Date) =>
  (getTimezoneOffset(date) + (panelSettings.getOffsetFromUtcInMinutes() ?? 0)) * minute;

/** An instant as a date whose local fields show the hub's clock. Stored video is asked for by these. */
export function getDateWithCameraTimezone(instant: Date): Date {
  return new Date(instant.getTime() + getShift(instant));
}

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
      RecTime: new Date(date.getTime() - getShift(date)).toISOString(),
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
  const now = getDateWithCameraTimezone(new Date()).getTime();
  if (date.getTime() < now - hours * hour) return { daysInPlan: Math.floor(hours / 24) };
  return date.getTime() > now - storingTime ? "none" : getRecordings(deviceId, date);
}
