/*
 * Runs tables of sample texts through the password, email, phone and name checks, with cases on
 * both sides of their limits. The password policy is state of the tested module, so a case sets it
 * before its check, and it is reset after every test. Refused names are observed through the bus,
 * where the message appears as a popup request.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import * as validation from "./input_validation";

// An empty policy gives the defaults, since each missing field falls back by itself: 5 to 20
// characters, with character groups on.
afterEach(() => validation.setPasswordPolicy({}));

const noGroups = { CharGroupsActive: false };
const atLeast8 = { PasswordMinimumLength: 8 };

// With groups on, a password needs three of the four groups, or none of them and at least one
// letter. "abcd123+" has two, as "+" belongs to no group, while the "#" in "abcd123#" makes three.
// "+++++" has none, but no letter either.
test.each([
  ["of 5 characters is accepted", "Abc12", {}, true],
  ["of 4 characters is refused", "Ab12", {}, false],
  ["of 20 characters is accepted", "Abcdefghij1234567890", {}, true],
  ["of 21 characters is refused", "Abcdefghij12345678901", {}, false],
  ["of only small letters and digits is refused", "abcd1234", {}, false],
  ['of small letters, digits and "+" is refused', "abcd123+", {}, false],
  ['of small letters, digits and "#" is accepted', "abcd123#", {}, true],
  ["of only non-Latin letters is accepted", "пароль", {}, true],
  ['of only "+" is refused', "+++++", {}, false],
  ['of only non-Latin digits, such as "٣", is refused', "٣٤٥٦٧", {}, false],
  ["of only blanks is refused", "       ", {}, false],
  ["of only small letters is accepted if the policy permits it", "aaaaa", noGroups, true],
  ["of only blanks is refused by every policy", "     ", noGroups, false],
  ["of 7 characters is refused if the policy demands 8", "Abc1234", atLeast8, false],
  ["of 8 characters is accepted if the policy demands 8", "Abc12345", atLeast8, true],
])("a password %s", (_case, text, policy, valid) => {
  validation.setPasswordPolicy(policy);
  expect(validation.checkPassowrdStrength(text)).toBe(valid);
});

// The last part may have 2 to 6 letters, so "example" with 7 fails. The text isn't trimmed first,
// which is why a blank at the end counts against it.
test.each([
  ["whose last part has 7 letters is refused", "anna.berg@mail.lumivar.example", false],
  ["with several dots is accepted", "anna.berg@mail.lumivar.com", true],
  ['with capitals, "_" and "-" is accepted', "Anna_B-1@lumivar.co.uk", true],
  ['with "+" is refused', "anna+home@lumivar.com", false],
  ["with two dots in a row is refused", "anna..berg@lumivar.com", false],
  ["with a digit in its last part is refused", "anna@lumivar.c0m", false],
  ['without a dot after the "@" is refused', "anna@lumivar", false],
  ["with a blank at its end is refused", "anna@lumivar.com ", false],
])("an email address %s", (_case, text, valid) => {
  expect(validation.checkEmail(text)).toBe(valid);
});

// The last two columns are the results of the ordinary and the emergency check. The first drops
// the "+" and wants 7 to 15 characters; the second counts the "+" and wants 8 to 16. It also keeps
// the hyphens of a text that begins with one, so "-55501823" fails there, though the first check
// sees 8 digits.
test.each([
  ["with brackets and a hyphen is accepted", "(03)555-0182", true, true],
  ["with a blank is refused", "(03) 555-0182", false, false],
  ["of 6 digits is refused", "555018", false, false],
  ["of 7 digits is accepted, but not for an emergency contact", "5550182", true, false],
  ["with a country code is accepted", "+4930555018", true, true],
  ["with a country code and blanks is refused", "+49 30 555 018", false, false],
  [
    "that begins with a hyphen is accepted, but not for an emergency contact",
    "-55501823",
    true,
    false,
  ],
  ["of 16 digits is refused", "+1234567890123456", false, false],
  ["of letters is refused", "abcdefgh", false, false],
])("a phone number %s", (_case, text, phone, emergency) => {
  expect(validation.checkPhoneNumber(text)).toBe(phone);
  expect(validation.checkEmergencyPhoneNumber(text)).toBe(emergency);
});

test("a name that is too long is refused with a message", () => {
  const opened = vi.fn();
  const subscription = PubSubService.subscribe("openPopup", opened);
  expect(validation.checkUserFullName("a".repeat(50))).toBe(true);
  expect(validation.checkUserFullName("a".repeat(51), true)).toBe(false);
  // This has to come before the next call: up to here, one name was valid and the other was
  // checked silently, so no popup may have been requested.
  expect(opened).not.toHaveBeenCalled();
  expect(validation.checkUserFullName("a".repeat(51))).toBe(false);
  // The message names the limit itself, which is one above the longest accepted length of 50.
  expect(opened.mock.lastCall?.[0].options.modelParams.message).toContain("51");
  subscription.remove();
});

test("two equal passwords match, unless both are empty", () => {
  expect(validation.checkIfPasswordMatch("", "")).toBe(false);
  expect(validation.checkIfPasswordMatch("Abc12", "Abc12")).toBe(true);
});
