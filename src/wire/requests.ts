import type { AccountRequests } from "./account";
import type { ArmBody, ArmingRequests, ArmReply, DisarmBody, StopSirensBody } from "./arming";
import type { ContactRequests } from "./contacts";
import type { DeviceRequests } from "./devices";
import type { EventRequests, SendVideoBody, StopVideoBody } from "./events";
import type { ExternalPartyRequests } from "./external_parties";
import type { HubRequests, PanelSettings, PanelSettingsBody } from "./hubs";
import type { InstallerRequests } from "./installer";
import type { PlanRequests } from "./plan";
import type { PollingRequests } from "./polling";
import type { RegistrationRequests } from "./registration";
import type { Reply } from "./reply";
import type { RuleRequests } from "./rules";
import type { StorageRequests } from "./storage";
import type { UserRequests } from "./users";
import type { ZwaveRequests } from "./zwave";

/** Commands of several families share a path and differ in `methodToInvoke`. */
interface CommandRequests {
  "Commands/invokeAPI": {
    body: ArmBody | DisarmBody | StopSirensBody | StopVideoBody | SendVideoBody;
    reply: ArmReply;
  };
  "Commands/invokeApi": {
    body: PanelSettingsBody;
    reply: Reply & Partial<PanelSettings>;
  };
}

/** Body and reply of each request, by path as it is sent. */
interface Requests
  extends AccountRequests,
    ArmingRequests,
    CommandRequests,
    ContactRequests,
    DeviceRequests,
    EventRequests,
    ExternalPartyRequests,
    HubRequests,
    InstallerRequests,
    PlanRequests,
    PollingRequests,
    RegistrationRequests,
    RuleRequests,
    StorageRequests,
    UserRequests,
    ZwaveRequests {}

export type Path = keyof Requests;
export type Body<P extends Path> = Requests[P]["body"];
export type ReplyTo<P extends Path> = Requests[P]["reply"];
