import type { Region } from "@/base/region";
import { ScreenRouter } from "@/lib/screen_router";
import { loadScreen } from "@/modules/main/screens";
import { appState } from "@/services/navigation/app_state";

/** Screens that anyone may see, logged in or not. */
export function createFullscreenRouter(root: Region): ScreenRouter {
  const router = new ScreenRouter();
  router.addRoute("about", "about", async ({ ended }) => {
    const About = await loadScreen("fullscreen/about");
    if (ended.aborted) return;
    appState.trigger("pageChange", "about");
    root.showInstance(About);
  });
  return router;
}
