import { codes } from "@/codes";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { UserRecord } from "@/wire/users";

type Person = Partial<UserRecord>;

const { guard } = codes.userRole;

/** Whether the user is a guard with a keypad code, which may be empty. */
export function isUserAccessCodeEnabled({ roleId, accessCode }: Person): boolean {
  return roleId === guard && typeof accessCode === "string";
}

/**
 * Whether the user has a keypad code. A code of zeros alone means that there is none, except for
 * guards.
 */
export function hasPasscode({ roleId, accessCode }: Person): boolean {
  return roleId === guard ? Boolean(accessCode) : /[1-9]/.test(accessCode ?? "");
}

export function getUserDefaultPasscode({ roleId }: Person): string | undefined {
  return roleId === guard ? "" : panelConfigurationsService.getAccessCode();
}

export function getUserPasscodeLength(user: Person): number {
  return user.roleId === guard
    ? panelSettings.getGuardAccessCodeLength()
    : (getUserDefaultPasscode(user)?.length ?? 0);
}

export function setQb7AccessCode(code: { accessCode: string; userId: number }) {
  return post("users/SetQb7AccessCode", { ...hubAccountFields(), ...code });
}
