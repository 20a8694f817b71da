/*
 * Turns the alarm in the view model into a dialog: `findAlarmKind` picks word, icon and class from
 * the alarm code, and the template adds the time and place. The two buttons have no `onTap`, and
 * only the classes `js-cancel` and `js-accept` tell them apart.
 */
import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { icon } from "@/common/icons";
import { Popup } from "@/common/popups/popup";
import { button, dialog, fitted, renewed } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { Alarm } from "@/services/arming/alarm_service";
import { findAlarmKind } from "./alarm_kinds";

const { alarms, dateTimePatternTypes } = codes;

/**
 * Shows an alarm above any open screen. The time is the hub's local time, as the hub has sent it.
 */
export class AlarmPopup extends Popup {
  override template() {
    const { AlarmState, AlarmStateTime, DeviceName } = this.viewModel.attributes as Alarm;
    const { popupWord, className, icon: mark } = findAlarmKind(AlarmState);
    // Sirens that were switched on without an alarm are titled as an event, and no device is named
    // for them.
    const isAlarm = AlarmState !== alarms.PlayingSirens;
    // Without a time from the hub the formatter is skipped, and the empty value is passed on.
    const time =
      AlarmStateTime &&
      getFormattedDateTimeByPattern(AlarmStateTime, dateTimePatternTypes.timeOnly);
    return dialog({
      id: this.cid,
      class: `modal-widget alert-widget ${className}`,
      title: getText(["alarms", isAlarm ? "ALERT" : "EVENT"]),
      message: html`
        <time>${renewed(time)}</time>
        <div class="alert-kind">${icon(mark)}<strong>${renewed(getText(popupWord))}</strong></div>
        ${isAlarm && DeviceName ? html`<div class="alarm-place">${fitted(DeviceName)}</div>` : nothing}
      `,
      buttons: [
        button(getText(["alarms", "CLOSE"]), { class: "js-cancel", kind: "secondary" }),
        button(getText(["alarms", "VIEW"]), { class: "js-accept", kind: "danger" }),
      ],
    });
  }
}
