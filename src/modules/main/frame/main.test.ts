/*
 * Runs the real frame with a trivial screen and checks what happens around a change of screen:
 * removal, title, focus, menu swipes and the way back. A new frame is attached to the document
 * before each test and removed after it. The tests go through a helper that activates a screen as
 * the router would, so the order of visits within a test matters: the frame compares each screen
 * with the one before.
 */
import { html } from "lit-html";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { fromHere, untilNextRoute } from "@/lib/screen_router";
import { type FramedScreen, screen } from "@/modules/main/screen";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { endHub } from "@/services/session/lifetime";
import MainView from "./main";

class House extends View {
  override template = () => html`<p>Front door</p>`;
}

let frame: MainView;

beforeEach(() => {
  frame = new MainView();
  document.body.append(frame.render().el);
  // The show event is triggered by hand, since no region shows the frame here. It fills the
  // header, menu and footer.
  frame.triggerMethod("show");
});
afterEach(() => frame.remove());

/**
 * Sets the address to the pattern itself, because the frame uses the address as the key that tells
 * screens apart. Animations are off by default, so that the screen before doesn't linger; a test
 * can override this with its look.
 */
async function visit(pattern: string, look: Partial<FramedScreen> = {}) {
  const row = screen({ load: async () => ({ default: House }), title: () => "Devices" });
  const { signal: ended } = new AbortController();
  const shown = { ...row, animation: "none", ...look } as const;
  location.hash = pattern;
  await frame.activate(shown, { pattern, params: {}, ended });
  return frame.regions.content.currentView;
}

test("a hub switch removes the current screen, unless that is the home screen", async () => {
  const control = await visit("zwaves/:id");
  // Requests of the screen may fail when it is removed. By then `isHere` has to be false, so that
  // they don't lead the user back.
  const { isHere } = fromHere();
  control?.whenRemoved(() => expect(isHere()).toBe(false));
  endHub();
  expect([control?.isRemoved, frame.find(".js-content")?.textContent]).toEqual([true, ""]);

  // The previous screen has to be removed, too, although it is still sliding out.
  const contacts = await visit("emergency");
  // The animation "level" makes this screen slide in, so the contacts are still in the document
  // while it arrives.
  const home = await visit("dashboard", { animation: "level" });
  // Makes sure that there really are two living screens, or the removal checked below would prove
  // nothing.
  expect([contacts?.isRemoved, home === contacts]).toEqual([false, false]);
  // This signal stands for work bound to the present route. The hub's end has to abort it even
  // though the home screen stays and no new address is opened.
  const onTheWay = untilNextRoute();
  endHub();
  expect(onTheWay.aborted).toBe(true);
  expect([contacts?.isRemoved, home?.isRemoved]).toEqual([true, false]);
  expect(frame.find(".js-content")?.textContent).toBe("Front door");
});

test("if the next screen has the same title, the title gets the focus, so that screen readers read it again", async () => {
  const focused = () => document.activeElement?.className;
  await visit("rules");
  await visit("zwaves", { title: () => "Smart Home" });
  // An empty class name means that the page body has the focus: the title changed from "Devices"
  // to "Smart Home", so it needn't be focused.
  expect(focused()).toBe("");
  await visit("zwaves/:id", { title: () => "Smart Home" });
  expect(focused()).toBe("header-heading");
  // With the focus on a header button, the same title on the next screen must not take it away.
  frame.find(".js-show-menu, .js-back-menu")?.focus();
  await visit("zwaves", { title: () => "Smart Home" });
  expect(focused()).toContain("icon-button");
});

test("while the home screen waits for the first poll, its title is shown, and the previous screen is removed", async () => {
  const title = () => frame.find("h1")?.textContent?.trim();
  const wait = () => {
    const home = screen({ load: async () => ({ default: House }), title: () => "Cottage" });
    const { signal: ended } = new AbortController();
    return frame.prepare(home, { pattern: "dashboard", params: {}, ended });
  };
  const devices = await visit("controls");
  await vi.waitFor(() => expect(title()).toBe("Devices"));
  // Nobody would hear a title that changes below a popup.
  const header = frame.find(".js-header") as HTMLElement;
  // An inert header is what the frame sees when a popup covers it, so the preparation has to wait.
  header.inert = true;
  const isReplaced = wait();
  // Gives the waiting preparation time to go wrong: if it ignored the covered header, the title
  // would have changed by now.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(title()).toBe("Devices");
  header.inert = false;
  await isReplaced;
  await vi.waitFor(() => expect(title()).toBe("Cottage"));
  expect(devices?.isRemoved).toBe(true);
  // At a hub switch, a home screen that is already there stays.
  const home = await visit("dashboard");
  // The frame already shows the section "dashboard", so the preparation returns before it removes
  // anything.
  await wait();
  expect(home?.isRemoved).toBe(false);
});

test("a swipe opens the menu, but not in a video player", async () => {
  // Closes the menu first, so that the result comes from this swipe alone. The finger moves from
  // 10 to 200, which is to the right and opens the menu in a left-to-right layout.
  const swipe = () => {
    frame.closeMenu();
    const touch = (type: string, clientX: number) => {
      const touches = [{ clientX, clientY: 0 }];
      frame.el.dispatchEvent(Object.assign(new Event(type), { touches, changedTouches: touches }));
    };
    touch("touchstart", 10);
    touch("touchend", 200);
    return frame.el.classList.contains("menu-animated-in");
  };
  // The first visit also turns the swipes on, because hideAside goes from undefined to false.
  await visit("dashboard");
  expect(swipe()).toBe(true);
  await visit("video_player", { hideAside: true });
  expect(swipe()).toBe(false);
  // Leaving the player has to turn the swipes on again, as hideAside changes back to false.
  await visit("controls");
  expect(swipe()).toBe(true);
});

test("an installer goes back from the device list to the installation tool", async () => {
  const opened: string[] = [];
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName }) =>
    opened.push(popupName),
  );
  const isInstalling = vi.spyOn(installationToolService, "isInInstallationMode");
  const goBackFrom = async (address: string) => {
    location.hash = address;
    await visit(address.slice(1), { back: "dashboard" });
    frame.goBack();
    return location.hash;
  };
  isInstalling.mockReturnValue(true);
  // The address stays, since the popup opens in place of the usual way back to "dashboard".
  expect([await goBackFrom("#controls"), opened]).toEqual([
    "#controls",
    ["installationToolDashboard"],
  ]);
  isInstalling.mockReturnValue(false);
  expect(await goBackFrom("#controls")).toBe("#dashboard");
  remove();
});
