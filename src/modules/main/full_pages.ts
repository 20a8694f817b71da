/*
 * Maps page names to screens and, where a screen needs them, to a function that makes its options
 * from the route's parameters. The table is checked with satisfies, so its keys stay exact and
 * give the union of page names, while the export shows each entry in the common, wider shape.
 */
import type { Params } from "@/lib/screen_router";
import { userManager } from "@/services/users/user_manager";
import type { ScreenName } from "./screens";

interface PageDescription {
  screen: ScreenName;
  options?: (params: Params) => object;
}

const forRepeater = () => ({ isRepeaterView: true });

const pages = {
  setupRepeaterTutorial: { screen: "login/ftr/ftr_tutorial", options: forRepeater },
  registerRepeater: { screen: "devices/repeater_serial" },
  repeaterApnSettings: { screen: "login/apn/apnSettings", options: forRepeater },
  repeaterFtrApnCountries: { screen: "login/apn/apnCountry", options: forRepeater },
  repeaterFtrApnOperators: { screen: "login/apn/apnOperator", options: forRepeater },
  approveDeleteUser: {
    screen: "users/approve_delete_user",
    // The id becomes a number for the lookup, so "12" asks for user 12. The lookup waits until the
    // options are requested.
    options: ({ id }) => ({ user: userManager.getUser(Number(id)) }),
  },
  servicePackagePaymentStepOne: {
    screen: "service_package/service_package_payment_form_step_one",
  },
  servicePackagePaymentStepTwo: {
    screen: "service_package/service_package_payment_form_step_two",
  },
  startServiceMode: { screen: "start_service_mode" },
  eulaAndPrivacyNotice: { screen: "common/eula_and_privacy_notice" },
  emailConfirmation: { screen: "common/email_confirmation" },
} satisfies Record<string, PageDescription>;

export type FullPage = keyof typeof pages;

/** Screens that stand in place of the main layout, without header, menu and footer. */
export const fullPages: Record<FullPage, PageDescription> = pages;
