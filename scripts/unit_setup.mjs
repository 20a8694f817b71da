// The page loads the settings before the app does anything, and so do the unit tests.
if (globalThis.window) await import("../public/app/properties.js");
