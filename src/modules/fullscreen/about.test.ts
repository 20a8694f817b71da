/*
 * Renders the about screen into the page and drives it as a user would, by taps on links and by
 * events of the app cache. The results are read from the screen's text, the address's hash, the
 * windows opened and the popups recorded.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { appCache } from "@/services/phone/app_cache";
import { dataModel } from "@/services/session/data_model";
import { getEula } from "@/services/settings/terms";
import About from "./about";

// With `spy`, the module keeps its real code, but its functions can be watched and given other
// results.
vi.mock("@/services/settings/terms", { spy: true });

const popups: string[] = [];
// Stands in for the display of popups: it reports each one as opened at once, and records when the
// caller closes it.
PubSubService.subscribe("openPopup", ({ popupName, opened }) => {
  popups.push(`${popupName} opened`);
  opened?.({ close: () => popups.push(`${popupName} closed`), whenGone() {} });
});

let about: About;
const tap = (text: string) =>
  [...about.el.querySelectorAll("a")].find((link) => link.textContent?.includes(text))?.click();

beforeEach(() => {
  popups.length = 0;
  location.hash = "#about";
  about = new About().render();
  document.body.append(about.el);
});

afterEach(() => about.remove());

test("the about screen shows the progress of an app update until the download has ended", () => {
  // 1 / 8 is 12.5 %, which is rounded up to 13.
  appCache.trigger("progress", { loaded: 1, total: 8 });
  expect(about.el.textContent).toContain("(13%)");
  appCache.trigger("cached");
  expect(about.el.querySelector("progress")).toBeNull();
});

test("on the about screen, a link opens a new window, and a tap anywhere else leads to the home screen", () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  tap("Licenses");
  expect(open).toHaveBeenCalledWith(`${location.origin}/app/tpn.html`, "_blank", "noopener");
  expect(location.hash).toBe("#about");
  about.el.querySelector("h1")?.click();
  expect(location.hash).toBe("#dashboard");
});

test("the terms of use are requested from the server only after a login; before, a fixed page opens", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  // With false as the result, the screen must stay where it is, so the hash is still "#about" at
  // the end.
  vi.mocked(getEula).mockResolvedValue(false);
  tap("EULA");
  expect(open.mock.calls[0]?.[0]).toContain("/app/eula.html");
  expect(popups).toEqual([]);

  dataModel.session.set({ logged: true, username: "anna@example.com", password: "secret" });
  tap("EULA");
  await vi.waitFor(() => expect(popups).toEqual(["spinner opened", "spinner closed"]));
  expect(getEula).toHaveBeenCalledOnce();
  expect(location.hash).toBe("#about");
});
