import { alarms } from "./alarms";
import { apn } from "./apn";
import { credentials } from "./credentials";
import { dashboardTutorial } from "./dashboard_tutorial";
import { datepicker } from "./datepicker";
import { devicesSection } from "./devices_section";
import { emailConfirmation } from "./email_confirmation";
import { emergencySection } from "./emergency_section";
import { errors } from "./errors";
import { eulaAndPrivacy } from "./eula_and_privacy";
import { ExcludeNetworkError } from "./exclude_network_error";
import { fastResponse } from "./fast_response";
import { firstTexts } from "./first";
import { ftr } from "./ftr";
import { generalToastMessages } from "./general_toast_messages";
import { installationTool } from "./installation_tool";
import { ipCameraErrors } from "./ip_camera_errors";
import { ipCameraManagerSection } from "./ip_camera_manager_section";
import { JoinExistingNetworkError } from "./join_existing_network_error";
import { mimo } from "./mimo";
import { nestAccount } from "./nest_account";
import { places } from "./places";
import { popupSections } from "./popups";
import { rules } from "./rules";
import { serviceMode } from "./service_mode";
import { servicePackage } from "./service_package";
import { servicePackagePaymentForm } from "./service_package_payment_form";
import { settings } from "./settings";
import { shortcutsSection } from "./shortcuts_section";
import { smokeCannon } from "./smoke_cannon";
import { topLevel } from "./top_level";
import { users } from "./users";
import { zwaves } from "./zwaves";

/** The English table. Every key is here; other languages are laid over it. */
export const translations = {
  ...firstTexts,
  ...topLevel,
  ...popupSections,
  alarms,
  apn,
  credentials,
  dashboardTutorial,
  datepicker,
  devicesSection,
  emailConfirmation,
  emergencySection,
  errors,
  eulaAndPrivacy,
  ExcludeNetworkError,
  fastResponse,
  ftr,
  generalToastMessages,
  installationTool,
  ipCameraErrors,
  ipCameraManagerSection,
  JoinExistingNetworkError,
  mimo,
  nestAccount,
  places,
  rules,
  serviceMode,
  servicePackage,
  servicePackagePaymentForm,
  settings,
  shortcutsSection,
  smokeCannon,
  users,
  zwaves,
};
