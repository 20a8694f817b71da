import { spawn } from "node:child_process";
import { availableParallelism } from "node:os";
import { installPackages } from "./install.mjs";

installPackages();

/** Scripts of the package that are independent of each other. */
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

// On a small machine the steps would slow each other down until their tests time out.
const isSmall = availableParallelism() < 4;
const names = steps.map(([name]) => name).join(", ");
console.log(`${isSmall ? "One after the other" : "Side by side"}: ${names} …`);
const runs = [];
for (const step of steps) {
  const run = runStep(step);
  if (isSmall) await run;
  runs.push(run);
}
const results = await Promise.all(runs);
const failed = results.filter(({ hasFailed }) => hasFailed);
for (const { print } of failed) print();
console.log(`\n${results.map(({ title }) => title).join("\n")}`);
process.exitCode = failed.length ? 1 : 0;
