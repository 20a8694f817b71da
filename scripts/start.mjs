/*
 * Installs missing packages, then runs Vite with the arguments given to this script.
 */
import { installPackages, run } from "./install.mjs";

installPackages();
run("npx", ["vite", ...process.argv.slice(2)]);
