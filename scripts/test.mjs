import { spawn } from "node:child_process";
import { installPackages } from "./install.mjs";

installPackages();

/** Scripts of the package that are independent of each other, and so run at the same time. */
const steps = [
  ["Types and style", "check"],
  ["Unit tests", "unit"],
  ["Build and browser tests", "e2e"],
];

/** Runs a step and prints its output in one piece when it has ended. */
function runStep([name, script]) {
  const start = Date.now();
  const env = process.stdout.isTTY ? { FORCE_COLOR: "1", ...process.env } : process.env;
  const step = spawn("npm", ["run", "--silent", script], {
    env,
    stdio: ["ignore", "pipe", "pipe"],
  });
  const output = [];
  step.stdout.on("data", (data) => output.push(data));
  step.stderr.on("data", (data) => output.push(data));
  return new Promise((resolve) => {
    step.on("close", (status) => {
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      const title = `${status === 0 ? "✓" : "✗"} ${name}: ${seconds} s`;
      const print = () => console.log(`\n— ${title}\n${Buffer.concat(output)}`);
      // The output of failed steps is printed last, where it is easy to find.
      if (status === 0) print();
      else console.log(`\n— ${title}, see below`);
      resolve({ title, print, hasFailed: status !== 0 });
    });
  });
}

console.log(`Side by side: ${steps.map(([name]) => name).join(", ")} …`);
const results = await Promise.all(steps.map(runStep));
const failed = results.filter(({ hasFailed }) => hasFailed);
for (const { print } of failed) print();
console.log(`\n${results.map(({ title }) => title).join("\n")}`);
process.exitCode = failed.length ? 1 : 0;
