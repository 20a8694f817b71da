import { openPage } from "@/app";
import { blockingPopups } from "@/blocking_popups";
import { popups } from "@/popups";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "@/services/session/data_model";
import { startServices } from "@/services/start";
import { startHouseServices } from "@/services/start_house";

/** The page with all popups. */
export function openPageWithPopups(): void {
  openPage();
  popupManager.start(popups);
  blockingLayerPopupManager.start(blockingPopups);
}

/** The page with popups and services, as after a login, and no screen yet. */
export async function startWholeApp(): Promise<void> {
  openPageWithPopups();
  await dataModel.start();
  startServices();
  startHouseServices();
}
