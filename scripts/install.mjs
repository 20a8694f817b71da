import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";

function packagesIn(path) {
  try {
    return JSON.parse(readFileSync(path, "utf8")).packages;
  } catch {
    return {};
  }
}

/** npm notes in node_modules what it has installed. Optional packages may be for other machines. */
function isInstalled() {
  const installed = packagesIn("node_modules/.package-lock.json");
  return Object.entries(packagesIn("package-lock.json")).every(
    ([name, { version, optional }]) =>
      name === "" || optional || installed[name]?.version === version,
  );
}

/** Installs the packages that the lock file names, unless they are there already. */
export function installPackages() {
  if (isInstalled()) return;
  console.log("Installing packages …");
  // The native shell's command-line tool needs a newer Node.js than the app does, and npm would
  // warn about it each time.
  run("npm", ["ci", "--loglevel=error"]);
}

/** Runs a command in the foreground. If it fails, this process ends, too. */
export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { stdio: "inherit", ...options });
  if (error) console.error(`${command}: ${error.message}`);
  if (status !== 0) process.exit(status ?? 1);
}
