import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import * as validation from "./input_validation";

afterEach(() => validation.setPasswordPolicy({}));

const noGroups = { CharGroupsActive: false };

test.each([
  ["Abc12", {}, true],
  ["Ab12", {}, false],
  ["Abcdefghij1234567890", {}, true],
  ["Abcdefghij12345678901", {}, false],
  ["abcd1234", {}, false],
  ["abcd123+", {}, false],
  ["abcd123#", {}, true],
  ["пароль", {}, true],
  ["+++++", {}, false],
  ["٣٤٥٦٧", {}, false],
  ["       ", {}, false],
  ["aaaaa", noGroups, true],
  ["     ", noGroups, false],
  ["Abc1234", { PasswordMinimumLength: 8 }, false],
  ["Abc12345", { PasswordMinimumLength: 8 }, true],
])("password %j under %j: %s", (text, policy, valid) => {
  validation.setPasswordPolicy(policy);
  expect(validation.checkPassowrdStrength(text)).toBe(valid);
});

test.each([
  ["anna.berg@mail.lumivar.example", false],
  ["anna.berg@mail.lumivar.com", true],
  ["Anna_B-1@lumivar.co.uk", true],
  ["anna+home@lumivar.com", false],
  ["anna..berg@lumivar.com", false],
  ["anna@lumivar.c0m", false],
  ["anna@lumivar", false],
  ["anna@lumivar.com ", false],
])("e-mail address %j: %s", (text, valid) => {
  expect(validation.checkEmail(text)).toBe(valid);
});

test.each([
  ["(03)555-0182", true, true],
  ["(03) 555-0182", false, false],
  ["555018", false, false],
  ["5550182", true, false],
  ["+4930555018", true, true],
  ["+49 30 555 018", false, false],
  ["-55501823", true, false],
  ["+1234567890123456", false, false],
  ["abcdefgh", false, false],
])("phone number %j: %s, for emergencies: %s", (text, phone, emergency) => {
  expect(validation.checkPhoneNumber(text)).toBe(phone);
  expect(validation.checkEmergencyPhoneNumber(text)).toBe(emergency);
});

test("a name that is too long is refused with a message", () => {
  const opened = vi.fn();
  const subscription = PubSubService.subscribe("openPopup", opened);
  expect(validation.checkUserFullName("a".repeat(50))).toBe(true);
  expect(validation.checkUserFullName("a".repeat(51), true)).toBe(false);
  expect(opened).not.toHaveBeenCalled();
  expect(validation.checkUserFullName("a".repeat(51))).toBe(false);
  expect(opened.mock.lastCall?.[0].options.modelParams.message).toContain("51");
  subscription.remove();
});

test("two empty passwords don't match", () => {
  expect(validation.checkIfPasswordMatch("", "")).toBe(false);
  expect(validation.checkIfPasswordMatch("Abc12", "Abc12")).toBe(true);
});
