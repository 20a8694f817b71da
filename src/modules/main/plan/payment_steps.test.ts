import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { getAvailableServicePackages } from "@/services/plan/offers";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { endHub } from "@/services/session/lifetime";
import { useSimulatedHouse } from "@/testing/simulated_house";
import StepOne from "./service_package_payment_form_step_one";

useSimulatedHouse();
const messages = vi.fn();
PubSubService.subscribe("openPopup", ({ options }) => messages(options?.modelParams?.title));

beforeEach(async () => {
  await getAvailableServicePackages();
  await servicePackagePayment.getBlueSnapPaymentFieldsTokenRequest();
  messages.mockClear();
  return endHub;
});

test.each([
  ["Bo", "李", []],
  ["x".repeat(50), "Demo", []],
  ["x".repeat(51), "Demo", ["firstName"]],
  ["", " ", ["firstName", "lastName"]],
])("who pays may be called %s %s: marked are %j", (firstName, lastName, marked) => {
  const page = new StepOne({ params: { packageId: "12" } });
  const entries = { firstName, lastName, email: "bo@example.com", countryId: "3" };
  expect(page.check(entries)).toEqual(marked);
  expect(messages).toHaveBeenCalledTimes(marked.length ? 1 : 0);
});
