/*
 * Feeds the shared `onlineService` from its three sources: topics of the polls, the browser's
 * network events and a pretended phone. The service publishes only when its state differs from the
 * last one, so the lists of heard values show both the changes and the repeats that were
 * swallowed.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { watchNetwork } from "@/platform/network";
import { pretendPhone } from "@/testing/pretend_phone";
import { onlineService } from "./online_service";

test("each loss or return of the connection triggers one event, except for a loss on the login screen", () => {
  const heard: boolean[] = [];
  PubSubService.subscribe("onlineService:change", ({ offline }) => heard.push(offline));
  onlineService.start();
  PubSubService.publish("onlineServiceRegister");
  location.hash = "#login";
  PubSubService.publish("pollingPolicy:offline");
  // The one `false` comes from `start`: the state is `undefined` at first, so even being online
  // counts as a change. The loss on the login screen added nothing.
  expect(heard).toEqual([false]);

  location.hash = "#dashboard";
  for (const topic of ["offline", "offline", "online", "online"] as const) {
    PubSubService.publish(`pollingPolicy:${topic}`);
  }
  expect(heard).toEqual([false, true, false]);

  PubSubService.publish("pollingPolicy:offline");
  // A logout sets the state to online without any word from the network, hence the last `false`.
  PubSubService.publish("session:logout", {});
  expect(heard).toEqual([false, true, false, true, false]);
});

test("an app that starts without a network is offline until the phone reports a network", () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  // `setOffline` does nothing at "#login", so the hash has to be another one.
  location.hash = "#about";
  onlineService.register();
  expect(onlineService.isOffline()).toBe(true);
  window.dispatchEvent(new Event("online"));
  expect(onlineService.isOffline()).toBe(false);
});

test.each([
  ["in a network that Android hasn't checked yet isn't offline", "wifi", false],
  ["on a phone without a network is offline", "none", true],
])("an app that starts %s", async (_what, connectionType, isOffline) => {
  location.hash = "#about";
  const status = { connected: false, connectionType };
  const phone = pretendPhone({ answers: { "Network.getStatus": status } });
  // `register` asks for the network state synchronously, so the phone's status must have arrived
  // before.
  await watchNetwork();
  onlineService.register();
  expect(onlineService.isOffline()).toBe(isOffline);
  // A failed request may show later that there is no connection.
  onlineService.setOffline();
  await new Promise((resolve) => setTimeout(resolve));
  phone.regainNetwork();
  expect(onlineService.isOffline()).toBe(false);
  phone.remove();
});
