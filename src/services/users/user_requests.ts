import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { type Role, roleIdOf } from "@/services/plan/roles";
import { explain } from "@/services/requests/explanations";
import { RequestService } from "@/services/requests/request_service";
import { post } from "@/services/requests/sync";
import {
  accountFields,
  dataModel,
  hubAccountFields,
  numericHubAccountFields,
} from "@/services/session/data_model";
import type { Account, Id, Reply } from "@/wire/reply";
import type { NotificationSetting } from "@/wire/users";
import { writeNotificationText } from "./notification_settings";

declare module "@/base/bus" {
  interface Topics {
    "UserManager:editUserToExistingPanel": Reply;
    "UserManager:setQb7AccessCode": Reply;
  }
}

interface Rights {
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
}

interface ExistingUser extends Rights {
  existingUserName: string;
  userRole: Role;
  userNotificationsSettings?: NotificationSetting[];
}

interface NewUser extends Rights {
  email: string;
  password: string;
  /** The person's name. */
  username: string;
  phoneNumber: string;
  userRole: Role;
  languageCode: Id;
  newPanelUserNotificationSettings?: NotificationSetting[];
}

export interface UserChange extends Partial<Account> {
  existingUserName: string;
  newName?: string;
  newUserName: string;
  newPassword: string;
  newLanguageCode: Id;
  newUserRole: Role;
  newPanelUserNotificationSettings?: NotificationSetting[];
  newPhoneNumber: string;
  newCanViewComfortVideo: boolean;
  newCanAccessSmokeCannon: boolean;
  /** As the account fields: where there is no session yet. */
  panelId?: Id;
}

const english = 1;

/** Adds, changes and removes users. Each reply is an event, also one that refuses. */
export class UserRequests extends RequestService {
  /** Address of the user whose removal no poll has reported yet. */
  protected deleteCandidate: string | undefined;

  /** Also for somebody whose login ended because the password has expired. */
  getPasswordPolicy() {
    const { username, old_username } = dataModel.session.attributes;
    return this.send("passwordPolicyReceived", "Policies/GetPasswordPolicy", {
      userName: username || old_username || "",
    });
  }

  changePassword(newPassword: string) {
    const { userName, password } = accountFields();
    return this.changePasswordForUser(userName, password, newPassword);
  }

  async changePasswordForUser(userName: string, password: string, newPassword: string) {
    const outcome = await post("Users/ChangePassword", { userName, password, newPassword });
    if (outcome.kind !== "reply") return outcome;
    if (outcome.reply.ResponseDescription === "NewPasswordInvalidByHistory")
      tellThatPasswordWasUsed(outcome);
    else this.trigger("passwordChanged", outcome.reply);
    return outcome;
  }

  addExistingUserToExistingPanel(user: ExistingUser) {
    return this.send(
      "addExistingUserToExistingPanel",
      "Panels/AddExistingUserToExistingPanel",
      {
        existingUserName: user.existingUserName,
        userRole: roleIdOf(user.userRole),
        languageCode: english,
        panelUserNotificationSettings: writeNotificationText(user.userNotificationsSettings),
        canViewComfortVideo: user.canViewComfortVideo,
        canAccessSmokeCannon: user.canAccessSmokeCannon,
        ...numericHubAccountFields(),
      },
      { spinner: true },
    );
  }

  AddNewUserToExistingPanel(user: NewUser) {
    const { userName: username, password, panelId } = numericHubAccountFields();
    return this.send("AddNewUserToExistingPanel", "Panels/AddNewUserToExistingPanel", {
      newUserName: user.email,
      newPassword: user.password,
      name: user.username,
      phoneNumber: user.phoneNumber,
      userRole: roleIdOf(user.userRole),
      languageCode: Number(user.languageCode),
      canViewComfortVideo: user.canViewComfortVideo,
      canAccessSmokeCannon: user.canAccessSmokeCannon,
      panelUserNotificationSettings: writeNotificationText(user.newPanelUserNotificationSettings),
      password,
      username,
      panelId,
    });
  }

  async editUserToExistingPanel(change: UserChange) {
    const { username, password } = dataModel.session.attributes;
    const panelId = dataModel.session.get("panelId");
    const outcome = await this.send("editUserToExistingPanel", "Panels/ModifyUser", {
      ...(change.newName && { newName: change.newName }),
      existingUserName: change.existingUserName,
      password: password || change.password || "",
      username: username || change.userName || "",
      newUserName: change.newUserName.toLowerCase(),
      newPassword: change.newPassword,
      newLanguageCode: Number(change.newLanguageCode),
      newUserRole: roleIdOf(change.newUserRole),
      newPanelUserNotificationSettings: writeNotificationText(
        change.newPanelUserNotificationSettings,
      ),
      newPhoneNumber: change.newPhoneNumber,
      newCanViewComfortVideo: change.newCanViewComfortVideo,
      newCanAccessSmokeCannon: change.newCanAccessSmokeCannon,
      panelId: Number(panelId || change.panelId),
    });
    if (outcome.kind === "reply") {
      PubSubService.publish("UserManager:editUserToExistingPanel", outcome.reply);
    }
    return outcome;
  }

  /** Until a poll reports the removal, the address can't be added again. */
  async deleteUserFromPanel(email: string) {
    this.deleteCandidate = email;
    const outcome = await this.send("userAsBeenDelete", "Panels/RemoveUser", {
      ...hubAccountFields(),
      userNameToRemove: email,
      methodToInvoke: "deleteUser",
    });
    const isRefused = outcome.kind === "reply" && outcome.reply.Response !== codes.errors.OK;
    if (isRefused && this.deleteCandidate === email) this.deleteCandidate = undefined;
    return outcome;
  }

  async setQb7AccessCode(code: { accessCode: string; userId: number }) {
    const outcome = await post("users/SetQb7AccessCode", { ...hubAccountFields(), ...code });
    if (outcome.kind === "reply") {
      PubSubService.publish("UserManager:setQb7AccessCode", outcome.reply);
    }
    return outcome;
  }
}

function tellThatPasswordWasUsed(refusal: { reply: object }): void {
  explain(refusal, {
    title: getText(["PasswordUsed", "title"]),
    message: getText(["PasswordUsed", "message"]),
    button: getText("popupClose"),
  });
}
