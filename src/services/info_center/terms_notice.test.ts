/*
 * Checks that the notice of new terms depends on the current user's flag: there is none once the
 * terms are read, and a complete row otherwise.
 */
import { expect, test } from "vitest";
import { dataModel } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";
import { getUserReadTermsAndConditionsNotification } from "./terms_notice";

test("the info center has a notice for a user who hasn't read the terms", () => {
  // The cast allows a record with just the fields that matter here.
  const user = { email: "dana@example.com", userReadTermsAndConditions: true } as UserRecord;
  dataModel.session.set({ username: user.email });
  userManager.reset([user]);
  expect(getUserReadTermsAndConditionsNotification()).toBe(false);
  userManager.reset([{ ...user, userReadTermsAndConditions: false }]);
  expect(getUserReadTermsAndConditionsNotification()).toMatchObject({
    Name: "Updated Legal Policies",
    errorCode: 11,
  });
});
