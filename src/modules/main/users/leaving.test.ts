/*
 * Checks that choices made on the pages behind a user's form end up in the shared draft, and that
 * a save ends at the right moment. Pages are built directly and worked through their elements,
 * while polls are imitated by feeding userManager. The draft and the user list are shared by all
 * tests, so both are cleared after each one.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { View } from "@/base/view";
import { isLoadingScreen, type ScreenOptions } from "@/lib/screen_router";
import { editedUser } from "@/services/users/edited_user";
import { readNotificationText } from "@/services/users/notification_settings";
import { userManager } from "@/services/users/user_manager";
import { submit, type } from "@/testing/form";
import { useSimulatedHouse } from "@/testing/simulated_house";
import type { UserRecord } from "@/wire/users";
import { password } from "../../../../simulator/world";
import ChangePassword from "./change_password";
import { saveForm } from "./leaving";
import NotificationOptions from "./notification_options";
import UserLevel from "./user_level";

// Spying keeps the real functions at work, yet lets the last test set the result of
// isLoadingScreen.
vi.mock("@/lib/screen_router", { spy: true });
useSimulatedHouse();
let screen: View<ScreenOptions>;

afterEach(() => {
  screen?.remove();
  editedUser.clearData();
  userManager.reset([]);
});

/**
 * A selector that matches nothing is passed over silently, so the expectations afterwards have to
 * notice it.
 */
const press = (selector: string) => screen.find(selector)?.click();

test.each([
  ["a user's level", UserLevel, () => press("li:last-child .row"), "roleId"],
  [
    "a user's notifications",
    NotificationOptions,
    () => {
      press("[role=switch]");
      // The switch alone doesn't finish the choice: this button confirms it and leaves the page.
      press(".btn-container-bottom button:last-child");
    },
    "userNotificationsSettings",
  ],
  [
    "a user's password",
    ChangePassword,
    () => {
      // Has to equal the session's password, or the form's check would stop the save.
      type(screen, "oldPassword", password);
      for (const name of ["newPassword", "confirmPassword"]) type(screen, name, "Fresh1234");
      submit(screen);
    },
    "newPassword",
  ],
])(
  "after a change of %s, the form of that user opens, even if the page before was another one",
  (_choice, Screen, choose, field) => {
    userManager.reset([{ id: 1, email: "demo@example.com", roleId: 2 } as UserRecord]);
    // Must precede the construction of the screen, since ChangePassword picks up the draft in a
    // field initializer.
    editedUser.begin(1);
    // An unrelated address, so a page that merely went back in the history would fail.
    location.hash = "#opened-after-another-page";
    screen = new Screen({ params: { id: "1" } }).render();
    document.body.append(screen.el);
    choose();
    expect(location.hash).toBe("#users/editUser&1");
    expect(Object.keys(editedUser.draft?.edits ?? {})).toEqual([field]);
  },
);

test("the notification options follow the polls until the user changes a switch, and without a change OK saves nothing", async () => {
  const poll = (text: string, emailConfirmationStatus = 0) => {
    const user = { id: 1, email: "demo@example.com", roleId: 2, emailConfirmationStatus };
    const userNotificationsSettings = readNotificationText(text);
    userManager.updateData([{ ...user, userNotificationsSettings } as UserRecord], [], false);
    return vi.advanceTimersByTimeAsync(10);
  };
  const switches = () => [...screen.el.querySelectorAll<HTMLInputElement>("[role=switch]")];
  const turnSms = () => {
    switches()[2]?.click();
    return vi.advanceTimersByTimeAsync(10);
  };
  /** For each of the three groups by e-mail, SMS and push. The first switch is about arming. */
  const shown = () =>
    switches()
      .map(({ checked }) => Number(checked))
      .join("");
  const ok = () => {
    press(".btn-container-bottom button:last-child");
    return editedUser.draft?.edits;
  };
  await poll("4:1;5:3", 1);
  screen = new NotificationOptions({ params: { id: "1" } }).render();
  document.body.append(screen.el);
  screen.onShow?.();
  // The text 4:1 turns on e-mail for the first group, but with a status of 1 that switch, the
  // second digit, shows as off. The next poll brings status 0 and it turns on.
  expect(shown()).toBe("0000001000");
  await poll("4:1;5:3");
  expect(shown()).toBe("0100001000");
  await turnSms();
  await poll("4:1,3;5:3");
  // The poll also added push for the first group, but the user's own change holds, so the fourth
  // digit stays 0.
  expect(shown()).toBe("0110001000");
  await turnSms();
  // Turning SMS back off undoes the only change, so the page shows the polled state again, now
  // with push.
  expect(shown()).toBe("0101001000");
  expect(ok()).toEqual({});
  await turnSms();
  expect(ok()).toEqual({ userNotificationsSettings: readNotificationText("4:1,2,3;5:3") });
});

test("for a user without notification options of their own, OK takes those on show into the user's form", () => {
  userManager.reset([
    { id: 1, email: "demo@example.com", emailConfirmationStatus: 0 } as UserRecord,
  ]);
  screen = new NotificationOptions({ params: { id: "1" } }).render();
  press(".btn-container-bottom button:last-child");
  // The record has no settings, so the ones shown count as a change even though no switch was
  // touched.
  const shown = readNotificationText("4:1,3;9:1,3;5:1,3;6:3");
  expect(editedUser.draft?.edits).toEqual({ userNotificationsSettings: shown });
});

test.each([
  ["ends only once the form is on show if the server accepts it", 0, true],
  ["ends at once if the server refuses it", 2, false],
])(
  "a save whose answer comes while the form is just opening again %s",
  async (_what, Response, waits) => {
    vi.mocked(isLoadingScreen).mockReturnValue(true);
    const reply = { Response, url: "", apiMethod: "" };
    const saved = vi.fn();
    // Not awaited, since an accepted save can't settle before the loading flag is turned off
    // below.
    void saveForm(editedUser.begin("new"), async () => ({ kind: "reply", reply })).then(saved);
    await vi.advanceTimersByTimeAsync(1000);
    expect(saved).toHaveBeenCalledTimes(waits ? 0 : 1);
    vi.mocked(isLoadingScreen).mockReturnValue(false);
    await vi.advanceTimersByTimeAsync(200);
    expect(saved).toHaveBeenCalledTimes(1);
  },
);
