/*
 * Sends refused replies through the table of refusals and checks what the user gets to see. For
 * most errors that is the title of a popup, caught by a subscriber on the bus and kept in a shared
 * variable; for an unconfirmed e-mail address it is a change of the page's address.
 */
import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { fromHere } from "@/lib/screen_router";
import { isDone } from "@/services/requests/refusal_table";
import { userRefusals } from "./user_refusals";

let title = "";
PubSubService.subscribe("openPopup", ({ options }) => {
  title = options?.modelParams.title;
});

function titleAfter(ResponseDescription: string): string {
  // Without this, a refusal that opens no popup would pass with the title of the case before.
  title = "";
  const reply = { Response: 999, ResponseDescription, url: "", apiMethod: "" };
  expect(isDone({ kind: "reply", reply }, userRefusals(fromHere()))).toBe(false);
  return title;
}

test.each([
  ["TooManyMasterUsers", "Too Many Master Users"],
  ["UserNameError", "User Name Error"],
  ["NewPasswordInvalidByHistory", "Password Error"],
  ["NewPasswordInvalidByPolicy", "Password Policy validation"],
  ["InsufficientMemory", "Maximum Reached"],
  ["ActionInvalidByServicePackage", "Service Message"],
  ["AccessDenied", "Error"],
])(
  'if saving a user is refused with error %s, the title of the message is "%s"',
  (ResponseDescription, expected) => {
    expect(titleAfter(ResponseDescription)).toBe(expected);
  },
);

test('if saving a user is refused with an error that has no title of its own, the title is "User Name Error"', () => {
  // This error has no entry in the table, so it gets its title from the "other" entry.
  expect(titleAfter("PasswordMissingAlphabet")).toBe("User Name Error");
});

test("if a user can't be saved until an e-mail address is confirmed, the page to confirm the address opens", () => {
  const reply = { Response: 321, url: "", apiMethod: "" };
  isDone({ kind: "reply", reply }, userRefusals(fromHere()));
  expect(location.hash).toBe("#emailConfirmation");
});
