import { readFile } from "node:fs/promises";
import type { IncomingMessage } from "node:http";
import { join } from "node:path";
import { text as readText } from "node:stream/consumers";
import { type Connect, preview } from "vite";
import { pretendCardFields } from "./card_fields";
import { drawNow, send } from "./film";
import { api, settingsForTests } from "./settings";
import { apiPathOf, type Simulator } from "./simulator";

/**
 * Answers requests like the cloud server, and sets the app's properties so that it sends its
 * requests here. `script` runs in the page before the app, and can change more properties.
 */
export function serve(
  simulator: Simulator,
  publicFolder: string,
  script = "",
): Connect.NextHandleFunction {
  return async (request, response, next) => {
    const { url = "", method } = request;
    if (url.split("?")[0] === "/app/properties.js") {
      const file = join(publicFolder, "app/properties.js");
      const properties = await readFile(file, "utf8").catch(() => undefined);
      if (properties === undefined) return next();
      response.setHeader("Content-Type", "text/javascript");
      response.end(
        `${properties}
appProperties.domain = location.origin + "/";
appProperties.api = "${api}";
${script}
(${pretendCardFields})();
`,
      );
      return;
    }
    if (url.startsWith("/simulated-camera/")) {
      response.setHeader("Content-Type", "image/jpeg");
      setTimeout(() => response.end(drawNow()), 200);
      return;
    }
    const path = apiPathOf(url);
    if (!path) return next();
    if (method !== "POST") return void response.writeHead(405).end();

    const answer = simulator.exchange(path, await readBody(request));
    const { status, headers, text, film, delay, until, isDropped } = answer;
    if (isDropped) return;
    await until;
    setTimeout(() => {
      response.writeHead(status, headers);
      if (!film) return void response.end(text);
      const write = (bytes: Uint8Array) => response.write(bytes);
      response.on(
        "close",
        send(film, write, () => response.end()),
      );
    }, delay);
  };
}

async function readBody(request: IncomingMessage) {
  try {
    return JSON.parse(await readText(request)) ?? undefined;
  } catch {
    return undefined;
  }
}

const settingsForBrowserTests = {
  ...settingsForTests,
  // Tests tap faster than people do. So the app drops a repeated request as a double tap only
  // within 50 milliseconds, not 500.
  minimumTimeBetweenDuplicatedRequests: 50,
};

/** Serves the built app with this simulator on a free port, for the browser tests. */
export async function startServer(simulator: Simulator, folder = "dist") {
  const script = `Object.assign(appProperties, ${JSON.stringify(settingsForBrowserTests)});`;
  const server = await preview({
    configFile: false,
    // By default, a missing page would be answered with the app.
    appType: "mpa",
    build: { outDir: folder },
    logLevel: "error",
    preview: { port: 0, host: "127.0.0.1" },
    plugins: [
      {
        name: "simulated-cloud",
        configurePreviewServer: ({ middlewares, config }) => {
          middlewares.use(serve(simulator, config.build.outDir, script));
        },
      },
    ],
  });
  return { url: server.resolvedUrls?.local[0] ?? "", close: () => server.close() };
}
