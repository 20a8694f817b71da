/*
 * Runs one check against three managers: each loads its list through a stubbed fetch, and the list
 * is then read back from that manager.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { countriesManager } from "./countries_manager";
import { languagesManager } from "./languages_manager";
import { timeZonesManager } from "./time_zones_manager";

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
});

test.each([
  [
    "countries",
    "countries",
    { id: 1, name: "Norway" },
    countriesManager,
    () => countriesManager.get("Countries"),
  ],
  [
    "time zones",
    "TimeZones",
    { TimeZoneId: 5, Name: "Oslo" },
    timeZonesManager,
    () => timeZonesManager.TimeZones,
  ],
  [
    "languages",
    "languages",
    { code: 1, localName: "Norsk" },
    languagesManager,
    () => languagesManager.languagesCode,
  ],
])("an empty entry in the list of %s is left out", async (_list, name, entry, manager, read) => {
  // Of the three entries, null and the object without a name must both go, which leaves just the
  // complete one in the middle.
  const reply = JSON.stringify({ Response: 0, [name]: [null, entry, {}] });
  vi.stubGlobal("fetch", async () => new Response(reply));
  await manager.recoverData();
  expect(read()).toEqual([entry]);
});
