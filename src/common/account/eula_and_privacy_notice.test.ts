import { expect, test, vi } from "vitest";
import { getEulaSection } from "@/services/settings/terms";
import EulaAndPrivacyNotice from "./eula_and_privacy_notice";

vi.mock("@/services/settings/terms", { spy: true });

test.each([
  ["2026-03-01T00:00:00Z", "Last update: March 2026"],
  ["soon", "Last update"],
  ["", "Last update"],
])("if the date of the terms is %j, the screen says %j", (updatedHistoryLinkSummary, text) => {
  const terms = { updatedHistoryLinkTitle: "Last update", updatedHistoryLinkSummary };
  vi.mocked(getEulaSection).mockReturnValue([terms, {}, []] as never);
  const { el } = new EulaAndPrivacyNotice().render();
  expect(el.querySelector("h2 + p")?.textContent).toBe(text);
});
