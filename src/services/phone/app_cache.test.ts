import { afterEach, expect, test, vi } from "vitest";
import { appCache } from "./app_cache";

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

test("the app starts even if the browser refuses to keep a copy of it", async () => {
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
