import { post } from "@/services/requests/sync";
import { accountFields } from "@/services/session/data_model";
import { whenHubEnds } from "@/services/session/lifetime";
import type { Id } from "@/wire/reply";

export type NetworkAction = "networkUpdate" | "resetToFactory" | "unPairDevice";

/** What the screens for the Z-Wave network pass on to the next screen. */
interface Begun {
  pendingAction?: NetworkAction;
  /** The hub or repeater that the action is for. */
  PanelId?: Id;
  /**
   * The hub or repeater whose network was updated last, and the numbers of the devices that the
   * update didn't find.
   */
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

/** Makes the Z-Wave network search for new routes between its devices. */
export const networkUpdate = (panelId: Id) => sendToNetwork(panelId, "StartRediscoveryNetwork");

/** Resets the Z-Wave controller, which forgets its network. */
export const resetToFactory = (panelId: Id) => sendToNetwork(panelId, "ResetDongleToFactory");

function sendToNetwork(
  panelId: Id,
  methodToInvoke: "StartRediscoveryNetwork" | "ResetDongleToFactory",
) {
  const { userName: email, password } = accountFields();
  return post("zwave/InvokeApi", { panelId, email, password, methodToInvoke });
}
