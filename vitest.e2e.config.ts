import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ["e2e/**/*.test.ts"],
    globalSetup: "scripts/chromium.mjs",
    setupFiles: "e2e/support/setup.ts",
    // A failed test shows its pages before it closes them.
    sequence: { hooks: "list" },
    // Everything takes longer on a busy machine. What waits for the page gives up before its test
    // does, and so tells what it has waited for.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    // Most of a test is waiting.
    maxConcurrency: 5,
    maxWorkers: 8,
    isolate: false,
    silent: "passed-only",
    slowTestThreshold: 60_000,
  },
});
