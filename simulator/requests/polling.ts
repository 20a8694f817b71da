/*
 * Answers an app's request for the state of a hub. Of the two body shapes, the second may carry
 * `lastUpdateTime`; without it, `poll` gets `undefined`.
 */
import { either, id, just, optional, record, text } from "../checks";
import { refuse } from "../codes";
import { account, request } from "../endpoint";
import { poll } from "../polling";

const check = either(
  record({ ...account, panelId: optional(id) }),
  record({
    phoneType: just("4"),
    panelId: id,
    lastUpdateTime: optional(text),
    username: text,
    password: text,
  }),
);

export const polling = [
  request("systemstatus/getState", "hub", check, (body, { hub, account }) => {
    // While an installer is at work on the hub, other accounts are refused.
    if (hub.installation && hub.installation.installer !== account.email) {
      return refuse.InPanelInstallationMode;
    }
    return poll(hub, account, "lastUpdateTime" in body ? body.lastUpdateTime : undefined);
  }),
];
