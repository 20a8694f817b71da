/*
 * Builds the rows for arming and disarming. Forced and ordinary arming of one mode share a
 * function, and all of them pass through `describe`, which sets the icon and the title and leaves
 * the wording of who did it to `fromOrBy`. Disarming starts from the same look and may then
 * replace the description.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import {
  type EventFacts,
  type EventKinds,
  type EventLook,
  readData,
} from "@/services/history/event_look";
import { byUserFrom, fromOrBy } from "@/services/history/people";

const { historyEvents: events, panelHierarchyType } = codes;

/** If the event is about a repeater alone, the title contains the repeater's name. */
function describe(event: EventFacts, icon: string, title: string): EventLook {
  const { PanelHierarchyType, Name } = readData(event);
  const isRepeater = PanelHierarchyType === panelHierarchyType.repeater;
  return {
    icon: `${isRepeater ? "icon-ic_repeater" : icon} purple_icon`,
    title: isRepeater ? `${title} (${Name})` : title,
    description: fromOrBy(event),
  };
}

const away = (event: EventFacts) => describe(event, "icon-ic_armaway", texts.away);
const day = (event: EventFacts) => describe(event, "icon-ic_dayarm", texts.day);
const night = (event: EventFacts) => describe(event, "icon-ic_nightarm", texts.night);

export const arming: EventKinds = {
  [events.RegularUserArm]: away,
  [events.ControlledUserForceArm]: away,
  [events.ControlledUserDayArm]: day,
  [events.ControlledUserDayForceArm]: day,
  [events.ControlledUserNightArm]: night,
  [events.ControlledUserNightForceArm]: night,
  [events.RegularUserDisarm]: (event) => {
    const look = describe(event, "icon-ic_mainmenu_disarmed3", texts.standby);
    const { TagName } = readData(event);
    // A tag's name wins over the text from `fromOrBy`, which finds a name in JSON data only if
    // that is the record's single value. Without a device label, `byUserFrom` names the user
    // alone.
    return TagName ? { ...look, description: byUserFrom(String(TagName), event.label) } : look;
  },
};
