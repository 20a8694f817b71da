/*
 * Checks which outside scripts are requested and what is queued for analytics, without loading
 * any.
 */
import { expect, test, vi } from "vitest";
import { loadOutsideScripts } from "./outside_scripts";

/** Returns the addresses of the scripts that are loaded. */
function load(): string[] {
  const append = vi.spyOn(document.head, "append").mockReturnValue();
  loadOutsideScripts();
  return append.mock.calls.flat().map((script) => (script as HTMLScriptElement).src);
}

test("without an address nothing is loaded for analytics, and nothing is counted", () => {
  // `load()` comes first in the array, so the two globals are read after it has run.
  expect([load(), globalThis.gtag, globalThis.dataLayer]).toEqual([[], undefined, undefined]);
});

test("the analytics script gets the start time and the account first, and doesn't count screens by itself", () => {
  const address = "https://statistics.example/count.js";
  vi.stubEnv("VITE_ANALYTICS_SCRIPT", address);
  vi.stubGlobal("appProperties", { googleAnalyticsId: "UA-1" });
  expect(load()).toEqual([address]);
  // Each queued command is an `arguments` object, which has to become an array to equal the
  // expected ones.
  expect(globalThis.dataLayer?.map((command) => Array.from(command as IArguments))).toEqual([
    ["js", expect.any(Date)],
    ["config", "UA-1", { send_page_view: false }],
  ]);
});
