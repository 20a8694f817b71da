import { readFileSync } from "node:fs";
import { runInNewContext } from "node:vm";

/** Runs a file of settings as a page does. Returns what it has added to `window`. */
export function readSettings<Added extends object>(file: string): Partial<Added> {
  const window = {};
  runInNewContext(readFileSync(file, "utf8"), { window });
  return window;
}
