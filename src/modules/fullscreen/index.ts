import type { Region } from "@/base/region";
import { ScreenRouter } from "@/lib/screen_router";

/** Screens that anyone may see, logged in or not. */
export function createFullscreenRouter(root: Region): ScreenRouter {
  const router = new ScreenRouter();
  router.addRoute("about", "about", async ({ ended }) => {
    const { default: About } = await import("./about");
    if (!ended.aborted) root.showInstance(About);
  });
  return router;
}
