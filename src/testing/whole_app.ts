import { openPage } from "@/app";
import { blockingPopups } from "@/blocking_popups";
import { popups } from "@/popups";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "@/services/session/data_model";
import { startServices } from "@/services/start";
import { startHouseServices } from "@/services/start_house";

/** Lays out the page and starts the popups. */
export function openPageWithPopups(): void {
  openPage();
  popupManager.start(popups);
  blockingLayerPopupManager.start(blockingPopups);
}

/** Starts the page, the popups and the services as after a login, without a screen. */
export async function startWholeApp(): Promise<void> {
  openPageWithPopups();
  await dataModel.start();
  startServices();
  startHouseServices();
}
