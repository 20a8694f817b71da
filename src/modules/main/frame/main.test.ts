import { html } from "lit-html";
import { expect, test } from "vitest";
import { View } from "@/base/view";
import { fromHere, untilNextRoute } from "@/lib/screen_router";
import { screen } from "@/modules/main/screen";
import { endHub } from "@/services/session/lifetime";
import MainView from "./main";

class House extends View {
  override template = () => html`<p>Front door</p>`;
}

test("a hub's screens end with it, and the home screen goes on to the next", async () => {
  const frame = new MainView();
  document.body.append(frame.render().el);
  frame.triggerMethod("show");
  const row = screen({ load: async () => ({ default: House }), title: () => "Devices" });
  const visit = async (pattern: string, animation: "none" | "level" = "none") => {
    const { signal: ended } = new AbortController();
    location.hash = pattern;
    await frame.activate({ ...row, animation }, { pattern, params: {}, ended });
    return frame.regions.content.currentView;
  };
  const control = await visit("zwaves/:id");
  // What the screen had begun fails now, and would lead back.
  const { isHere } = fromHere();
  control?.whenRemoved(() => expect(isHere()).toBe(false));
  endHub();
  expect([control?.isRemoved, frame.find(".js-content")?.textContent]).toEqual([true, ""]);

  // What has been left ends, too, though it still moves away.
  const contacts = await visit("emergency");
  const home = await visit("dashboard", "level");
  expect([contacts?.isRemoved, home === contacts]).toEqual([false, false]);
  const onTheWay = untilNextRoute();
  endHub();
  expect(onTheWay.aborted).toBe(true);
  expect([contacts?.isRemoved, home?.isRemoved]).toEqual([true, false]);
  expect(frame.find(".js-content")?.textContent).toBe("Front door");
  frame.remove();
});
