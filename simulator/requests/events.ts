import type { EventGroups } from "../../src/wire/events";
import { either, id, int, optional, text } from "../checks";
import { emailHubAccount, operation } from "../endpoint";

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
      const names =
        deviceNameList === undefined
          ? undefined
          : String(deviceNameList)
              .split(",")
              .map((key) => hub.findDevice(Number(key))?.Name);
      const found = hub.events.filter(
        ({ EventCodeId, Header }) =>
          codes.includes(EventCodeId) &&
          (!names || names.includes(Header.DeviceLabel ?? undefined)) &&
          Header.LocalTime >= fromDate &&
          Header.LocalTime < toDate,
      );
      const groups: EventGroups = found.slice(0, numberOfEvents).map((event) => ({
        Events: [event],
      }));
      return { Events: JSON.stringify(groups) };
    },
  ),
  operation(
    "Commands/invokeAPI",
    "StopVideo",
    "command",
    { ...emailHubAccount, cameraId: int },
    (_, { hub }) => hub.accept(),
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
    ({ toEmailAddress, emailSubject, emailBody }, { cloud }) => {
      cloud.mails.push({ to: toEmailAddress, subject: emailSubject, body: emailBody });
      return { Value: true };
    },
  ),
];
