import type { LoadScreen } from "@/modules/main/screens";

interface LoginScreen {
  load: LoadScreen;
  /** A step of the registration that comes after the hub's serial number. */
  needsHub?: true;
  /** It may stand between a login and the dashboard. Any other gives up a login that isn't finished. */
  continuesLogin?: true;
}

export const loginScreens: Readonly<Record<string, LoginScreen>> = {
  login: { load: () => import("./views/main") },
  changePasswordExpired: {
    load: () => import("@/modules/main/views/change_password_expired"),
    continuesLogin: true,
  },
  ftrTutorial: { load: () => import("./views/ftr/ftr_tutorial") },
  ftrStepOne: { load: () => import("./views/ftr/step_one") },
  ftrStepTwo: { load: () => import("./views/ftr/step_two"), needsHub: true },
  registerNewUser: { load: () => import("./views/ftr/register_new_user"), needsHub: true },
  ftrRegisterExisting: { load: () => import("./views/ftr/login_existing"), needsHub: true },
  hubConfiguration: { load: () => import("./views/ftr/hub_configuration"), needsHub: true },
  countries: { load: () => import("./views/ftr/countries_list_view"), needsHub: true },
  timeZones: { load: () => import("./views/ftr/timeZones_list_view"), needsHub: true },
  ftrStepFour: { load: () => import("./views/ftr/step_four") },
  ftrApnSettings: { load: () => import("./views/apn/apnSettings") },
  ftrApnCountries: { load: () => import("./views/apn/apnCountry") },
  ftrApnOperators: { load: () => import("./views/apn/apnOperator") },
  eulaAndPrivacyNoticeGeneric: {
    load: () => import("@/common/views/eula_and_privacy_notice"),
    continuesLogin: true,
  },
  emailConfirmationGeneric: {
    load: () => import("@/common/views/email_confirmation"),
    continuesLogin: true,
  },
};
