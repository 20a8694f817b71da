import type { Plugin } from "vite";

/** What only pretends to be a house or a phone. */
const pretended = /\/(src\/testing|simulator)\//;

/** Builds no app that has any of it. */
export function realOnly(): Plugin {
  return {
    name: "real-only",
    apply: "build",
    load(id) {
      if (pretended.test(id)) this.error(`${id} is for tests, and mustn't reach the app`);
    },
  };
}
