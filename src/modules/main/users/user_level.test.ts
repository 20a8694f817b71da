/*
 * Renders the screen for choosing a user's level for a given set of users and compares the titles
 * of its rows with the levels expected. The edited user and the list of users are shared state, so
 * both are cleared after each test.
 */
import { afterEach, expect, test } from "vitest";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";
import UserLevel from "./user_level";

afterEach(() => {
  editedUser.clearData();
  userManager.reset();
});

const both = ["standard", "master"];

test.each([
  ["the only master can't become a standard user", [1, 2], 1, ["master"]],
  ["one of two masters can become a standard user", [1, 1], 1, both],
  ["a standard user can become a second master", [1, 2], 2, both],
  ["a new user can become a standard user or a master", [1, 2], "new", both],
])("%s", (_name, roles, edited, offered) => {
  // Ids count from 1, so an edited 2 means the user with the second role.
  userManager.reset(roles.map((roleId, at) => ({ id: at + 1, roleId }) as UserRecord));
  // The screen reads the draft while it is constructed, so editing has to begin first.
  editedUser.begin(edited);
  const screen = new UserLevel({}).render();
  const titles = [...screen.el.querySelectorAll(".row-title")].map((el) => el.textContent);
  expect(titles).toEqual(offered);
  screen.remove();
});
