// The page loads the settings before the app does anything, and so do the unit tests.
if (globalThis.window) await import("../public/app/properties.js");

// A test that needs a server brings its own.
globalThis.fetch = async () => new Response(undefined, { status: 503 });
