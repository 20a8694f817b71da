import { afterAll, vi } from "vitest";

// The page loads the settings before the app does anything, and so do the unit tests.
if (globalThis.window) await import("../public/app/properties.js");

// The screens' texts are there before any screen but the login's.
const { loadAllTexts } = await import("../src/i18n/manager.ts");
await loadAllTexts();

// A test that needs a server brings its own.
globalThis.fetch = async () => new Response(undefined, { status: 503 });

// A second is not much for a busy machine.
const { waitFor } = vi;
vi.waitFor = (check, options) => waitFor(check, { timeout: 20_000, ...options });

// Dates read alike on every machine.
vi.mock("../src/platform/globalization.ts", () => ({
  getLocaleDatePattern: () => "M/d/yyyy",
  getLocaleTimePattern: () => "h:mm a",
}));

// Files take turns in a process. One that still loads something makes the next lose its mocks.
afterAll(() => vi.dynamicImportSettled());
