import type { LoadScreen } from "../main/screens";

interface LoginScreen {
  load: LoadScreen;
  options?: () => object;
}

const pending: LoginScreen = { load: () => import("../main/views/pending_screen") };

export const loginScreens: Readonly<Record<string, LoginScreen>> = {
  login: { load: () => import("./views/main") },
  changePasswordExpired: pending,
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
  eulaAndPrivacyNoticeGeneric: pending,
  emailConfirmationGeneric: pending,
};
