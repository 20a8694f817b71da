import { PubSubService } from "@/base/bus";
import { openPopup } from "@/lib/popups";
import { isLoadingScreen } from "@/lib/screen_router";
import type { Look } from "@/modules/main/screen";
import { exitApp } from "@/platform/app_life";
import { isCameraAtWork } from "@/services/cameras/camera_work";
import { onlineService } from "@/services/hub/online_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { navigationState } from "@/services/navigation/navigation_state";

/** The addresses at which the back key closes the app. */
const exits = ["", "#login", "#logout", "#dashboard"];

/** The fields of the present screen that decide where the way back leads. */
type Place = Pick<Look, "toplevel" | "back">;

/** Handles the phone's back key, unless it has closed the menu. */
export function goBackByKey(place: Place): void {
  if (isLoadingScreen()) stayHere();
  else if (exits.includes(location.hash)) exitApp();
  else if (place.toplevel) location.hash = "#dashboard";
  else goBack(place);
}

/**
 * Whether the back key does nothing: while the phone is offline, and while the app works with a
 * camera.
 */
export const isBusy = (): boolean => onlineService.isOffline() || isCameraAtWork();

/** Goes back as the arrow in the header does. */
export function goBack({ back }: Place): void {
  console.log("tap --> goBack");
  if (isLoadingScreen()) {
    stayHere();
    return;
  }
  const isDeviceList = location.hash === "#controls" || location.hash.startsWith("#controls&");
  if (isDeviceList && installationToolService.isInInstallationMode()) {
    openPopup("installationToolDashboard");
    return;
  }
  navigationState.checkIfCanGoBack(() => {
    if (back) goTo(back);
    else PubSubService.publish("routeBack");
  });
}

/**
 * Keeps the present screen if the user goes back while the next one is still being loaded. If they
 * have gone back already, that goes on.
 */
function stayHere(): void {
  if (navigationState.isGoingBack()) return;
  location.hash = `#${navigationState.getLastPage() ?? "dashboard"}`;
}

function goTo(backLink: string): void {
  if (backLink === "installationToolDashboard") openPopup("installationToolDashboard");
  else navigationState.goUp(backLink);
}
