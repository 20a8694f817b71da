import { copyFileSync, mkdirSync } from "node:fs";
import { installPackages, run } from "./install.mjs";

/** The pictures that the README shows. */
const shown = ["home-night", "home-alarm", "smart-home", "rule-editor"];

// Takes a picture of every screen and saves it in the folder "screens".
installPackages();
const env = { ...process.env, SCREENS: "screens" };
run("npx", ["vite", "build", "--logLevel", "warn"], { env });
run("npx", ["vitest", "run", "--config", "vitest.e2e.config.ts", "e2e/screens.test.ts"], { env });

if (!Object.keys(env).some((name) => name.startsWith("SCREEN_"))) {
  mkdirSync("docs", { recursive: true });
  for (const name of shown) copyFileSync(`screens/${name}-light.png`, `docs/${name}.png`);
}
