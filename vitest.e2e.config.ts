import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ["e2e/**/*.test.ts"],
    globalSetup: "scripts/chromium.mjs",
    // Everything takes longer on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A machine that stalls may lose a test once; what is broken fails every time.
    retry: 2,
    expect: { poll: { timeout: 20_000 } },
    maxConcurrency: 3,
    maxWorkers: 4,
    silent: "passed-only",
  },
});
