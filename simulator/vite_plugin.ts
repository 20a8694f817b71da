import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { type Plugin, type PreviewServer, runnerImport, type ViteDevServer } from "vite";

const entry = fileURLToPath(new URL("./develop.ts", import.meta.url));

/** Serves the simulated cloud with the app. Builds and unit tests never load it. */
export function simulatorPlugin(): Plugin {
  return {
    name: "simulated-cloud",
    configureServer: (server) => start(server, server.config.publicDir),
    configurePreviewServer: (server) => start(server, server.config.build.outDir),
  };
}

async function start(server: ViteDevServer | PreviewServer, publicFolder: string) {
  if (!server.httpServer) return;
  const { module, dependencies } = await runnerImport<typeof import("./develop")>(entry);
  // The development server starts anew when one of these files changes. The accounts depend on the
  // build's settings.
  const settings = join(publicFolder, "app/properties.js");
  server.config.configFileDependencies.push(entry, settings, ...dependencies);
  module.addSimulator(server, publicFolder);
}
