import { expect, test, vi } from "vitest";
import worker from "./service_worker.js?raw";

/** Runs the worker as the browser does, and returns its answers to a page. */
function startWorker(fetch: typeof globalThis.fetch) {
  const kept = new Map<string, Response>();
  const cache = {
    match: async (file: string) => kept.get(file)?.clone(),
    put: async (file: string, answer: Response) => void kept.set(file, answer),
  };
  const listeners = new Map<string, (event: object) => void>();
  const self = {
    registration: { scope: "https://app.example/" },
    addEventListener: listeners.set.bind(listeners),
  };
  const caches = { ...cache, open: async () => cache };
  new Function("self", "caches", "fetch", "version", "files", "languages", worker)(
    self,
    caches,
    fetch,
    "1",
    [],
    {},
  );
  return (file: string) =>
    new Promise<Response>((respondWith) => {
      const request = new Request(self.registration.scope + file);
      listeners.get("fetch")?.({ request, respondWith });
    });
}

test("an error page is never kept as the settings", async () => {
  const server = vi.fn(async () => new Response("settings"));
  const ask = startWorker(server);
  const read = async () => (await ask("app/properties.js")).text();
  expect(await read()).toBe("settings");
  server.mockResolvedValueOnce(new Response("<h1>Bad gateway</h1>", { status: 502 }));
  expect(await read()).toBe("settings");
  server.mockRejectedValueOnce(new TypeError("offline"));
  expect(await read()).toBe("settings");
});
