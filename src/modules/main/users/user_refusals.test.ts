import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { fromHere } from "@/lib/screen_router";
import { isDone } from "@/services/requests/refusal_table";
import { userRefusals } from "./user_refusals";

let title = "";
PubSubService.subscribe("openPopup", ({ options }) => {
  title = options?.modelParams.title;
});

test.each([
  ["TooManyMasterUsers", "Too Many Master Users"],
  ["UserNameError", "User Name Error"],
  ["NewPasswordInvalidByHistory", "Password Error"],
  ["NewPasswordInvalidByPolicy", "Password Policy validation"],
  ["InsufficientMemory", "Maximum Reached"],
  ["ActionInvalidByServicePackage", "Service Message"],
  ["AccessDenied", "Error"],
  ["PasswordMissingAlphabet", "User Name Error"],
])(
  'if saving a user is refused with error %s, the title of the message is "%s"',
  (ResponseDescription, expected) => {
    title = "";
    const reply = { Response: 999, ResponseDescription, url: "", apiMethod: "" };
    expect(isDone({ kind: "reply", reply }, userRefusals(fromHere()))).toBe(false);
    expect(title).toBe(expected);
  },
);

test("if a user can't be saved until an e-mail address is confirmed, the page to confirm the address opens", () => {
  const reply = { Response: 321, url: "", apiMethod: "" };
  isDone({ kind: "reply", reply }, userRefusals(fromHere()));
  expect(location.hash).toBe("#emailConfirmation");
});
