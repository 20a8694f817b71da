import { afterEach, expect, test } from "vitest";
import type { View } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { submit, type } from "@/testing/form";
import { useSimulatedHouse } from "@/testing/simulated_house";
import type { UserRecord } from "@/wire/users";
import { password } from "../../../../simulator/world";
import ChangePassword from "./change_password";
import NotificationOptions from "./notification_options";
import UserLevel from "./user_level";

useSimulatedHouse();
let screen: View<ScreenOptions>;

afterEach(() => {
  screen.remove();
  editedUser.clearData();
  userManager.reset([]);
});

const press = (selector: string) => screen.find(selector)?.click();

test.each([
  ["a user's level", UserLevel, () => press("li:last-child .row"), "roleId"],
  [
    "a user's notifications",
    NotificationOptions,
    () => press(".btn-container-bottom button:last-child"),
    "userNotificationsSettings",
  ],
  [
    "a user's password",
    ChangePassword,
    () => {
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
    editedUser.begin(1);
    location.hash = "#opened-after-another-page";
    screen = new Screen({ params: { id: "1" } }).render();
    choose();
    expect(location.hash).toBe("#users/editUser&1");
    expect(Object.keys(editedUser.draft?.edits ?? {})).toEqual([field]);
  },
);
