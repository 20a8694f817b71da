/*
 * Runs the source text of the service worker against a fake server and fake caches, and checks
 * what it keeps and what it answers. `startWorker` evaluates the script with the fakes in place of
 * the browser's globals and returns functions that fire its events. The caches in `kept` outlive a
 * single worker, so a test can start several versions in a row and see what one leaves to the
 * next.
 */
import { beforeEach, expect, test, vi } from "vitest";
import worker from "./service_worker.js?raw";

const scope = "https://app.example/";
const german = (version: number) => `assets/german-${version}.js`;
/**
 * Answers every file with the same text, a language file included. Each call needs a new
 * `Response`, since a body can be read only once.
 */
const server = vi.fn(async (_file: Request | string) => new Response("settings"));

/** The browser's caches, which all versions of the worker share. */
const kept = new Map<string, Map<string, Response>>();
let isFull = false;

function openCache(name: string) {
  const files = kept.get(name) ?? new Map<string, Response>();
  kept.set(name, files);
  return {
    // Hands out a clone, so that the stored body stays unread for the next match.
    match: async (file: string) => files.get(file)?.clone(),
    put: async (file: string, answer: Response) => {
      if (isFull) throw new DOMException("full", "QuotaExceededError");
      files.set(file, answer);
    },
    // Cuts off the scope, so that the key equals the relative path that `put` and `match` use.
    add: async ({ url }: Request) => void files.set(url.slice(scope.length), await server(url)),
    delete: async (file: string) => files.delete(file),
  };
}

const caches = {
  open: async (name: string) => openCache(name),
  // A `Map` keeps the order of insertion. The worker relies on that order when it deletes all but
  // the last two app caches.
  keys: async () => [...kept.keys()],
  delete: async (name: string) => kept.delete(name),
  match: async (file: string) =>
    [...kept.values()]
      .find((files) => files.has(file))
      ?.get(file)
      ?.clone(),
};

/** Runs a version of the worker as the browser does. `ask` requests a file as a page does. */
function startWorker(version = 1) {
  const listeners = new Map<string, (event: object) => void>();
  const self = {
    registration: { scope },
    clients: { matchAll: async () => [], claim: async () => {} },
    skipWaiting() {},
    addEventListener: listeners.set.bind(listeners),
  };
  // The worker passes relative paths, which a browser resolves against the script's address. Here
  // the scope has to be put in front.
  class ScopedRequest extends Request {
    constructor(file: string) {
      super(scope + file);
    }
  }
  const given = {
    self,
    caches,
    fetch: server,
    Request: ScopedRequest,
    version,
    files: [],
    languages: { "de-DE": german(version) },
  };
  // The keys become parameter names and the values their arguments, so the script's free names,
  // such as `caches`, refer to the fakes.
  new Function(...Object.keys(given), worker)(...Object.values(given));
  return {
    ask: (file: string) =>
      new Promise<Response>((respondWith) => {
        // The promise settles only if the worker calls `respondWith`. A request that it ignores
        // would leave the test waiting.
        listeners.get("fetch")?.({ request: new Request(scope + file), respondWith });
      }),
    async install(): Promise<void> {
      for (const name of ["install", "activate"]) {
        // `waitUntil` is the promise's own resolve function. It adopts the promise it is given, so
        // "activate" isn't fired before the installation is done, and a failed one fails the test.
        await new Promise((waitUntil) => listeners.get(name)?.({ waitUntil }));
      }
    },
  };
}

beforeEach(() => kept.clear());

test("an error page from the server never replaces the cached settings", async () => {
  const { ask } = startWorker();
  const read = async () => (await ask("app/properties.js")).text();
  expect(await read()).toBe("settings");
  // Holds for the next request only. The first read has filled the cache, which now has to supply
  // the answer.
  server.mockResolvedValueOnce(new Response("<h1>Bad gateway</h1>", { status: 502 }));
  expect(await read()).toBe("settings");
  server.mockRejectedValueOnce(new TypeError("offline"));
  expect(await read()).toBe("settings");
});

test.each<[string, () => Promise<unknown>]>([
  ["a page has loaded", () => startWorker(1).ask(german(1))],
  [
    'an older version has stored as "in use"',
    () => openCache("app-1").put("language-in-use", new Response("de-DE")),
  ],
])("each update of the app caches the language that %s", async (_who, use) => {
  await use();
  // Several updates are needed, since old caches are deleted on the way: activating version 3
  // leaves `app-2` and `app-3`. A note kept only in `app-1` would be gone when version 4 is
  // installed.
  for (let version = 2; version < 7; version += 1) {
    const { install, ask } = startWorker(version);
    await install();
    expect(kept.get(`app-${version}`)?.has(german(version))).toBe(true);
    // The page loads the language only once, so the later versions have to remember it.
    if (version === 2) await ask(german(version));
  }
});

test("a language is loaded even if the cache is full", async () => {
  const { ask } = startWorker();
  isFull = true;
  // Resets the flag even if the request fails, so that later tests can write again.
  const answer = await ask(german(1)).finally(() => {
    isFull = false;
  });
  expect(await answer.text()).toBe("settings");
});
