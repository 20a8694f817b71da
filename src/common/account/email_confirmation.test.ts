/*
 * Opens the email confirmation from different pages and checks whose address it shows and where
 * its buttons lead. The page before the screen is what varies, since the view chooses its
 * behaviour by it. The user records, the session and the registration data are shared state, set
 * up before each view is made.
 */
import { afterEach, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { navigationState } from "@/services/navigation/navigation_state";
import { ftrManager } from "@/services/registration/ftr_manager";
import { dataModel } from "@/services/session/data_model";
import { loginRecord } from "@/services/session/login_record";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";
import EmailConfirmation from "./email_confirmation";

const anna = { id: 7, email: "anna@example.com", emailConfirmationStatus: 1 } as UserRecord;
/**
 * Ben's record has no status, which the screen reads as not confirmed.
 */
const ben = { id: 8, email: "ben@example.com" } as UserRecord;

let view: EmailConfirmation;

/** Opens the screen from another page, with Anna logged in. */
function openFrom(page: string): void {
  dataModel.session.set({ username: anna.email, logged: true });
  userManager.reset([anna, ben]);
  editedUser.addedEmail = ben.email;
  // The view reads the last page while it is constructed, so the address and `routeChanged` have
  // to come before `new EmailConfirmation()`.
  location.hash = `#${page}`;
  navigationState.routeChanged();
  view = new EmailConfirmation();
  view.render();
  view.triggerMethod("show");
}

/**
 * Clicks the button with exactly this label and returns the address that results. If there is no
 * such button, nothing is clicked and the address comes back unchanged.
 */
function tap(label: string): string {
  const found = [...view.el.querySelectorAll("button")].find(
    ({ textContent }) => textContent?.trim() === label,
  );
  found?.click();
  return location.hash;
}

afterEach(() => {
  view.remove();
  dataModel.session.clear();
});

test.each([
  [
    "after a user was added, the email confirmation shows the new user's address",
    "users/create/new",
    ben.email,
    "#users",
    "#users/editUser&8",
  ],
  [
    "opened from the notification settings, the email confirmation shows the logged-in user's address",
    "notificationOptions&7",
    anna.email,
    "#notificationOptions&7",
    "#users/editUser&7",
  ],
])("%s", (_title, page, address, next, edit) => {
  openFrom(page);
  expect(view.el.textContent).toContain(address);
  // Moves to the screen's own address, so that the address expected next can only come from the
  // tap.
  location.hash = "#emailConfirmation";
  expect(tap("OK")).toBe(next);
  expect(tap("Change")).toBe(edit);
});

test.each([
  ["new", "registerNewUser"],
  ["existing", "ftrRegisterExisting"],
] as const)(
  "the registration of a hub with the owner's %s account shows the email address of that account to confirm",
  (registerType, page) => {
    ftrManager.addData({ registerType, userName: "una@example.com" });
    openFrom(page);
    expect(view.el.textContent).toContain("una@example.com");
    expect(tap("Change")).toBe(`#${page}`);
    expect(tap("Next")).toBe("#hubConfiguration");
    // `afterEach` doesn't clear the registration data, so the test does it before the next one
    // opens a screen.
    ftrManager.clearData();
  },
);

test("a poll that confirms the logged-in user's email address doesn't confirm a new user's address", () => {
  const confirm = () => PubSubService.publish("userManager:emailConfirmationStatusUpdate", 0);
  // Records the address at the moment when the view asks to go back, since the request goes over
  // the bus and needn't change the address itself.
  const wentBack: string[] = [];
  const { remove } = PubSubService.subscribe("routeBack", () => wentBack.push(location.hash));

  openFrom("users/create/new");
  confirm();
  // The message had no effect: OK leads to the same page as for an unconfirmed user.
  expect(tap("OK")).toBe("#users");
  // `afterEach` removes only the latest view, so the first one is removed here.
  view.remove();

  openFrom("notificationOptions&7");
  location.hash = "#emailConfirmation";
  confirm();
  tap("OK");
  // Now the message counted: OK asks to go back, instead of setting an address as it does for an
  // unconfirmed user.
  expect(wentBack).toEqual(["#emailConfirmation"]);
  remove();
});

test("if the reply to a login names no users, the email confirmation shows the address typed at the login", () => {
  loginRecord.set({ email: "una@example.com" });
  // Anna and Ben are loaded here too, but from the login page the typed address is shown.
  openFrom("login");
  expect(view.el.textContent).toContain("una@example.com");
});
