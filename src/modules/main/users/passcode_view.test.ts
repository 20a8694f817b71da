/*
 * Drives the form for the keypad code against a simulated house, with user 2 and the code "1234"
 * as the starting point. The tests compare three things: the messages shown, the codes sent and
 * the code held by userManager. Changes from other phones are imitated with keepChange, which
 * fires the event that the form listens to. Where the code is to be hidden, pincodeService is
 * replaced by spies, and the page is rendered again so that the dots appear.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { pincodeService } from "@/services/session/pincode_service";
import { userManager } from "@/services/users/user_manager";
import { submit, type } from "@/testing/form";
import { pretendPhone } from "@/testing/pretend_phone";
import { useSimulatedHouse } from "@/testing/simulated_house";
import type { UserRecord } from "@/wire/users";
import PasscodeView from "./passcode_view";

const phone = pretendPhone();
const house = useSimulatedHouse();
/**
 * Counts the message popups, which is how the form reports a faulty code.
 */
let told = 0;
let page: PasscodeView;

PubSubService.subscribe("openPopup", ({ popupName }) => {
  if (popupName === "message") told += 1;
});
/**
 * Includes codes that the server refused, so a repeated attempt appears twice.
 */
const codes = () => house.simulator.sent("SetQb7AccessCode").map(({ accessCode }) => accessCode);
const held = () => userManager.getUser(2)?.accessCode;

/**
 * Without an argument the form is submitted as it stands. Advancing the clock lets the request and
 * its answer finish before the test goes on.
 */
async function save(code?: string) {
  if (code !== undefined) type(page, "accessCode", code);
  submit(page);
  await vi.advanceTimersByTimeAsync(1000);
}

beforeEach(() => {
  panelConfigurationsService.setAccessCodeLength("0000");
  const user = { id: 2, accessCode: "1234" } as UserRecord;
  userManager.reset([user]);
  page = new PasscodeView({ params: {}, user }).render();
  // Called by hand, since it registers the listeners through which the page follows the polls.
  page.onShow();
  document.body.append(page.el);
  told = 0;
});
afterEach(() => {
  page.remove();
  userManager.reset([]);
});

test.each(["", "471", "47110", "47a1"])(
  "the keypad code %j is refused with a message, since it needs four digits",
  async (code) => {
    await save(code);
    expect(told).toBe(1);
    expect(codes()).toEqual([]);
    expect(held()).toBe("1234");
  },
);

// Nothing is edited here, yet check() must not skip an empty code as it skips an unedited one that
// exists.
test("a guard's keypad code is missing as long as the field is empty, and a message says so", async () => {
  page.remove();
  const guard = { id: 5, roleId: 5, accessCode: "" } as UserRecord;
  page = new PasscodeView({ params: {}, user: guard }).render();
  await save();
  expect(told).toBe(1);
});

test("a keypad code is stored once the server has accepted it, and removed when the user switches it off", async () => {
  // Only the first request is refused. The typed code remains an edit after that, so the second
  // attempt sends it again.
  house.simulator.faults.add({ refuse: 1 }, { on: "SetQb7AccessCode" });
  await save("4711");
  expect(held()).toBe("1234");
  await save("4711");
  expect(held()).toBe("4711");
  page.find<HTMLInputElement>("[role=switch]")?.click();
  await save();
  expect(codes()).toEqual(["4711", "4711", ""]);
  expect(held()).toBe("");
});

test("the form for a keypad code shows changes from other phones until the user edits the code", async () => {
  const shown = () => [
    page.find<HTMLInputElement>("[role=switch]")?.checked,
    page.find<HTMLInputElement>("#accessCode")?.value,
  ];
  const left = vi.fn();
  const { remove } = PubSubService.subscribe("routeBack", left);
  userManager.keepChange(2, { accessCode: "5555" });
  expect(shown()).toEqual([true, "5555"]);
  // An emptied code turns the switch off, and the field disappears, hence undefined.
  userManager.keepChange(2, { accessCode: "" });
  expect(shown()).toEqual([false, undefined]);
  // Saving without edits only goes back and sends nothing.
  await save();
  expect(left).toHaveBeenCalledOnce();
  expect(codes()).toEqual([]);
  userManager.keepChange(2, { accessCode: "5555" });
  // Switching off is an edit until the other phone removes the code as well. Then the form matches
  // the stored state and the edit is dropped. Switching on again offers the default "0000" in
  // place of the empty code.
  page.find("[role=switch]")?.click();
  userManager.keepChange(2, { accessCode: "" });
  page.find("[role=switch]")?.click();
  expect(shown()).toEqual([true, "0000"]);
  // The switch is on and no code was typed, so the form now equals the stored state and follows
  // again. The code typed next is an edit, which the following poll must not overwrite.
  userManager.keepChange(2, { accessCode: "5555" });
  type(page, "accessCode", "4711");
  userManager.keepChange(2, { accessCode: "" });
  expect(shown()).toEqual([true, "4711"]);
  await save();
  expect(codes()).toEqual(["4711"]);
  remove();
});

// The number is the click event's detail: 0 for a click made with a key, 1 for a single tap.
test.each([
  ["moves the focus to the code if it is pressed with a key", 0, "accessCode"],
  ["doesn't open the phone's keyboard if it is tapped", 1, ""],
])("the button that shows a hidden keypad code %s", async (_way, detail, focused) => {
  vi.spyOn(pincodeService, "protectsDisarming").mockReturnValue(true);
  vi.spyOn(pincodeService, "mayDisarm").mockResolvedValue(true);
  page.render();
  const field = page.find<HTMLInputElement>("#accessCode");
  expect(field?.value).toBe("••••");
  page.find(".field button")?.dispatchEvent(new MouseEvent("click", { detail }));
  await vi.advanceTimersByTimeAsync(0);
  expect([field?.value, document.activeElement?.id]).toEqual(["1234", focused]);
});

test.each<[string, typed: string[], after: string]>([
  ["turns into dots again", [], "••••"],
  ["turns into dots again if the user has changed it and changed it back", ["123", "1234"], "••••"],
  ["stays readable if the user has changed it", ["123"], "123"],
])("when the phone is put away, a keypad code that was shown %s", async (_what, typed, after) => {
  vi.spyOn(pincodeService, "protectsDisarming").mockReturnValue(true);
  const ask = vi.spyOn(pincodeService, "mayDisarm").mockResolvedValue(true);
  page.render();
  const field = page.find<HTMLInputElement>("#accessCode");
  const show = () => page.find(".field button")?.click();
  show();
  await vi.advanceTimersByTimeAsync(0);
  // In the second case "123" and then "1234" are typed, which ends at the stored code, so it is
  // hidden again. "123" alone differs and stays readable.
  for (const code of typed) type(page, "accessCode", code);
  phone.pause();
  expect(field?.value).toBe(after);
  // From now on the right code looks like any other, so that nobody can find it out by trying.
  type(page, "accessCode", "1234");
  phone.pause();
  expect(field?.value).toBe("1234");
  expect(page.find(".field button")).toBeNull();
  // The first question was for showing the code, this second one is for saving. As it is now
  // declined, nothing is sent.
  ask.mockResolvedValue(false);
  await save();
  expect(ask).toHaveBeenCalledTimes(2);
  expect(codes()).toEqual([]);
});
