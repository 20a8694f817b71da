/*
 * Checks that the icon names used by the app have drawings, and that an icon rendered before its
 * drawing is there gets its path afterwards. The tests render into elements outside the page and
 * read the path's `d` attribute. Drawings stay loaded from one test to the next, since the icon
 * module keeps them.
 */
import { render } from "lit-html";
import { expect, test, vi } from "vitest";
import { fontIcons } from "@/i18n/nls/fontIcons";
import { icons } from "@/i18n/nls/icons";
import { describeEvent } from "@/services/history/event_row";
import { createSimulator } from "../../../simulator/simulator";
import { addDrawings, classIcon, icon } from ".";
import { first } from "./first";
import { home } from "./home";
import { later } from "./later";

/**
 * `vi.mock` runs before the imports, so the function it hands out has to be created by
 * `vi.hoisted`, which runs early as well.
 */
const { reported } = vi.hoisted(() => ({ reported: vi.fn() }));
vi.mock("@/base/report_error", () => ({ reportError: reported }));

/**
 * Collects the non-empty strings at any depth: `{ a: "x", b: { c: "y", d: "" } }` gives "x" and
 * "y".
 */
function names(table: object): string[] {
  return Object.values(table).flatMap((value) =>
    typeof value === "object" ? names(value) : value ? [value] : [],
  );
}

test("every icon that is named in the icon tables or used by the history has a drawing", () => {
  const drawings = { ...first, ...home, ...later };
  const past = createSimulator().house().hub.events.map(describeEvent);
  const ofEvents = past.flatMap(
    ({ familyFont, familyStatusFont }) =>
      `${familyFont} ${familyStatusFont}`.match(/\bicon?-\S+/g) ?? [],
  );
  const named = new Set([...names(fontIcons), ...names(icons), ...ofEvents]);
  expect([...named].filter((name) => !(name in drawings))).toEqual([]);
});

test("an icon whose drawing comes in a later file appears as soon as that file has loaded", async () => {
  const place = document.createElement("div");
  render(icon("icon-ic_siren", "Siren"), place);
  await expect
    .poll(() => place.querySelector("path")?.getAttribute("d"))
    .toBe(later["icon-ic_siren"]);
  expect(place.querySelector("svg")?.getAttribute("aria-label")).toBe("Siren");
});

test("an icon without a drawing is reported, and appears as soon as a drawing is added", async () => {
  const place = document.createElement("div");
  render(classIcon("icon-ic_unheard_of red_icon"), place);
  await expect
    .poll(() => String(reported.mock.lastCall?.[0]))
    .toContain('"icon-ic_unheard_of" has no drawing');
  // Nothing is rendered again after this call: `addDrawings` itself has to fill the path of the
  // waiting icon.
  addDrawings({ "icon-ic_unheard_of": "M1 1" });
  expect(place.querySelector("path")?.getAttribute("d")).toBe("M1 1");
});

test("`classIcon` draws the icon that is named among the style classes, and gives it all of these classes", () => {
  const place = document.createElement("div");
  render(classIcon("battery-hub-dead icon-battery_hub_dead_line red_icon"), place);
  const svg = place.querySelector("svg");
  expect(svg?.dataset.icon).toBe("icon-battery_hub_dead_line");
  expect(svg?.classList.contains("red_icon")).toBe(true);
});
