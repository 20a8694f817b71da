import { existsSync } from "node:fs";
import { brotliCompressSync } from "node:zlib";
import { ensureChromium } from "./chromium.mjs";
import { installPackages } from "./install.mjs";

installPackages();
// On a fresh clone these packages are there only now.
const { chromium } = await import("playwright-core");
const { build, runnerImport } = await import("vite");
const browser = await chromium.launch({ executablePath: ensureChromium() });

const buildApp = once(() => build({ logLevel: "error" }));
const untilLogin = once(() => measureScripts(showLogin));
const untilHome = once(() => measureScripts(showLogin, logIn));

const measurements = [
  {
    name: "Incremental poll with one changed device, 1000 devices against 50",
    limit: 1.5,
    needs: "src/services/devices/devices_manager.ts",
    measure: () => runInPage("polling", "measurePolling"),
  },
  {
    name: "Redrawing 1000 rows after one change, against rewriting their markup",
    limit: 0.2,
    measure: () => runInPage("list", "measureList"),
  },
  {
    name: "Opening a list of 300 devices until its last row is there, against one of 30",
    limit: 3,
    measure: measureDevices,
  },
  {
    name: "Script fetched until the login screen can be used, KB",
    limit: 80,
    measure: async () => (await untilLogin()).size,
  },
  {
    name: "The same in files",
    limit: 5,
    measure: async () => (await untilLogin()).files,
  },
  {
    name: "Script fetched until the home screen can be used, KB",
    limit: 145,
    measure: async () => (await untilHome()).size,
  },
  {
    name: "The same in files",
    limit: 7,
    measure: async () => (await untilHome()).files,
  },
];

/** Bundles a module like the app, runs its function in a browser, and returns the result. */
async function runInPage(module, run) {
  const [{ output }] = await build({
    logLevel: "error",
    build: {
      write: false,
      // One script that also holds what the app would load later.
      rolldownOptions: { output: { codeSplitting: false } },
      lib: { entry: `scripts/bench/${module}.ts`, formats: ["iife"], name: "bench" },
    },
  });
  const page = await browser.newPage();
  await page.route("**/*", (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await page.goto("http://bench.example/");
  await page.addScriptTag({ content: output[0].code });
  const result = await page.evaluate((name) => globalThis.bench[name](), run);
  await page.close();
  return result;
}

const showLogin = (page) => page.locator("input[type=password]").waitFor();

async function logIn(page) {
  await page.locator("input[type=email], input[type=text]").first().fill("partner@example.com");
  await page.locator("input[type=password]").fill("Demo1234");
  await page.keyboard.press("Enter");
  await page.locator("#main-content > *").first().waitFor();
}

function once(measure) {
  let result;
  return () => {
    result ??= measure();
    return result;
  };
}

/** Serves the built app with a simulated cloud, and opens an empty page for it. */
async function serveApp() {
  await buildApp();
  const { module: simulators } = await runnerImport("./simulator/simulator.ts");
  const { module: http } = await runnerImport("./simulator/http.ts");
  const simulator = simulators.createSimulator();
  const server = await http.startServer(simulator);
  // Without animations, only the app's own work is measured.
  const page = await browser.newPage({ reducedMotion: "reduce" });
  const close = () => Promise.all([page.close(), server.close()]);
  return { simulator, page, url: `${server.url}#login`, close };
}

async function measureDevices() {
  const { module } = await runnerImport("./scripts/bench/ratio.ts");
  const [large, small] = await Promise.all([300, 30].map(openHouse));
  const result = await module.ratio(large.openDevices, small.openDevices, 20);
  await Promise.all([large.close(), small.close()]);
  return result;
}

/** Opens a house with this many devices, whose list can be opened again and again. */
async function openHouse(count) {
  const { simulator, page, url, close } = await serveApp();
  const house = simulator.house();
  house.hub.devices = [];
  for (let number = 1; number <= count; number += 1) house.add("contact", `Window ${number}`);
  await page.goto(url);
  await showLogin(page);
  await logIn(page);
  // On a slowed processor the work takes longer than the wait for the next frame.
  const phone = await page.context().newCDPSession(page);
  await phone.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  return { close, openDevices: () => page.evaluate(openDevices, count) };
}

/** Runs in the page. Returns the time until every row of the list is drawn and in its place. */
async function openDevices(count) {
  const nextFrame = () => new Promise(requestAnimationFrame);
  const countRows = () => document.querySelectorAll(".js-content li > .row").length;
  const goTo = async (address, isThere) => {
    location.hash = address;
    while (!isThere() || document.querySelector(".trans")) await nextFrame();
  };
  await goTo("#dashboard", () => document.querySelector(".js-content .arm-state"));
  const start = performance.now();
  await goTo("#controls", () => countRows() >= count);
  return performance.now() - start;
}

/** Takes the steps, and returns the compressed size in KB of all scripts fetched by then. */
async function measureScripts(...steps) {
  const { page, url, close } = await serveApp();
  const scripts = [];
  page.on("response", (response) => {
    if (response.request().resourceType() === "script") scripts.push(response.body());
  });
  await page.goto(url);
  for (const step of steps) await step(page);
  const bodies = await Promise.all(scripts);
  await close();
  const size = bodies.reduce((sum, body) => sum + brotliCompressSync(body).length, 0) / 1000;
  return { size, files: bodies.length };
}

let isSlow = false;
for (const { name, limit, needs, measure } of measurements) {
  if (needs && !existsSync(needs)) {
    console.log(`  –     ${name}: there is no ${needs} yet`);
    continue;
  }
  const result = await measure().catch((error) => console.error(error));
  const isGood = result <= limit;
  isSlow ||= !isGood;
  console.log(`${isGood ? "  ok " : "FAILED"} ${name}: ${result?.toFixed(2)} (at most ${limit})`);
}
await browser.close();
process.exit(isSlow ? 1 : 0);
