import type { Plugin } from "vite";

const source = new URL("../src/platform/module_files.ts", import.meta.url).pathname;

/** Makes each `import()` load its files in a way that can be repeated after a failure. */
export function moduleFiles(): Plugin {
  return {
    name: "module-files",
    apply: "build",
    enforce: "pre",
    config: () => ({
      build: {
        modulePreload: {
          resolveDependencies: (file, others, { hostType }) =>
            hostType === "js" ? [...new Set([file, ...others])] : others,
        },
      },
    }),
    load(id) {
      // The module that the bundler wraps around each `import()`. For one with a `then`, it wraps
      // what follows into a function, which the second export has to call.
      if (id !== "\0vite/preload-helper.js") return null;
      return `import { importModule } from ${JSON.stringify(source)};
        export const __vitePreload = importModule;
        export const __vitePreloadThunk = (run, files) =>
          importModule(run, files).then((rest) => rest());`;
    },
  };
}
