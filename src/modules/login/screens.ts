import type { LoadScreen } from "@/lib/screen_router";

interface LoginScreen {
  load: LoadScreen;
  /** A step of the registration that comes after the hub's serial number. */
  needsHub?: true;
  /** The screen greets the owner of a hub that has just been registered. */
  needsOwner?: true;
  /** The screen comes after the terms, which the user must have accepted. */
  needsTerms?: true;
  /**
   * The screen may come between a login and the home screen. Any other one in this list cancels an
   * unfinished login.
   */
  continuesLogin?: true;
}

export const loginScreens: Readonly<Record<string, LoginScreen>> = {
  login: { load: () => import("./login_screen") },
  changePasswordExpired: {
    load: () => import("@/modules/main/users/change_password_expired"),
    continuesLogin: true,
  },
  ftrTutorial: { load: () => import("./registration/ftr_tutorial") },
  ftrStepOne: { load: () => import("./registration/step_one") },
  ftrStepTwo: { load: () => import("./registration/step_two"), needsHub: true },
  registerNewUser: { load: () => import("./registration/register_new_user"), needsHub: true },
  ftrRegisterExisting: { load: () => import("./registration/login_existing"), needsHub: true },
  hubConfiguration: { load: () => import("./registration/hub_configuration"), needsHub: true },
  countries: { load: () => import("./registration/countries_list_view"), needsHub: true },
  timeZones: { load: () => import("./registration/time_zones_list_view"), needsHub: true },
  ftrStepFour: { load: () => import("./registration/step_four"), needsOwner: true },
  ftrApnSettings: { load: () => import("./mobile_data/apn_settings") },
  ftrApnCountries: { load: () => import("./mobile_data/apn_country") },
  ftrApnOperators: { load: () => import("./mobile_data/apn_operator") },
  eulaAndPrivacyNoticeGeneric: {
    load: () => import("@/common/account/eula_and_privacy_notice"),
    continuesLogin: true,
  },
  emailConfirmationGeneric: {
    load: () => import("@/common/account/email_confirmation"),
    needsTerms: true,
    continuesLogin: true,
  },
};
