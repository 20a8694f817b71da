/*
 * Loads the whole operator table and checks its shape, then compares three known operators with
 * their expected settings.
 */
import { expect, test } from "vitest";
import { loadApnData } from "./apn_data";

test("every country has mobile operators, and all of their settings are texts", async () => {
  const countries = Object.entries(await loadApnData());
  for (const [country, operators] of countries) {
    expect(Object.keys(operators), country).not.toHaveLength(0);
    // Flattens the operators into pairs of field and value. A missing field passes, as the
    // preset's fields are optional, but an unknown field name fails.
    for (const [field, value] of Object.values(operators).flatMap(Object.entries)) {
      expect(["APN", "User_name", "Password"]).toContain(field);
      expect(value, `${field} in ${country}`).toEqual(expect.any(String));
    }
  }
});

test("the access point listed for an operator is the one for the internet, not the one for messages or calls", async () => {
  const { Greece, Austria, USA } = await loadApnData();
  expect(Greece?.Wind).toEqual({ APN: "gint.b-online.gr", User_name: "web", Password: "web" });
  expect(Austria?.Bob).toEqual({ APN: "bob.at", User_name: "data@bob.at", Password: "ppp" });
  // The exact comparison also requires that this operator has no user name or password.
  expect(USA?.Verizon).toEqual({ APN: "vzwinternet" });
});
