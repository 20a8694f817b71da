import { spawnSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";
import { run } from "./install.mjs";

/** By preference: the first one has no window, and is twice as fast. */
const names = [
  "chromium-headless-shell",
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "chrome",
];

export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const name of names) {
    for (const folder of (process.env.PATH ?? "").split(delimiter)) {
      const path = join(folder, name);
      try {
        accessSync(path, constants.X_OK);
        return path;
      } catch {}
    }
  }
  return undefined;
}

/** Finds a Chromium for the browser tests, or installs Debian's if it may. */
export function ensureChromium() {
  const found = findChromium();
  if (found) return found;
  const hasApt = spawnSync("apt-get", ["--version"]).status === 0;
  if (process.getuid?.() === 0 && hasApt) {
    console.log("Installing Chromium for the browser tests …");
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    run("apt-get", ["update", "-qq"], { env });
    const isOffered = (name) => spawnSync("apt-cache", ["show", name]).status === 0;
    const name = names.find(isOffered) ?? "chromium";
    run("apt-get", ["install", "-y", "-qq", name], { env });
    const installed = findChromium();
    if (installed) return installed;
  }
  console.error(
    "The browser tests need Chromium. Install it (Debian: apt-get install chromium-headless-shell) " +
      "or set CHROMIUM to its path.",
  );
  process.exit(1);
}

/** Runs before the browser tests, however they are started. */
export function setup() {
  process.env.CHROMIUM = ensureChromium();
}
