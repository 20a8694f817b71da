import type { EventKinds } from "@/services/history/event_look";
import { alarms } from "./alarms";
import { arming } from "./arming";
import { cameras } from "./cameras";
import { devices } from "./devices";
import { hubEvents } from "./hub";
import { provider } from "./provider";
import { smartHome } from "./smart_home";

/** What the history shows, by `EventCodeId`. Other events are hidden. */
export const eventKinds: EventKinds = {
  ...alarms,
  ...arming,
  ...cameras,
  ...devices,
  ...hubEvents,
  ...provider,
  ...smartHome,
};
