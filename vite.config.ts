import { availableParallelism } from "node:os";
import { defineConfig } from "vitest/config";
import { singleCodeTables, stepFiles } from "./scripts/first_load.ts";
import { licencePage } from "./scripts/licences.ts";
import { moduleFiles } from "./scripts/module_files.ts";
import { offlineCache } from "./scripts/offline_cache.ts";
import { realOnly } from "./scripts/real_only.ts";
import { startPage } from "./scripts/start_page.ts";
import { simulatorPlugin } from "./simulator/vite_plugin.ts";

const inLib = (file: string) => new URL(`./src/lib/${file}`, import.meta.url).pathname;

export default defineConfig({
  plugins: [
    simulatorPlugin(),
    realOnly(),
    moduleFiles(),
    singleCodeTables(),
    licencePage(),
    startPage(),
    offlineCache(),
  ],
  resolve: {
    tsconfigPaths: true,
    alias: [
      // Backbone imports jQuery if it is there. The client has its own views and doesn't need it.
      { find: "jquery", replacement: inLib("no_jquery.ts") },
      { find: /^underscore$/, replacement: inLib("few_underscore.js") },
    ],
  },
  build: {
    // The oldest WebView and iPhone versions that the README names.
    target: ["chrome111", "ios16.4"],
    assetsInlineLimit: 0,
    rolldownOptions: { output: { codeSplitting: { groups: stepFiles } } },
  },
  test: {
    environment: "happy-dom",
    // Tests run in a time zone with daylight saving time, wherever the machine is.
    env: { TZ: process.env.TZ ?? "America/New_York" },
    include: ["src/**/*.test.ts", "simulator/**/*.test.ts"],
    setupFiles: ["scripts/unit_setup.mjs"],
    // Each test file has modules of its own, at half the cost of a process of its own.
    pool: "vmForks",
    // With a single worker, all test files would share one page.
    maxWorkers: Math.max(availableParallelism() - 1, 2),
    // Tests take longer on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    restoreMocks: true,
    silent: "passed-only",
    slowTestThreshold: 10_000,
  },
});
