import { expect, test } from "vitest";
import { generalService } from "@/services/settings/general_service";
import EulaAndPrivacyNotice from "./eula_and_privacy_notice";

test.each([
  ["2026-03-01T00:00:00Z", "Last update: March 2026"],
  ["soon", "Last update"],
  ["", "Last update"],
])("terms of the date %j say %j", (updatedHistoryLinkSummary, text) => {
  const terms = { updatedHistoryLinkTitle: "Last update", updatedHistoryLinkSummary };
  generalService.viewModel.set({ eulaSection: [terms, {}, []] as never });
  const { el } = new EulaAndPrivacyNotice().render();
  expect(el.querySelector("h2 + p")?.textContent).toBe(text);
});
