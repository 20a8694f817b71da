import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["e2e/**/*.test.ts"],
    // A busy machine may take its time; a person waits less.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    maxConcurrency: 3,
    maxWorkers: 4,
    silent: "passed-only",
  },
});
