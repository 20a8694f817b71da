import { post } from "@/services/requests/sync";
import { accountFields } from "@/services/session/data_model";
import { whenHubEnds } from "@/services/session/lifetime";
import type { Id } from "@/wire/reply";

export type NetworkAction = "networkUpdate" | "resetToFactory" | "unPairDevice";

/** What the screens about the network have begun, for the one that goes on with it. */
interface Begun {
  pendingAction?: NetworkAction;
  /** The hub or repeater that was chosen for it. */
  PanelId?: Id;
  /** Whose network was updated last, and the numbers of the devices that weren't found. */
  updatedPanelId?: Id;
  missing?: string;
}

let begun: Begun = {};

export const getTmpData = () => begun;

export function setTempData(data: Begun): void {
  begun = data;
}

export const clearTmpData = () => setTempData({});

whenHubEnds(clearTmpData);

/** Looks for the ways between the Z-Wave devices anew. */
export const networkUpdate = (panelId: Id) => sendToNetwork(panelId, "StartRediscoveryNetwork");

/** Lets the controller forget its network. */
export const resetToFactory = (panelId: Id) => sendToNetwork(panelId, "ResetDongleToFactory");

function sendToNetwork(
  panelId: Id,
  methodToInvoke: "StartRediscoveryNetwork" | "ResetDongleToFactory",
) {
  const { userName: email, password } = accountFields();
  return post("zwave/InvokeApi", { panelId, email, password, methodToInvoke });
}
