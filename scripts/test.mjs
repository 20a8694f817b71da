import { installPackages, run } from "./install.mjs";

installPackages();

const steps = [
  ["Types", "tsc", ["--noEmit"]],
  ["Linter", "biome", ["check", "."]],
  ["Unit tests", "vitest", ["run"]],
  ["Production build", "vite", ["build", "--logLevel", "warn"]],
  ["Browser tests", "vitest", ["run", "--config", "vitest.e2e.config.ts"]],
];

for (const [name, command, args] of steps) {
  const start = Date.now();
  console.log(`\n— ${name}`);
  run("npx", [command, ...args]);
  console.log(`  ${name}: ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
