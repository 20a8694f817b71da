/*
 * Checks when changes to a cloud thermostat are sent, and what the screen shows until they are
 * reported. Requests are collected in `sent` in their order and, unless a test says otherwise,
 * answered with success. The timers are fake, so the delay before sending passes only when a test
 * advances it. All tests share one device object, so the values that one test sets are still there
 * in the next.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { showMessage } from "@/lib/messages";
import { watchLeaving } from "@/platform/app_life";
import { devicesManager } from "@/services/devices/devices_manager";
import { NestThermostat } from "@/services/devices/kinds/nest_thermostat";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { noteExplanation } from "@/services/requests/explanations";
import { pretendPhone } from "@/testing/pretend_phone";
import NestThermostatControl from "./nest_thermostat_control";

const phone = pretendPhone();
watchLeaving();
const device = new NestThermostat({
  PkId: 991,
  NestId: "T1",
  IsOnline: true,
  CanHeat: true,
  HvacMode: "heat",
  TargetTemperatureC: 21,
  AmbientTemperatureC: 19.5,
});
const sent: unknown[] = [];
let screen: NestThermostatControl;

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  vi.spyOn(devicesManager, "getDeviceByPkId").mockReturnValue(device);
  vi.spyOn(panelSettings, "isCelsiusFormat").mockReturnValue(true);
  vi.spyOn(accounts, "externalPartyControl").mockImplementation(async (details) => {
    sent.push(details);
    return { kind: "reply", reply: { Response: 0, url: "", apiMethod: "" } };
  });
  // Removes the home that an earlier test may have set. Without a home the state counts as "Home",
  // so the controls aren't locked.
  accounts.clearData();
  screen = new NestThermostatControl({ model: device }).render();
  document.body.append(screen.el);
  // The screen begins to listen for being left or paused on `show`. Without this call, removing it
  // wouldn't send the waiting changes.
  screen.triggerMethod("show");
});
afterEach(() => {
  screen.remove();
  vi.useRealTimers();
});

const press = (label: string) => screen.find(`[aria-label="${label}"]`)?.click();
const target = (degrees: number) =>
  expect.objectContaining({ Commands: [expect.objectContaining({ TemperatureValue: degrees })] });

test("if the user returns a cloud thermostat to its old temperature and leaves at once, that temperature is still sent", async () => {
  press("Up");
  press("Up");
  // Each tap is half a degree, from 21 to 21.5 to 22. The second tap restarts the delay, so only
  // one request goes out.
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toEqual([target(22)]);
  // The device still reports 21, but the taps count from the requested 22. Going back to 21 is
  // therefore a change, although it equals the reported value.
  press("Down");
  press("Down");
  // Leaving the screen sends the change at once, since the app may show another hub a moment later.
  screen.remove();
  expect(sent).toEqual([target(22), target(21)]);
  // The timer has to be cancelled by the early sending, or the same change would go out twice.
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toHaveLength(2);
});

test("a new temperature stays on the screen until the thermostat reports another one, even if it reports a new mode first", async () => {
  device.set({ CanCool: true, HasFan: true, FanTimerActive: false });
  const shown = () => screen.render().find("[role=status]")?.textContent;
  press("Up");
  // A poll after a pause: somebody else has used the thermostat meanwhile.
  device.set({ HvacMode: "cool", FanTimerActive: true });
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toEqual([target(21.5)]);
  // The mode wasn't part of the request, and the reported target is still 21, so the requested
  // 21.5 stays on the screen.
  device.set({ HvacMode: "heat" });
  devicesManager.trigger("change");
  expect(shown()).toContain("21.5°");
  press("Up");
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toEqual([target(21.5), target(22)]);
  // The late answer to the first request.
  device.set({ TargetTemperatureC: 21.5 });
  // 21.5 was wanted by the earlier request, so it counts as an old value and doesn't end the wait
  // for 22.
  devicesManager.trigger("change");
  expect(shown()).toContain("22°");
  // 24 is neither requested nor known from before, so it must come from elsewhere and replaces the
  // 22.
  device.set({ TargetTemperatureC: 24 });
  devicesManager.trigger("change");
  expect(shown()).toContain("24°");
});

test("a new temperature is sent at once when the phone is put away or the browser is hidden, and nobody is told if the answer gets lost on the phone", async () => {
  const closeMessage = vi.fn();
  const failure = {};
  // Gives each opened message a `close` that the test can observe.
  const { remove } = PubSubService.subscribe("openPopup", ({ opened }) =>
    opened?.({ close: closeMessage, whenGone() {} }),
  );
  // Ties a message to this failure, so that the test can see whether it gets closed.
  noteExplanation(failure, () => showMessage({ title: "", message: "" }));
  remove();
  // The previous test has left the target at 24.
  device.set({ TargetTemperatureC: 21 });
  press("Up");
  vi.mocked(accounts.externalPartyControl).mockImplementationOnce(async (details) => {
    sent.push(details);
    return { kind: "failure", failure };
  });
  // Sends without waiting for the delay, and this first request fails. The next one gets the usual
  // successful answer.
  phone.pause();
  expect(sent).toEqual([target(21.5)]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(sent).toHaveLength(1);
  expect(closeMessage).toHaveBeenCalled();
  press("Up");
  document.dispatchEvent(new Event("visibilitychange"));
  expect(sent).toHaveLength(2);
});

test('while the home is set to "Away", the cloud thermostat can\'t be changed', () => {
  accounts.updateData({ Nest: { Home: { NestName: "Town", AwayState: "Away" } } });
  screen.render();
  expect(screen.el.textContent).toMatch(/AWAY\s+19.5°/);
  // The mode and fan rows are disabled and the ring has no buttons, so only the row of the home is
  // left.
  const open = [...screen.el.querySelectorAll("button")].filter(({ disabled }) => !disabled);
  expect(open.map(({ textContent }) => textContent?.includes("Town"))).toEqual([true]);
});

test('a tap on the button for "Home" and "Away" is ignored if somebody else has just changed the state', async () => {
  const tell = (AwayState: "Home" | "Away") => {
    accounts.updateData({ Nest: { Home: { NestName: "Town", AwayState } } });
    screen.render();
  };
  const tap = () =>
    [...screen.el.querySelectorAll("button")]
      .find(({ textContent }) => textContent?.includes("Town"))
      ?.click();
  tell("Home");
  // After half a second the shown state counts as seen by the user.
  await vi.advanceTimersByTimeAsync(500);
  sent.length = 0;
  tell("Away");
  // This tap comes right after the change, when the user may still have meant the old state.
  tap();
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(500);
  tap();
  expect(sent).toEqual([
    expect.objectContaining({ Commands: [{ CommandType: "HomeState", HomeState: "Home" }] }),
  ]);
});
