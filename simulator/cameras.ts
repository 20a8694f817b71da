import type { DeviceRecord } from "../src/wire/devices";
import type { Account } from "./cloud";
import { deviceTypes } from "./codes";
import { liveFilm } from "./film";
import type { Hub } from "./hub";

/** Steps from the alarm until the camera stops filming, and until its clip is complete. */
const alarmLength = 5;
const transferLength = 15;

const hubTime = (hub: Hub) => hub.clock.now() + hub.settings.OffsetFromUtcInMinutes * 60_000;

/**
 * Starts a camera's live view. It ends when the app stops it, an alarm needs the cameras, or the
 * app closes the stream.
 */
export function startLiveView(hub: Hub, device: DeviceRecord, user: Account) {
  let isOver = false;
  const close = () => {
    if (isOver) return;
    isOver = true;
    if (hub.filming === film) hub.filming = "nothing";
    hub.note(411, { device, user, hasClip: true });
  };
  const film = liveFilm(
    () => hubTime(hub),
    () => hub.filming !== film,
    close,
  );
  hub.filming = film;
  return film;
}

export function stopLiveView(hub: Hub) {
  if (hub.filming !== "alarm") hub.filming = "nothing";
}

/** Lets the hub's first camera film the alarm. This ends a live view. */
export function filmAlarm(hub: Hub) {
  const device = hub.devices.find((each) => each.Type === deviceTypes.camera);
  if (!device) return;
  hub.filming = "alarm";
  hub.after("alarm clip", alarmLength * hub.stepTime, () => {
    hub.filming = "nothing";
    const event = hub.note(412, { device, data: { IsForced: false }, hasClip: true });
    hub.after("whole alarm clip", (transferLength - alarmLength) * hub.stepTime, () => {
      event.AdditionalData = JSON.stringify({ IsForced: true });
    });
  });
}

/** Gives the hub an account with the cloud cameras' service. */
export function registerForCameras(hub: Hub) {
  const Account = {
    Email: `hub${hub.id}@cameras.example`,
    Password: "simulated-password",
    UserId: String(hub.id),
    SessionId: `session-${hub.id}`,
  };
  hub.externalParties.Cameramanager = {
    Account,
    ServicePackage: { Id: 1, Name: "Seven days", StorageHours: 168, MaximumNrCameras: 4 },
  };
  return Account;
}
