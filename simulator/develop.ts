import type { PreviewServer, ViteDevServer } from "vite";
import { serve } from "./http";
import { createSimulator } from "./simulator";
import { shortcuts } from "./terminal";
import { accounts, password } from "./world";

/**
 * Hides the browser's note that the account has a PIN. The app reads it at each start and each
 * login, and would turn the lock on again.
 */
const withoutLock = `appProperties.isPinCodeEnabledByDefault = false;
const { getItem } = Storage.prototype;
Storage.prototype.getItem = function (key) {
  return key === "pincodeHasBeenSet" ? null : getItem.call(this, key);
};`;

/** Adds a simulated cloud to the app's own server, with keys in the terminal to play with it. */
export function addSimulator(server: ViteDevServer | PreviewServer, publicFolder: string) {
  const { logger } = server.config;
  const simulator = createSimulator({
    onComplaint: (complaint) => logger.error(`  simulator: ${complaint}`, { timestamp: true }),
  });
  const script = process.env.PIN === "off" ? withoutLock : "";
  server.middlewares.use(serve(simulator, publicFolder, script));
  // Not through `logger`, which clears the screen when the same message comes twice.
  const keys = shortcuts(simulator, (text) => console.log(`  Home: ${text}`));
  server.bindCLIShortcuts({ customShortcuts: keys });

  const printUrls = server.printUrls;
  server.printUrls = () => {
    printUrls();
    logger.info(`\n  Log in as ${accounts.demo.email} with ${password}, PIN 1234.`);
    const [first, second] = simulator.cloud.freeSerials;
    const [repeater] = simulator.cloud.freeRepeaters;
    logger.info(`  Register the new hubs ${first} and ${second}; add the repeater ${repeater}.`);
    logger.info("  Make things happen in the house (key + Enter):");
    for (const { key, description } of keys) logger.info(`    ${key}  ${description}`);
  };
}
