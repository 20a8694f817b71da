/*
 * Checks how prices, terms and charge periods of a plan are written, including rounding and values
 * that are missing.
 */
import { expect, test } from "vitest";
import type { AvailablePackage } from "@/services/plan/offers";
import { describeChargePeriod, describeTerm, priceOf, writeAmount, writePrice } from "./plan_texts";

/**
 * Builds a plan from just the fields that a test needs. The cast hides the missing ones from the
 * type checker.
 */
const plan = (fields: Partial<AvailablePackage>) => fields as AvailablePackage;

// Amounts are rounded to whole cents first: 9.996 becomes 1000 cents, hence "10,00". The last case
// adds 12.05 and 2.30, as the order's total does.
test.each([
  [12.05, "EUR 12,05"],
  [2.3, "EUR 2,30"],
  [0, "EUR 0,00"],
  [9.996, "EUR 10,00"],
  [priceOf(plan({ priceValue: 12, priceDecimalValue: "05" })) + 2.3, "EUR 14,35"],
])('the price %d is written "%s"', (amount, written) => {
  expect(writeAmount("EUR", amount)).toBe(written);
});

test.each([
  ["€12.05", 12, "05"],
  ["€12", 12, undefined],
  ["€0.99", 0, "99"],
])('screen readers hear the price "%s"', (written, priceValue, priceDecimalValue) => {
  const price = { currencySymbol: "€", priceValue, priceDecimalValue };
  expect(writePrice(plan(price))).toBe(written);
});

test("a plan's term and charge period are written in words, or left out if there are none", () => {
  expect([1, 12, null].map((periodText) => describeTerm(plan({ periodText })))).toEqual([
    "1 month",
    "12 months",
    "",
  ]);
  const periods = ["ANNUALLY", "NONE", "SOMETIMES"];
  expect(periods.map((pricePeriod) => describeChargePeriod(plan({ pricePeriod })))).toEqual([
    "/year",
    "",
    "",
  ]);
});
