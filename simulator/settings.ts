import { readFileSync } from "node:fs";
import { runInNewContext } from "node:vm";
import type { AppProperties } from "../src/lib/app_properties";

export const settingsFile = "public/app/properties.js";

/** The build's settings, as the app's page loads them. */
export const settings = readSettings();

function readSettings(): Partial<AppProperties> {
  const window: { appProperties?: Partial<AppProperties> } = {};
  runInNewContext(readFileSync(settingsFile, "utf8"), { window });
  return window.appProperties ?? {};
}
