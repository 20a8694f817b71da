import { expect, test, vi } from "vitest";
import { getEulaSection } from "@/services/settings/terms";
import EulaAndPrivacyNotice from "./eula_and_privacy_notice";

vi.mock("@/services/settings/terms", { spy: true });

test.each([
  [
    "the terms show the month of their last update",
    "2026-03-01T00:00:00Z",
    "Last update: March 2026",
  ],
  ["the terms show no month if their date can't be read", "soon", "Last update"],
  ["the terms show no month if they have no date", "", "Last update"],
])("%s", (_title, updatedHistoryLinkSummary, text) => {
  const terms = { updatedHistoryLinkTitle: "Last update", updatedHistoryLinkSummary };
  vi.mocked(getEulaSection).mockReturnValue([terms, {}, []] as never);
  const { el } = new EulaAndPrivacyNotice().render();
  expect(el.querySelector("h2 + p")?.textContent).toBe(text);
});
