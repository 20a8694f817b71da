import { PubSubService } from "@/base/bus";
import { openPopup } from "@/lib/popups";
import { isOnTheWay } from "@/lib/screen_router";
import type { Look } from "@/modules/main/screen";
import { exitApp } from "@/platform/app_life";
import { isCameraAtWork } from "@/services/cameras/camera_work";
import { onlineService } from "@/services/hub/online_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { navigationState } from "@/services/navigation/navigation_state";

/** Where the back key leaves the app. */
const exits = ["", "#login", "#logout", "#dashboard"];

/** Of the screen on show. */
type Place = Pick<Look, "toplevel" | "back">;

/** The phone's back key, after an open menu has had its turn. */
export function goBackByKey(place: Place): void {
  if (isOnTheWay()) stayHere();
  else if (exits.includes(location.hash)) exitApp();
  else if (place.toplevel) location.hash = "#dashboard";
  else goBack(place);
}

/** An offline phone and the work with a camera must not be left. */
export const isBusy = (): boolean => onlineService.isOffline() || isCameraAtWork();

/** The header's back arrow. */
export function goBack({ back }: Place): void {
  console.log("tap --> goBack");
  if (isOnTheWay()) {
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

/** The next screen takes its time, and the user has thought better of it. */
function stayHere(): void {
  location.hash = `#${navigationState.getLastPage() ?? "dashboard"}`;
}

function goTo(backLink: string): void {
  if (backLink === "installationToolDashboard") openPopup("installationToolDashboard");
  else navigationState.goUp(backLink);
}
