/*
 * Builds the look of each alarm row in the history, through a table from event code to a function
 * that takes the facts of one event. A function returns just the fields it decides, and many need
 * no facts at all. Raised alarms set `isAlarm`, while resets and dismissals leave it out, and
 * dismissals put the user in the title. The siren and fast response entries also have to interpret
 * the event's data. `eventKinds` spreads this table first, so a code repeated in a later table
 * would take its look from there.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { type EventKinds, need, readData, signs } from "@/services/history/event_look";
import { byUser, fromOrBy, getAnonymousUserName } from "@/services/history/people";

const { historyEvents: events, sourceStartAllSirens } = codes;

/**
 * Fixed icons for alarms whose code already tells the type of detector. A string holds two CSS
 * classes, the glyph and its colour, and a state is often shown by changing the colour alone.
 */
const flood = "icon-ic_flood_detector light_grey_icon";
const smoke = "icon-ic_smoke_detector light_grey_icon";
const transmitter = "icon-ic_universal_transmitter light_grey_icon";
const glass = "icon-ic_break_sensor light_grey_icon";

/** Each kind of alarm: raised, reset, and dismissed by somebody. */
export const alarms: EventKinds = {
  [events.BurglaryAlarm]: () => ({
    isAlarm: true,
    status: "icon-ic_intrusion red_icon",
    description: texts.intrusionActv,
  }),
  [events.BurglaryAlarmReset]: () => ({
    status: "icon-ic_intrusion light_grey_icon",
    description: texts.BurglaryAlarmReset,
  }),
  [events.BurglaryAlarmCancelled]: ({ user }) => ({
    status: "icon-ic_intrusion light_grey_icon",
    title: user,
    description: texts.intrusionDismissed,
  }),
  [events.OtherAlarm]: () => ({
    isAlarm: true,
    status: "icon-ic_alert red_icon",
    description: texts.otherAlarmActv,
  }),
  [events.OtherAlarmCancelled]: ({ user }) => ({
    status: "icon-ic_alert light_grey_icon",
    title: user,
    description: texts.otherAlarmDismissed,
  }),
  // Any sort of device may call for help, so the device's own glyph stays and just its colour
  // class changes: "icon-ic_kpd light_grey_icon" becomes "icon-ic_kpd red_icon". An icon without
  // the grey class passes through unchanged. The title is taken by the alarm's name, so `fromOrBy`
  // puts the sender in the description, which is null if neither a device nor a user can be named.
  [events.PanicAlarm]: (event) => ({
    isAlarm: true,
    icon: event.deviceIcon.replace("light_grey_icon", "red_icon"),
    status: "icon-ic_alarm red_icon",
    title: texts.panicAlarm,
    description: fromOrBy(event),
  }),
  [events.PanicAlarmCancelled]: ({ user }) => ({
    status: "icon-ic_alarm_dismiss light_grey_icon",
    title: user,
    description: texts.dismissedPanicAlarm,
  }),
  [events.WaterLeakageAlarm]: () => ({
    isAlarm: true,
    icon: flood,
    status: "icon-ic_leakage light_blue_icon",
    description: texts.waterAlarm,
  }),
  [events.WaterLeakageAlarmReset]: () => ({
    icon: flood,
    status: "icon-ic_reset green_icon",
    description: texts.waterAlarmReset,
  }),
  [events.WaterLeakageAlarmCancelled]: ({ user }) => ({
    icon: flood,
    status: "icon-ic_leakage light_grey_icon",
    title: user,
    description: texts.waterAlarmDismissed,
  }),
  [events.FireAlarm]: () => ({
    isAlarm: true,
    icon: smoke,
    status: "icon-ic_fire orange_icon",
    description: texts.fireAlarmActv,
  }),
  [events.FireAlarmReset]: () => ({
    icon: smoke,
    status: "icon-ic_reset green_icon",
    description: texts.fireAlarmReset,
  }),
  [events.FireAlarmCancelled]: ({ user }) => ({
    icon: smoke,
    status: "icon-ic_fire light_grey_icon",
    title: user,
    description: texts.fireAlarmDismissed,
  }),
  [events.SafetyAlarm]: () => ({
    isAlarm: true,
    status: "icon-ic_alert orange_icon",
    description: texts.safetyAlarmActv,
  }),
  // Sets the text alone, without a status sign, unlike the resets of water and fire.
  [events.SafetyAlarmReset]: () => ({ description: texts.safetyAlarmReset }),
  [events.SafetyAlarmCancelled]: ({ user }) => ({
    status: "icon-ic_alert light_grey_icon",
    title: user,
    description: texts.safetyAlarmDismissed,
  }),
  // Gas alarms share the texts of the safety alarms, so a change to those texts shows in both. The
  // transmitter icon tells the rows apart.
  [events.GasAlarm]: () => ({
    isAlarm: true,
    icon: transmitter,
    status: "icon-ic_alert orange_icon",
    description: texts.safetyAlarmActv,
  }),
  [events.GasAlarmReset]: () => ({ icon: transmitter, description: texts.safetyAlarmReset }),
  [events.GasAlarmCancelled]: ({ user }) => ({
    icon: transmitter,
    status: "icon-ic_alert light_grey_icon",
    title: user,
    description: texts.safetyAlarmDismissed,
  }),
  [events.GlassBreakDetectionAlarm]: () => ({
    isAlarm: true,
    icon: glass,
    status: "icon-ic_alert red_icon",
    description: texts.brokenGlassAlarm,
  }),
  [events.GlassBreakRestored]: () => ({
    icon: glass,
    status: signs.fine,
    description: texts.brokenGlassRestored,
  }),
  [events.GlassBreakAlarmCancelled]: ({ user }) => ({
    icon: glass,
    status: "icon-ic_alert light_grey_icon",
    title: user,
    description: texts.brokenGlassDismissed,
  }),
  [events.TamperAlarm]: () => ({
    isAlarm: true,
    status: "icon-ic_tamper red_icon",
    description: texts.tamperAlarmActv,
  }),
  [events.TamperReset]: () => ({
    status: "icon-ic_reset green_icon",
    description: texts.tamperAlarmReset,
  }),
  // Has the same red sign as `TamperAlarm` but doesn't set `isAlarm`, so the row isn't marked as
  // an alarm.
  [events.DeviceTamper]: () => ({
    status: "icon-ic_tamper red_icon",
    description: texts.deviceTamper,
  }),
  [events.FastResponseRequested]: ({ data }) => {
    // The data is a bare word here, not JSON. Case doesn't matter, so "True" and "true" both mean
    // success, and any other text, even an empty one, shows the failure.
    const isDone = data.toLowerCase() === "true";
    return {
      icon: "icon-fast_response light_grey_icon",
      status: isDone ? signs.fine : "icon-ic_alert red_icon",
      title: texts.fastResponseRequest,
      description: isDone ? texts.fastResponseSuccessful : texts.fastResponseFailed,
    };
  },
  [events.StartStopSirenStatus]: (event) => {
    const data = readData(event);
    // A missing name becomes an empty text, which the branches below treat as unknown. The marker
    // of a deleted user is replaced by a readable text.
    const name = getAnonymousUserName(String(data.UserName ?? ""));
    const status = "icon-ic_all_sirens light_grey_icon";
    // Spreading an empty `name` adds no fields, so a stop by an unknown user shows just the status
    // and the title.
    if (!need(data, "IsStart")) {
      const byName = { icon: "icon-ic_alarm_dismiss light_grey_icon", description: byUser(name) };
      return { status, title: texts.sirensDeactivated, ...(name && byName) };
    }
    // Picks the extra fields by the numeric source. A missing source gives NaN and finds no entry,
    // as does an unlisted one, and spreading undefined adds nothing: the row then keeps the status
    // and the title. Here `name` serves the rules entry alone.
    const bySource = {
      [sourceStartAllSirens.rules]: {
        icon: "icon-ic_smart_rules green_icon",
        description: name && byUser(name),
      },
      [sourceStartAllSirens.ifttt]: {
        icon: "icon-ic_ifttt light_nest_blue_icon",
        description: texts.byIFTTT,
      },
    }[Number(data.Source)];
    return { status, title: texts.sirensActivated, ...bySource };
  },
};
