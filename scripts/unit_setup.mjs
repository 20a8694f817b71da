import { afterAll, beforeEach, vi } from "vitest";
import { settings, settingsForTests } from "../simulator/settings.ts";

// The page loads the build's settings before the app, so the unit tests do the same.
if (globalThis.window) window.appProperties = { ...settings, ...settingsForTests };

// The app has loaded all texts before it shows any screen but the login.
const { loadAllTexts } = await import("../src/i18n/manager.ts");
await loadAllTexts();

// A test that needs a server provides its own.
globalThis.fetch = async () => new Response(undefined, { status: 503 });

// The app skips a request that the same server got a moment ago. So each test has a server of its
// own. Otherwise the requests of one test could keep those of the next from being sent.
let servers = 0;
beforeEach(() => {
  servers += 1;
  if (globalThis.window) window.appProperties.domain = `https://cloud${servers}.example/`;
});

// The default limit of one second is too short for a busy machine.
const { waitFor } = vi;
vi.waitFor = (check, options) => waitFor(check, { timeout: 20_000, ...options });

// Fixes the date and time formats, which otherwise depend on the machine.
vi.mock("../src/platform/globalization.ts", () => ({
  getLocaleDatePattern: () => "M/d/yyyy",
  getLocaleTimePattern: () => "h:mm a",
}));

// Test files share a process. A file that still loads a module would take the mocks from the next
// one.
afterAll(() => vi.dynamicImportSettled());
