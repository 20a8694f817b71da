/*
 * Runs the form for adding an account against a simulated house, with fake time and a pretended
 * phone. It covers the wait between the server's answer and the poll that lists the user,
 * interrupted by a pause of the app.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { watchLeaving } from "@/platform/app_life";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { updateAgent } from "@/services/polling/update_agent";
import { userManager } from "@/services/users/user_manager";
import { submit, type } from "@/testing/form";
import { pretendPhone } from "@/testing/pretend_phone";
import { useSimulatedHouse } from "@/testing/simulated_house";
import type { PollingReply } from "@/wire/polling";
import { accounts, password } from "../../../../simulator/world";
import AddExistingUser from "./add_existing_user";

const house = useSimulatedHouse();
const phone = pretendPhone();
watchLeaving();
updateAgent.start();

test("if the phone is put away before a poll shows an added user, the first poll after the return decides", async () => {
  // The form refuses to save while the hub isn't synchronized.
  vi.spyOn(panelsSynchronizationService, "isSystemSynced").mockReturnValue(true);
  const told: unknown[] = [];
  PubSubService.subscribe("openPopup", ({ popupName, options }) => {
    // Spinners also open as popups, so they are left out of what the user is told.
    if (popupName !== "spinner") told.push(options?.modelParams.message);
  });
  const login = { userName: accounts.demo.email, password, panelId: 1001 };
  const poll = () => house.simulator.handle("systemstatus/getState", login) as PollingReply;
  updateAgent.initPolling(poll());
  const page = new AddExistingUser({}).render();
  type(page, "email", accounts.neighbour.email);
  submit(page);
  // Enough time for the request to be answered, so the form is already waiting for a poll when the
  // phone is put away.
  await vi.advanceTimersByTimeAsync(600);
  phone.pause();
  // 60 seconds exceed the form's patience of 30 seconds, so its time is up on return.
  await vi.advanceTimersByTimeAsync(60_000);
  phone.resume();
  await vi.advanceTimersByTimeAsync(1000);
  // Without a poll there must be neither a success nor a timeout message yet.
  expect(told).toEqual([]);
  // The list must contain the new user before the poll counts as taken, since the form looks there
  // as soon as it has caught up.
  userManager.reset(poll().users ?? []);
  updateAgent.initPolling(poll());
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toEqual([expect.stringContaining("has been added successfully")]);
  updateAgent.stopPolling();
  page.remove();
});
