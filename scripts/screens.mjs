import { installPackages, run } from "./install.mjs";

// Takes a picture of every screen into the folder "screens".
installPackages();
const env = { ...process.env, SCREENS: "screens" };
run("npx", ["vite", "build", "--logLevel", "warn"], { env });
run("npx", ["vitest", "run", "--config", "vitest.e2e.config.ts", "e2e/screens.test.ts"], { env });
