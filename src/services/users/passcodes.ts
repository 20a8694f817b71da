import { codes } from "@/codes";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { UserRecord } from "@/wire/users";

type Person = Partial<UserRecord>;

const { guard } = codes.userRole;

/** Guards alone have a keypad code of their own. */
export function isUserAccessCodeEnabled({ roleId, accessCode }: Person): boolean {
  return roleId === guard && typeof accessCode === "string";
}

/** Zeros alone are no code, except a guard's. */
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
