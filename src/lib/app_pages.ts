import { openWebPage } from "@/platform/web_page";

/** Opens the target of a setting: a web address, or the path of a page that comes with the app. */
export function openAppPage(target = ""): void {
  openWebPage(target.includes("http") ? target : appFolder() + target);
}

function appFolder(): string {
  const { origin, pathname } = location;
  return origin + pathname.slice(0, Math.max(pathname.indexOf("/app/"), 0));
}
