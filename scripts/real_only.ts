import type { Plugin } from "vite";

/** Modules that simulate a house or a phone. */
const pretended = /\/(src\/testing|simulator)\//;

/** Makes the build fail if one of them would be in the app. */
export function realOnly(): Plugin {
  return {
    name: "real-only",
    apply: "build",
    load(id) {
      if (pretended.test(id)) this.error(`${id} is for tests, and mustn't reach the app`);
    },
  };
}
