import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, openApp, tap } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const openStart = () => openApp({ loggedIn: true, address: "#startServiceMode" });

test("the service mode can be started, extended and ended", async () => {
  const { page, simulator, errors } = await openStart();
  const { hub } = simulator.house();
  hub.settings = { ...hub.settings, OffsetFromUtcInMinutes: 300 };
  hub.state.ArmType = 0;
  await tap(page, "OK");
  await page.getByText("System is armed").waitFor();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  hub.state.ArmType = 3;
  // The app drops a request that repeats the last one too soon.
  await page.waitForTimeout(50);
  await tap(page, "OK");
  const end = () => page.getByRole("heading", { name: /^Service mode will end at: \d/ });
  await end().waitFor();
  const firstEnd = (await end().textContent()) ?? "";

  await tap(page, "Extend");
  await page.getByText("Service mode extended").waitFor();
  await end().filter({ hasNotText: firstEnd }).waitFor();

  // The app hasn't noticed yet that the service mode has ended, since it still waits for the answer
  // to a poll. So "Extend" has to start it again.
  const polls = simulator.sent("getState").length;
  const answer = simulator.faults.hold("getState");
  await expect.poll(() => simulator.sent("getState").length).toBeGreaterThan(polls);
  hub.serviceMode = { isServiceMode: false, serviceModeEndTime: null };
  await tap(page, "Extend");
  await expect.poll(() => simulator.sent("ServiceModeStart")).toHaveLength(3);
  answer();
  await page.getByText("Service mode started").waitFor();

  simulator.faults.add({ refuse: 7 }, { on: "ServiceModeEnd" });
  await tap(page, "End");
  await page.getByRole("alertdialog").getByRole("button").click();
  await tap(page, "End");
  await page.getByText("Service mode ended").waitFor();
  await page.getByText("Disarmed").first().waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
