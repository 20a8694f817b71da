import { expect, test } from "vitest";
import { loadApnData } from "./apn_data";

test("every country offers operators with text settings only", async () => {
  const countries = Object.entries(await loadApnData());
  for (const [country, operators] of countries) {
    expect(Object.keys(operators), country).not.toHaveLength(0);
    for (const [field, value] of Object.values(operators).flatMap(Object.entries)) {
      expect(["APN", "User_name", "Password"]).toContain(field);
      expect(value, `${field} in ${country}`).toEqual(expect.any(String));
    }
  }
});

test("an operator's internet access point comes before its messaging one", async () => {
  const { Greece } = await loadApnData();
  expect(Greece?.Wind).toEqual({ APN: "gint.b-online.gr", User_name: "web", Password: "web" });
});
