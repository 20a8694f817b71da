/*
 * Ties the "about" route to its screen, whose code is loaded only when the route is opened.
 */
import type { Region } from "@/base/region";
import { loadAllTexts } from "@/i18n/manager";
import { ScreenRouter } from "@/lib/screen_router";

/** Screens that anyone may see, logged in or not. */
export function createFullscreenRouter(root: Region): ScreenRouter {
  const router = new ScreenRouter();
  router.addRoute("about", "about", async ({ ended }) => {
    const [{ default: About }] = await Promise.all([import("./about"), loadAllTexts()]);
    // The user may have left while the code and texts were loading.
    if (!ended.aborted) root.showInstance(About);
  });
  return router;
}
