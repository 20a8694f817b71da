/*
 * Answers requests about a hub's past events and its video. A clip has no record of its own: it is
 * found through the ImageGroupId of its event in hub.events, both for playing it and for mailing
 * it. Live views depend on state kept in the hub, since hub.filming decides whether another may
 * start.
 */
import type { EventGroups } from "../../src/wire/events";
import type { Id } from "../../src/wire/reply";
import { startLiveView, stopLiveView } from "../cameras";
import { either, id, int, optional, text } from "../checks";
import { deviceTypes, refuse } from "../codes";
import { emailHubAccount, film, hubAccount, operation } from "../endpoint";
import { recordedFilm } from "../film";
import type { Hub } from "../hub";

const clipCodes = "411,418,412";

const findClip = (hub: Hub, key: Id) =>
  hub.events.find((event) => event.ImageGroupId === Number(key));

export const events = [
  operation(
    "Events/InvokeApi",
    "GetEventsHistory",
    "hub",
    {
      ...emailHubAccount,
      numberOfEvents: int,
      eventTypeList: text,
      deviceNameList: optional(either(id, text)),
      fromDate: optional(text),
      toDate: optional(text),
    },
    ({ numberOfEvents, eventTypeList, deviceNameList, fromDate = "", toDate = "~" }, { hub }) => {
      const codes = eventTypeList.split(",").map(Number);
      // No device list gives no keys, which turns the device filter below off. A single number and
      // a text such as "3,7" both pass through String, so one split serves both.
      const keys = deviceNameList === undefined ? [] : String(deviceNameList).split(",");
      const names = keys.map((key) => hub.findDevice(Number(key))?.Name);
      // If the plan starts the history's filters switched on, the request names the devices to
      // leave out. Otherwise it names the devices to show.
      const isOfClips = eventTypeList === clipCodes;
      // Clip requests are told apart by their exact code text, and their names are always the ones
      // to show. If leavesOut is true and names is ["Door"], an event of "Door" gives true !==
      // true and is dropped, while one of "Hall" gives false !== true and stays.
      const leavesOut = !isOfClips && hub.plan.settings.HistoryFilters !== "disabled";
      // Times are compared as text. The defaults "" and "~" sort before and after anything that
      // starts with a digit, so a missing bound excludes nothing. The start is inclusive and the
      // end exclusive.
      const found = hub.events.filter(
        ({ EventCodeId, Header }) =>
          codes.includes(EventCodeId) &&
          (!keys.length || names.includes(Header.DeviceLabel ?? undefined) !== leavesOut) &&
          Header.LocalTime >= fromDate &&
          Header.LocalTime < toDate,
      );
      // Each event becomes a group of its own, so numberOfEvents limits groups and events alike.
      const groups: EventGroups = found.slice(0, numberOfEvents).map((event) => ({
        Events: [event],
      }));
      return { Events: JSON.stringify(groups) };
    },
  ),
  film("Video/StartVideo", { ...hubAccount, cameraId: int }, (body, { hub, account, member }) => {
    const camera = hub.findNumbered(body.panelId, deviceTypes.camera, body.cameraId);
    if (!camera) return refuse.VideoFailedIllegalDevice;
    if ("ComfortVideo" in hub.plan.userRestrictedActions) {
      return refuse.ActionInvalidByServicePackage;
    }
    if (!member.canViewComfortVideo) return refuse.AccessDenied;
    // An alarm recording gets its own refusal, so it must be tested before the general check for
    // other filming.
    if (hub.filming === "alarm") return refuse.ClipInProgress;
    if (hub.filming !== "nothing") return refuse.StreamInProcess;
    return { Value: hub.newCommandId(), film: startLiveView(hub, camera, account) };
  }),
  film("Video/GetVideo", { ...hubAccount, videoId: id }, ({ videoId }, { hub }) => {
    const event = findClip(hub, videoId);
    if (!event) return refuse.VideoDeleted;
    const startedAt = Date.parse(event.Header.LocalTime);
    return { Value: hub.newCommandId(), film: recordedFilm(startedAt) };
  }),
  operation(
    "Commands/invokeAPI",
    "StopVideo",
    "command",
    { ...emailHubAccount, cameraId: int },
    (_, { hub }) => {
      stopLiveView(hub);
      return hub.accept();
    },
  ),
  operation(
    "Commands/invokeAPI",
    "SendVideoViaEmail",
    "hub",
    {
      ...emailHubAccount,
      toEmailAddress: text,
      emailSubject: text,
      emailBody: text,
      attachmentName: text,
      videoSessionId: id,
    },
    (body, { cloud, hub, account }) => {
      if (account.emailConfirmation === 1) return refuse.EmailNotConfirmed;
      if (!findClip(hub, body.videoSessionId)) return refuse.VideoConversionFailure;
      cloud.mails.push({
        to: body.toEmailAddress,
        subject: body.emailSubject,
        body: body.emailBody,
        attachment: body.attachmentName,
      });
      return { Value: true };
    },
  ),
];
