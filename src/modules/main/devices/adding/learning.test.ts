import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { appState } from "@/services/navigation/app_state";
import { errorManager } from "@/services/requests/error_manager";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { learnDevice } from "./learning";

const house = useSimulatedHouse();
const screen = new AbortController();
const welcome = vi.fn();
let told: unknown[] = [];
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(options?.modelParams.message);
});

const poll = async () => {
  await house.takeDevices();
  appState.trigger("updatedDevices:completed");
};

afterEach(() => {
  welcome.mockClear();
  told = [];
});

test("if nobody switches the new device on within three minutes, the hub stops waiting for it", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  await vi.advanceTimersByTimeAsync(179_000);
  expect(told).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toEqual([texts.devicesSection.popups.noDeviceDetected.message]);
  expect(house.simulator.sent("AbortAddDevice")).toMatchObject([{ panelId: 1001 }]);
  house.simulator.house().add("siren", "Late");
  await poll();
  expect(welcome).not.toHaveBeenCalled();
});

test("a new device is still found if a wrong one was switched on before it", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  const home = house.simulator.house();
  const commandId = home.hub.learning?.commandId;
  errorManager.trigger("command:failed", { commandId, name: "AuthenticationFailure" });
  await vi.advanceTimersByTimeAsync(0);
  home.wakeNewDevice();
  await poll();
  await poll();
  expect(welcome).toHaveBeenCalledOnce();
  expect(welcome.mock.calls[0]?.[0].get("Name")).toBe("New siren");
  await vi.advanceTimersByTimeAsync(180_000);
  expect(told).toEqual([]);
});
