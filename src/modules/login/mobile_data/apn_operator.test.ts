/*
 * Compares the operators offered for a new hub with those in the settings, both from the same
 * mocked data.
 */
import { expect, test, vi } from "vitest";
import ApnOperatorList from "@/common/forms/apn_operator_list";
import { setAPNCountry } from "@/services/settings/mobile_data";
import NewHubOperator from "./apn_operator";

const operators = { "Orange Net": {}, "alpha mobile": {}, Beta: {} };
vi.mock("@/lib/apn_data", () => ({ loadApnData: async () => ({ Somewhere: operators }) }));

test("mobile operators are sorted by name for a new hub, but not in the settings", async () => {
  setAPNCountry("Somewhere");
  const list = async (screen: ApnOperatorList) => {
    await screen.onShow();
    return screen.choices()?.map(({ value }) => value);
  };
  // `<` compares character codes, so capitals come before small letters and "alpha mobile" is
  // last.
  expect(await list(new NewHubOperator({}))).toEqual(["Beta", "Orange Net", "alpha mobile"]);
  expect(await list(new ApnOperatorList({}))).toEqual(Object.keys(operators));
});
