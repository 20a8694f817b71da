import type { Region } from "@/base/region";
import { clearNativeStorage } from "@/lib/plugins_util";
import { ScreenRouter } from "@/lib/screen_router";
import { sessionState } from "@/services/session/session_state";
import { loginScreens } from "./screens";

const entrances = ["login", "changePasswordExpired"];

/** A logged-in user has no business there, and nobody gets past the PIN that way. */
const forVisitors = [...entrances, "eulaAndPrivacyNoticeGeneric", "emailConfirmationGeneric"];

/** Login and registration: each screen has its name for an address. */
export function createLoginRouter(root: Region): ScreenRouter {
  const router = new ScreenRouter();
  for (const [name, { load, options }] of Object.entries(loginScreens)) {
    router.addRoute(name, name, async ({ ended }) => {
      if (forVisitors.includes(name) && sessionState.alreadyLoggedIn()) {
        location.hash = "#dashboard";
        return;
      }
      if (entrances.includes(name)) clearNativeStorage();
      const { default: Screen } = await load();
      if (!ended.aborted) root.showInstance(Screen, options?.() ?? {}, { key: name });
    });
  }
  return router;
}
