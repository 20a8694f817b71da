import { waitUntil } from "@/lib/wait";
import { redirect } from "@/modules/main/redirect";
import {
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
} from "@/modules/main/screen_method";
import { appState } from "@/services/navigation/app_state";
import { userManager } from "@/services/users/user_manager";

const changePassword: ScreenMethod = {
  page: "changePassword",
  screen: "users/change_password",
  animation: "fade",
  section: "changePassword",
  title: () => "Change Password",
};

const usersAreThere = (ended: AbortSignal) =>
  waitUntil(() => userManager.getUsers().length > 0, ended);

/** The page of somebody who has left the hub gives way to the list. */
function pageOfUser(method: ScreenMethod): FindScreen {
  return async ({ params, ended }) => {
    await usersAreThere(ended);
    return ended.aborted || userManager.getUser(params.id ?? "") ? method : redirect("users");
  };
}

export const usersScreens = {
  activateUsers: async ({ ended }) => {
    await usersAreThere(ended);
    return {
      page: "users",
      screen: "users/users_list",
      animation: "onward",
      force: true,
      section: "users",
      toplevel: true,
      title: "menuUsers",
      backLink: kept,
    };
  },
  addUser: {
    page: "users:addUser",
    screen: "users/add_user",
    animation: "fade",
    section: "users",
    title: "addUser",
    backLink: "users",
  },
  addNewUser: {
    page: "users:addNewUser",
    screen: "users/add_new_user",
    animation: "fade",
    section: "users",
    title: "newUser",
    backLink: "users/create",
  },
  addExistingUser: {
    page: "users:addExistingUser",
    screen: "users/add_existing_user",
    animation: "fade",
    section: "users",
    title: "existingUser",
    backLink: "users/create",
  },
  userInfo: pageOfUser({
    page: "users:userInfo",
    screen: "users/add_new_user",
    animation: "fade",
    section: "user_info",
    title: "userInfo",
    backLink: "users",
  }),
  activateContacts: {
    page: "contacts",
    screen: "users/contacts",
    section: "users",
    toplevel: true,
    title: "Contacts",
    backLink: kept,
  },
  activateUserLevel: {
    page: "userLevel",
    screen: "users/user_level",
    animation: "fade",
    section: "userLevel",
    title: "userLevel",
  },
  activatePassCodeAndTags: {
    page: "passCodeAndTags",
    screen: "users/passcode_and_tags",
    animation: "fade",
    section: "passCodeAndTags",
    title: ["users", "passcodeAndTags"],
    backLink: "users/editUser&:id",
  },
  activatePassCodeView: pageOfUser({
    page: "PassCodeView",
    screen: "users/passcode_view",
    options: ({ id = "" }) => ({ user: userManager.getUser(id) }),
    animation: "fade",
    section: "PassCodeView",
    title: ["users", "userPasscode"],
    backLink: "passCodeAndTags&:id",
  }),
  activateTagListView: {
    page: "tagListView",
    screen: "users/tag_list_view",
    animation: "fade",
    section: "TagListView",
    title: ["users", "tags"],
    backLink: "passCodeAndTags&:userId",
  },
  userNotificationModeView: async ({ params, ended }) => {
    await usersAreThere(ended);
    const isFromConfirmation = appState.getLastPage() === "emailConfirmation" && params.id;
    return {
      page: "userNotificationMode",
      screen: "users/notificationOptions",
      section: "controls_device",
      title: "notificationOptions",
      backLink: isFromConfirmation && "users/editUser&:id",
    };
  },
  activateNotificationLanguage: {
    page: "notificationLanguage",
    screen: "users/notification_language",
    animation: "fade",
    section: "notificationLanguage",
    title: "notificationLanguage",
  },
  activateChangePassword: changePassword,
  activateChangeExpiredPassword: changePassword,
} satisfies ScreenMethods;
