import type { Plugin } from "vite";
import { readSettings } from "./read_settings.ts";

/** The native shell knows the app by this page's address. */
const page = `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta http-equiv="refresh" content="0; url=../../" />
    <title>Lumivar Home Security App</title>
  </head>
</html>
`;

/**
 * Writes the page that "Retry" opens after a lost connection. It leads to the app, and its folder
 * is named after the version.
 */
export function startPage(): Plugin {
  return {
    name: "start-page",
    configureServer({ middlewares }) {
      middlewares.use(`/${findAddress()}`, (_request, response) => {
        response.setHeader("Content-Type", "text/html").end(page);
      });
    },
    generateBundle() {
      this.emitFile({ type: "asset", fileName: findAddress(), source: page });
    },
  };
}

/** Returns the address that `public/connection_lost.js` makes from the same settings. */
function findAddress(): string {
  const { properties } = readSettings<{ properties: { versionNativeContainer: string } }>(
    "public/properties.js",
  );
  const version = properties?.versionNativeContainer;
  return version ? `${version}/app/index.html` : "app/index.html";
}
