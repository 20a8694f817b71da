import type { LoadScreen } from "@/modules/main/screens";

interface LoginScreen {
  load: LoadScreen;
  options?: () => object;
}

const pending: LoginScreen = { load: () => import("@/modules/main/views/pending_screen") };

export const loginScreens: Readonly<Record<string, LoginScreen>> = {
  login: { load: () => import("./views/main") },
  changePasswordExpired: { load: () => import("@/modules/main/views/change_password_expired") },
  ftrStepOne: pending,
  ftrStepTwo: pending,
  ftrStepFour: pending,
  ftrTutorial: pending,
  registerNewUser: pending,
  ftrRegisterExisting: pending,
  countries: pending,
  timeZones: pending,
  hubConfiguration: pending,
  ftrApnSettings: pending,
  ftrApnCountries: pending,
  repeaterFtrApnCountries: pending,
  ftrApnOperators: pending,
  repeaterFtrApnOperators: pending,
  eulaAndPrivacyNoticeGeneric: { load: () => import("@/common/views/eula_and_privacy_notice") },
  emailConfirmationGeneric: { load: () => import("@/common/views/email_confirmation") },
};
