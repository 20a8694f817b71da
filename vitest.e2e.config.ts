import { availableParallelism } from "node:os";
import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ["e2e/**/*.test.ts"],
    globalSetup: "scripts/chromium.mjs",
    setupFiles: "e2e/support/setup.ts",
    // Runs the hooks in order, since a failed test shows its pages before they are closed.
    sequence: { hooks: "list" },
    // Tests take longer on a busy machine. A wait for the page has a shorter limit than its test,
    // so that the error says what was missing.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    // Tests mostly wait, so several can run at once.
    maxConcurrency: 5,
    maxWorkers: Math.min(2 * availableParallelism(), 8),
    isolate: false,
    silent: "passed-only",
    slowTestThreshold: 60_000,
  },
});
