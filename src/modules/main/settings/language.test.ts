/*
 * Drives the language screen against a simulated house and checks what is sent to the server, what
 * lands in local storage and which address is opened. The save tests put the pending choices
 * straight into languageChoices instead of going through the choice screens, and then click the
 * last button of the bottom bar, which accepts. Answers arrive only as the tests advance the
 * timers. languageChoices is shared, so the tests that fill it clear it at the end.
 */
import { expect, test, vi } from "vitest";
import { storage } from "@/platform/storage";
import { updateAgent } from "@/services/polling/update_agent";
import { languagesManager } from "@/services/registration/languages_manager";
import { languageChoices } from "@/services/settings/language_choices";
import { userManager } from "@/services/users/user_manager";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { visit } from "@/testing/visit";
import type { UserRecord } from "@/wire/users";
import NotificationLanguage from "../users/notification_language";
import AppLanguage from "./app_language";
import Language from "./language";

const house = useSimulatedHouse();

test("newly chosen languages are saved even if the user leaves the language screen before the server answers", async () => {
  const reload = vi.spyOn(location, "reload").mockReturnValue();
  userManager.reset([
    { id: 1, email: "demo@example.com", roleId: 1, languageCode: 1 } as UserRecord,
  ]);
  languageChoices.setAppLanguage("de_DE");
  languageChoices.setIsChangeAppLanguage(true);
  languageChoices.setNotificationLanguage(2);
  languageChoices.setIsChangeNotificationLanguage(true);
  // The answer takes 5000 ms, so the visit to the dashboard falls between request and answer. The
  // 6000 ms advanced below are enough for it to arrive.
  house.simulator.faults.add({ delay: 5000 }, { on: "ModifyUser" });
  const page = new Language({}).render();
  page.el.querySelector<HTMLElement>(".btn-container-bottom button:last-child")?.click();
  visit("#dashboard");
  await vi.advanceTimersByTimeAsync(6000);
  expect(house.simulator.sent("ModifyUser")).toMatchObject([{ newLanguageCode: 2 }]);
  // The next change of the user sends this code along, possibly before a poll has returned it.
  expect(userManager.getUser(1)?.languageCode).toBe(2);
  expect(storage.get("app-locale")).toBe("de-DE");
  // By the time of the answer the user is on another screen, which a reload would interrupt. The
  // new locale waits in storage for the next start.
  expect(reload).not.toHaveBeenCalled();
  page.remove();
  languageChoices.clearLanguage();
});

test("if a master became a standard user while the app was in the background, saving a language doesn't undo that", async () => {
  const me = { id: 1, email: "demo@example.com", roleId: 1, languageCode: 1 } as UserRecord;
  userManager.reset([me]);
  // While the save waits for this catch-up, the role goes from 1 to 2. The request has to be built
  // from the record read afterwards, hence newUserRole 2 although the screen was drawn with role
  // 1.
  vi.spyOn(updateAgent, "catchUp").mockImplementation(async () => {
    userManager.reset([{ ...me, roleId: 2 }]);
    return true;
  });
  languageChoices.setNotificationLanguage(2);
  languageChoices.setIsChangeNotificationLanguage(true);
  const page = new Language({}).render();
  page.el.querySelector<HTMLElement>(".btn-container-bottom button:last-child")?.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(house.simulator.sent("ModifyUser")).toMatchObject([
    { newLanguageCode: 2, newUserRole: 2 },
  ]);
  page.remove();
  languageChoices.clearLanguage();
});

test.each([
  ["the phone's language", "es-MX", "español (México)"],
  ["the phone's language without its region if that has no name", "es-419", "español"],
  ["English if the app has no texts in the phone's language", "ko-KR", "English"],
])("the language screen names %s", (_what, phone, name) => {
  // Without a stored locale, the name has to come from navigator.language, which is faked next.
  storage.remove("app-locale");
  vi.spyOn(navigator, "language", "get").mockReturnValue(phone);
  const page = new Language({}).render();
  expect(page.el.querySelector(".row")?.textContent).toContain(name);
  page.remove();
});

test.each([
  ["the app", AppLanguage],
  ["notifications", NotificationLanguage],
])(
  "choosing the language of %s leads to the language screen, even if the user came from another page",
  async (_use, Choices) => {
    await languagesManager.recoverData();
    // A step back in the history wouldn't end at the language screen from here, so the check holds
    // only if the tap itself opens that address.
    location.hash = "#opened-after-another-page";
    const choices = new Choices({}).render();
    choices.el.querySelector<HTMLElement>(".row")?.click();
    expect(location.hash).toBe("#settings/language");
    choices.remove();
    languageChoices.clearLanguage();
  },
);
