/*
 * Adds modulepreload links to the built page for the login screen's chunk and the chunks it
 * imports statically, leaving out files that the page names already.
 */
import type { Plugin } from "vite";

const firstScreen = "/src/modules/login/views/main.ts";

/** Lets the browser fetch the login screen together with the app, not after it. */
export function preloadFirstScreen(): Plugin {
  return {
    name: "preload-first-screen",
    transformIndexHtml: {
      order: "post",
      handler(html, { bundle = {} }) {
        const chunk = Object.values(bundle).find(
          (each) => each.type === "chunk" && each.facadeModuleId?.endsWith(firstScreen),
        );
        // On the development server there is no bundle, so nothing is added.
        if (chunk?.type !== "chunk") return [];
        return [chunk.fileName, ...chunk.imports]
          .filter((file) => !html.includes(file))
          .map((file) => ({
            tag: "link",
            attrs: { rel: "modulepreload", crossorigin: true, href: `/${file}` },
          }));
      },
    },
  };
}
