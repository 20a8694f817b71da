/*
 * Handles the requests to arm and disarm a hub, to stop its sirens and to call for a fast
 * response. Arming, disarming and ending an alarm are left to the security functions, while the
 * fast response changes the hub's state right here.
 */
import { id, just, text } from "../checks";
import { emailHubAccount, numericHubAccount, operation, request } from "../endpoint";
import { arm, disarm, endAlarm } from "../security";

const allSirens = 254;
const byPhone = { ...emailHubAccount, phoneType: text };

export const arming = [
  operation(
    "Commands/invokeAPI",
    "Arm",
    "command",
    { ...byPhone, partition: just(0, 1, 2), isForced: just(0, 1) },
    ({ partition, isForced }, { hub, account }) => arm(hub, partition, isForced === 1, account),
  ),
  operation("Commands/invokeAPI", "Disarm", "command", byPhone, (_, { hub, account }) =>
    disarm(hub, account),
  ),
  operation("Commands/invokeAPI", "StopSirens", "command", byPhone, (_, { hub }) => {
    // Ends the alarm whatever its state, unlike `Panels/StartStopSirens` below.
    endAlarm(hub);
    return hub.accept();
  }),
  request(
    "Panels/StartStopSirens",
    "command",
    { username: text, password: text, panelId: id, isStart: just(false) },
    (_, { hub }) => {
      // In any other alarm state the request succeeds without doing anything.
      if (hub.state.AlarmState === allSirens) endAlarm(hub);
    },
  ),
  request("Panels/FastResponse", "command", numericHubAccount, (_, { hub, account }) => {
    // `FrtState` is one of the system fields in polls, so the app learns of the change from its
    // next poll.
    hub.state.FrtState = 2;
    hub.note(506, { user: account, data: "true" });
  }),
];
