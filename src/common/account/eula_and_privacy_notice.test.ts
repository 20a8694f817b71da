/*
 * Checks the line about the last update of the terms, by drawing the whole screen with mocked
 * terms and reading the paragraph below the first heading. The cases cover readable, unreadable
 * and missing dates, and a language other than English.
 */
import { expect, test, vi } from "vitest";
import { loadTexts } from "@/i18n/manager";
import { getEulaSection } from "@/services/settings/terms";
import EulaAndPrivacyNotice from "./eula_and_privacy_notice";

vi.mock("@/services/settings/terms", { spy: true });

function showLastUpdate(updatedHistoryLinkSummary: string) {
  const terms = { updatedHistoryLinkTitle: "Last update", updatedHistoryLinkSummary };
  // Has to come before the view is made, since the view reads the terms once, in a field
  // initialiser.
  vi.mocked(getEulaSection).mockReturnValue([terms, {}, []] as never);
  const { el } = new EulaAndPrivacyNotice().render();
  return el.querySelector("h2 + p")?.textContent;
}

test.each([
  [
    "the terms show the month of their last update",
    "2026-03-01T00:00:00Z",
    "Last update: March 2026",
  ],
  ["the terms show no month if their date can't be read", "soon", "Last update"],
  ["the terms show no month if they have no date", "", "Last update"],
])("%s", (_title, updatedHistoryLinkSummary, text) => {
  expect(showLastUpdate(updatedHistoryLinkSummary)).toBe(text);
});

// Danish shares "April" and "December" with English but not "Maj", so the three months together
// show that the lookup works for both kinds. The title stays English because it comes from the
// mocked terms.
test("the terms name the right month in a language that spells some months as English does", async () => {
  localStorage.setItem("app-locale", "da");
  await loadTexts();
  const shown = ["04", "05", "12"].map((month) => showLastUpdate(`2026-${month}-15T00:00:00Z`));
  expect(shown).toEqual(["April", "Maj", "December"].map((month) => `Last update: ${month} 2026`));
});
