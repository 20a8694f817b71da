import type { Region } from "@/base/region";
import { focusTitle } from "@/common/templates";
import { loadAllTexts } from "@/i18n/manager";
import { clearNativeStorage } from "@/lib/plugins_util";
import { ScreenRouter } from "@/lib/screen_router";
import { ftrManager } from "@/services/registration/ftr_manager";
import { withSpinner } from "@/services/requests/waits";
import { loginRecord } from "@/services/session/login_record";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { loginScreens } from "./screens";

const entrances = ["login", "changePasswordExpired"];

/**
 * Creates the router for login and registration, where a screen's name is its address. A logged-in
 * user is sent to the home screen, otherwise these screens would be a way around the PIN.
 */
export function createLoginRouter(root: Region): ScreenRouter {
  const router = new ScreenRouter();
  for (const [name, { load, needsHub, needsOwner, needsTerms, continuesLogin }] of Object.entries(
    loginScreens,
  )) {
    router.addRoute(name, name, async ({ ended }) => {
      if (sessionState.alreadyLoggedIn()) {
        location.replace("#dashboard");
        return;
      }
      if (!continuesLogin) loginService.giveUp();
      // Going back to the login ends a registration, so that the next user finds no data of it.
      if (name === "login" && ftrManager.isUnderWay()) sessionState.forget();
      else if (name !== "login" && !continuesLogin) ftrManager.begin();
      if (needsTerms && loginRecord.mustReadTerms()) {
        location.replace("#login");
        return;
      }
      if (needsOwner && !ftrManager.getNewHub()) {
        location.replace("#login");
        return;
      }
      if (needsHub && !ftrManager.getSerial()) {
        location.replace("#ftrStepOne");
        return;
      }
      if (entrances.includes(name)) clearNativeStorage();
      const loadScreen = () => Promise.all([load(), name !== "login" && loadAllTexts()]);
      // In the middle of a login, the spinner stays until the next screen is there. Otherwise staff
      // could still log out on the screen before, and the login would go on without them.
      const [{ default: Screen }] = await (continuesLogin ? withSpinner(loadScreen) : loadScreen());
      if (!ended.aborted) focusTitle(root.showInstance(Screen, {}, { key: name })?.el);
    });
  }
  return router;
}
