import { afterEach, expect, test, vi } from "vitest";
import { appCache } from "./app_cache";

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

test("a browser that refuses to keep a copy runs the app all the same", async () => {
  vi.stubEnv("PROD", true);
  const log = vi.spyOn(console, "log").mockReturnValue();
  const register = vi.fn(async () => {
    throw new DOMException("The operation is insecure", "SecurityError");
  });
  vi.stubGlobal("navigator", { serviceWorker: { register } });
  await appCache.start();
  expect(register).toHaveBeenCalledOnce();
  expect(log).toHaveBeenCalledWith(expect.stringContaining("insecure"));
});
