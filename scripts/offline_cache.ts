import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import type { Plugin } from "vite";

const worker = new URL("../src/service_worker.js", import.meta.url);

/**
 * Matches the module with the texts of a language other than English. It is cached only if that
 * language is in use.
 */
const table = /nls\/(?!root)([\w-]+)\/translations\.ts$/;

/** Writes the service worker, with the list of the files that make up this build. */
export function offlineCache(): Plugin {
  let publicFolder = "";
  return {
    name: "offline-cache",
    apply: "build",
    configResolved(config) {
      publicFolder = config.publicDir;
    },
    generateBundle: {
      order: "post",
      handler(_options, bundle) {
        const contents = new Map<string, string | Uint8Array>();
        const languages: Record<string, string> = {};
        for (const file of Object.values(bundle)) {
          // Source maps are for developers.
          if (file.fileName.endsWith(".map")) continue;
          contents.set(file.fileName, file.type === "chunk" ? file.code : file.source);
          const [, locale] = (file.type === "chunk" && file.facadeModuleId?.match(table)) || [];
          if (locale) languages[locale] = file.fileName;
        }
        for (const entry of readdirSync(publicFolder, { recursive: true, withFileTypes: true })) {
          const path = join(entry.parentPath, entry.name);
          if (entry.isFile()) contents.set(relative(publicFolder, path), readFileSync(path));
        }
        const source = readFileSync(worker, "utf8");
        const hash = createHash("sha256").update(source);
        for (const [name, content] of contents) hash.update(name).update(content);
        const version = hash.digest("hex").slice(0, 12);
        const files = [...contents.keys()]
          .filter((name) => !Object.values(languages).includes(name))
          .map((name) => (name === "index.html" ? "./" : name));
        const lists = { version, files, languages };
        this.emitFile({
          type: "asset",
          fileName: "service_worker.js",
          source: `const { version, files, languages } = ${JSON.stringify(lists)};\n${source}`,
        });
      },
    },
  };
}
