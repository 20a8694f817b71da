/*
 * Maps the addresses of the user pages to what opens there, with each page's module imported only
 * when its loader runs. An entry is either a finished description or a function that first waits
 * for the user list and then decides. The waiting matters when such an address is opened before
 * the first users have arrived, as a lookup in the empty list would find nobody.
 */
import { waitUntil } from "@/lib/wait";
import {
  type Addresses,
  type FindScreen,
  type FramedScreen,
  fullPage,
  redirect,
  screen,
} from "@/modules/main/screen";
import { userManager } from "@/services/users/user_manager";

/**
 * An empty list counts as not loaded yet, so the wait lasts until one user is known or the signal
 * ends it.
 */
const usersAreThere = (ended: AbortSignal) =>
  waitUntil(() => userManager.getUsers().length > 0, ended);

/** Shows the list of users instead of the page of a user who was removed from the hub. */
const ofUser =
  (found: FramedScreen): FindScreen =>
  async ({ params, ended }) => {
    await usersAreThere(ended);
    // After an abort the list may still be empty, so a failed lookup proves nothing and the page
    // is kept. Otherwise an id that matches no record leads to the list.
    return ended.aborted || userManager.getUser(params.id ?? "") ? found : redirect("users");
  };

/**
 * Serves two addresses below. The page tells them apart by reading the hash, so the spelling of
 * changeExpiredPassword must match there.
 */
const changePassword = screen({
  load: () => import("./change_password"),
  title: () => "Change Password",
  animation: "fade",
});

export const usersAddresses: Addresses = {
  users: async ({ ended }) => {
    await usersAreThere(ended);
    return screen({
      load: () => import("./users_list"),
      title: "menuUsers",
      toplevel: true,
      animation: "onward",
      force: true,
    });
  },
  "users/create": screen({
    load: () => import("./add_user"),
    title: "addUser",
    back: "users",
    animation: "fade",
  }),
  "users/create/new": screen({
    load: () => import("./add_new_user"),
    title: "newUser",
    back: "users/create",
    animation: "fade",
  }),
  "users/create/existing": screen({
    load: () => import("./add_existing_user"),
    title: "existingUser",
    back: "users/create",
    animation: "fade",
  }),
  "users/editUser&:id": ofUser(
    screen({
      load: () => import("./add_new_user"),
      title: "userInfo",
      back: "users",
      animation: "fade",
    }),
  ),
  "users/approveDeleteUser&:id": fullPage({
    load: () => import("./approve_delete_user"),
    // Nothing waits for the list here. If the lookup finds no record, the page gets an undefined
    // user and replaces itself with the list.
    options: ({ id }) => ({ user: userManager.getUser(Number(id)) }),
  }),
  userLevel: screen({
    load: () => import("./user_level"),
    title: "userLevel",
    animation: "fade",
  }),
  contacts: screen({
    load: () => import("./contacts"),
    title: "Contacts",
    toplevel: true,
  }),

  "passCodeAndTags&:id": screen({
    load: () => import("./passcode_and_tags"),
    title: ["users", "passcodeAndTags"],
    back: "users/editUser&:id",
    animation: "fade",
  }),
  "passCodeView&:id": ofUser(
    screen({
      load: () => import("./passcode_view"),
      options: ({ id = "" }) => ({ user: userManager.getUser(id) }),
      title: ["users", "userPasscode"],
      back: "passCodeAndTags&:id",
      animation: "fade",
    }),
  ),
  "tagList&:userId": screen({
    load: () => import("./tag_list_view"),
    title: ["users", "tags"],
    back: "passCodeAndTags&:userId",
    animation: "fade",
  }),

  "notificationOptions(&:id)": async ({ params, ended }) => {
    // Waits without the redirect of ofUser, because this address also serves the form for a new
    // user, who has no id.
    await usersAreThere(ended);
    return screen({
      load: () => import("./notification_options"),
      title: "notificationOptions",
      back: params.id && "users/editUser&:id",
    });
  },
  notificationLanguage: screen({
    load: () => import("./notification_language"),
    title: "notificationLanguage",
    animation: "fade",
  }),

  changePassword,
  changeExpiredPassword: changePassword,
  eulaAndPrivacyNotice: fullPage({
    load: () => import("@/common/account/eula_and_privacy_notice"),
  }),
  emailConfirmation: fullPage({ load: () => import("@/common/account/email_confirmation") }),
};
