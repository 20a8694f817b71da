// Caches the app's files, so that the app starts without a network. The build puts `version`,
// `files` and `languages` before this script. So each change of a file changes this script, too,
// and the browser installs the new version. Of the translations, only that of the language in use
// is cached.
/* global version, files, languages */

const cacheName = `app-${version}`;
const settings = "app/properties.js";
/**
 * Name of the entry with the language in use. The entry has a cache of its own, since the caches of
 * old versions are deleted.
 */
const languageNote = "language-in-use";
const noteCacheName = "language";

/** How long the app's start waits for the newest settings. */
const patience = 3000;

/** Whether a file never changes, since its name contains a hash of its content. */
const isLasting = (file) => file.startsWith("assets/");

self.addEventListener("install", (event) => event.waitUntil(download()));
self.addEventListener("activate", (event) => event.waitUntil(takeOver()));

self.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  const { scope } = self.registration;
  if (method !== "GET" || !url.startsWith(scope)) return;
  const path = url.slice(scope.length).split(/[?#]/)[0];
  const file = path === "" || path === "index.html" ? "./" : path;
  if (file === settings) {
    event.respondWith(readSettings(event.request));
  } else if (isLasting(file) || files.includes(file)) {
    event.respondWith(read(file));
  }
});

async function download() {
  const cache = await caches.open(cacheName);
  let loaded = 0;
  const fetchFile = async (file) => {
    const known = isLasting(file) && (await caches.match(file));
    if (known) await cache.put(file, known);
    else await cache.add(new Request(file, { cache: "reload" }));
    loaded += 1;
    for (const page of await self.clients.matchAll({ includeUncontrolled: true })) {
      page.postMessage({ loaded, total: files.length });
    }
  };
  const language = await readLanguageNote();
  await Promise.all([...files, languages[language]].filter(Boolean).map(fetchFile));
  // Activates the new version at once. Open pages go on running the old one until a reload.
  self.skipWaiting();
}

async function takeOver() {
  // Keeps the cache of the previous version, since open pages may still request its files.
  const versions = (await caches.keys()).filter((name) => name.startsWith("app-"));
  await Promise.all(versions.slice(0, -2).map((name) => caches.delete(name)));
  await self.clients.claim();
}

/** Loads the settings from the server if possible, since they can change without a new version. */
async function readSettings(request) {
  try {
    const answer = await fetch(request, { signal: AbortSignal.timeout(patience) });
    if (!answer.ok) throw new Error(answer.statusText);
    const cache = await caches.open(cacheName);
    await cache.put(settings, answer.clone());
    return answer;
  } catch {
    return read(settings);
  }
}

async function read(file) {
  const cache = await caches.open(cacheName);
  const known = (await cache.match(file)) ?? (await caches.match(file));
  const answer = known ?? (await fetch(file));
  const language = Object.keys(languages).find((name) => languages[name] === file);
  if (language && answer.ok) {
    // The page gets the file even if nothing can be written, as when the storage is full.
    await Promise.allSettled([
      writeLanguageNote(language),
      known ? undefined : keepLanguage(cache, file, answer.clone()),
    ]);
  }
  return answer;
}

async function keepLanguage(cache, file, answer) {
  await Promise.all(Object.values(languages).map((other) => cache.delete(other)));
  await cache.put(file, answer);
}

async function writeLanguageNote(language) {
  const cache = await caches.open(noteCacheName);
  await cache.put(languageNote, new Response(language));
}

async function readLanguageNote() {
  const cache = await caches.open(noteCacheName);
  // Older versions wrote the note into their own cache.
  const note = (await cache.match(languageNote)) ?? (await caches.match(languageNote));
  return note?.text();
}
