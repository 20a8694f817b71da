import type { Plugin, Rolldown } from "vite";

const start = "/src/main.ts";
const firstScreen = "/src/modules/login/login_screen.ts";

let needed: Set<string> | undefined;

/** One file for all that the app needs to start, where the bundler would make a dozen. */
export const startFile: Rolldown.CodeSplittingGroup = {
  debugName: "start",
  name: (id, bundle) => {
    needed ??= collect(bundle);
    return needed.has(id) ? "start" : null;
  },
};

function collect(bundle: Rolldown.ChunkingContext): Set<string> {
  const found = new Set([new URL(`..${start}`, import.meta.url).pathname]);
  for (const id of found) {
    for (const imported of bundle.getModuleInfo(id)?.importedIds ?? []) found.add(imported);
  }
  return found;
}

/** Lets the browser fetch the login screen together with the app, not after it. */
export function preloadFirstScreen(): Plugin {
  return {
    name: "preload-first-screen",
    transformIndexHtml: {
      order: "post",
      handler(html, { bundle = {} }) {
        const screen = Object.values(bundle).find(
          (each) => each.type === "chunk" && each.facadeModuleId?.endsWith(firstScreen),
        );
        if (screen?.type !== "chunk") return [];
        return [screen.fileName, ...screen.imports]
          .filter((file) => !html.includes(file))
          .map((file) => ({
            tag: "link",
            attrs: { rel: "modulepreload", crossorigin: true, href: `/${file}` },
          }));
      },
    },
  };
}
