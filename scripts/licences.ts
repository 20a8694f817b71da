/*
 * Builds an HTML page with the licence texts of the packages in package-lock.json and serves it at
 * the same path in development as in the build. The lock file gives the folders and versions, and
 * each folder gives its licence text, or the MIT terms are filled in from its package.json.
 * Packages with the same text share one section, so the text serves both as the key for grouping
 * and as the content.
 */
import { readdirSync, readFileSync } from "node:fs";
import type { Plugin } from "vite";

/**
 * Used as the route in development and as the name of the emitted file. The page's links are
 * relative to this folder: "../" leads from app/ to the app itself.
 */
const fileName = "app/tpn.html";
/** A development package whose drawings are copied into the app. */
const copied = "node_modules/@mdi/svg";

/** Writes the page with the licences of all packages that ship with the app. */
export function licencePage(): Plugin {
  return {
    name: "licence-page",
    // The page is written anew for each request, so it follows changes to the lock file without a
    // restart.
    configureServer({ middlewares }) {
      middlewares.use(`/${fileName}`, (_request, response) => {
        response.setHeader("Content-Type", "text/html").end(writePage());
      });
    },
    // Needs the plugin context as `this` for `emitFile`, so it can't become an arrow function.
    generateBundle() {
      this.emitFile({ type: "asset", fileName, source: writePage() });
    },
  };
}

function writePage(): string {
  const { packages } = JSON.parse(readFileSync("package-lock.json", "utf8"));
  const packagesOf = new Map<string, string[]>();
  for (const [folder, { version, dev }] of Object.entries<{ version: string; dev?: boolean }>(
    packages,
  )) {
    // The lock file lists the project itself under an empty name. Development packages don't ship,
    // except the one whose drawings do.
    if (!folder || (dev && folder !== copied)) continue;
    const text = readLicence(folder);
    // The pattern is greedy and cuts up to the last node_modules: "node_modules/a/node_modules/b"
    // becomes "b".
    const name = `${folder.replace(/.*node_modules\//, "")} ${version}`;
    packagesOf.set(text, [...(packagesOf.get(text) ?? []), name]);
  }
  const sections = [...packagesOf].map(
    ([text, names]) => `<h2>${escapeText(names.join(", "))}</h2>\n<pre>${escapeText(text)}</pre>`,
  );
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
    <title>Licenses</title>
    <link rel="stylesheet" href="reading.css" />
  </head>
  <body>
    <main>
      <a href="../">Back to the app</a>
      <h1>Licenses</h1>
      <p>This app is made with the help of the following software.</p>
${sections.join("\n")}
    </main>
  </body>
</html>
`;
}

/**
 * The result is trimmed and unwrapped before it becomes a key in `packagesOf`, so copies that
 * differ only in such line breaks can still share a section.
 */
function readLicence(folder: string): string {
  const file = readdirSync(folder).find((name) => /^licen[cs]e/i.test(name));
  const text = file ? readFileSync(`${folder}/${file}`, "utf8").trim() : writeLicence(folder);
  // Removes the line breaks within paragraphs, so that they fit the screen's width.
  return text.replace(/(\S)\r?\n(?=[a-z"(]|[A-Z]{2})/g, "$1 ");
}

/** Some packages name their licence without including its text. */
function writeLicence(folder: string): string {
  const { license, author } = JSON.parse(readFileSync(`${folder}/package.json`, "utf8"));
  // Stops the page, and with it the build, rather than leaving out a package or naming terms that
  // it doesn't state.
  if (license !== "MIT" || !author) throw new Error(`${folder} has no licence file`);
  // package.json may give the author as an object with a name or as a plain string.
  return `MIT License

Copyright (c) ${author.name ?? author}

${mitTerms}`;
}

const mitTerms = `Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated documentation files (the "Software"), to deal in the Software without restriction, including without limitation the rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`;

/**
 * The ampersand has to be replaced first. Otherwise "<" would become "&lt;" and then "&amp;lt;".
 */
function escapeText(text: string): string {
  return text.replace(/&/g, "&amp;").replace(/</g, "&lt;");
}
