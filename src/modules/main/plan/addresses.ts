/*
 * Maps the addresses of the plan screens to functions that import a screen's module when they run.
 * The two payment addresses carry a packageId, by which both steps look up the plan to buy.
 */
import { type Addresses, fullPage, screen } from "@/modules/main/screen";

export const planAddresses: Addresses = {
  servicePackage: screen({
    load: () => import("./service_package_view"),
    title: ["servicePackage", "title"],
    toplevel: true,
    animation: "fade",
    hideAside: true,
  }),
  "servicePackage/packageSelection": screen({
    load: () => import("./select_package_detail"),
    title: ["servicePackage", "title"],
    back: "servicePackage",
    hideAside: true,
  }),
  "servicePackagePaymentStepOne/:packageId": fullPage({
    load: () => import("./service_package_payment_form_step_one"),
  }),
  "servicePackagePaymentStepTwo/:packageId": fullPage({
    load: () => import("./service_package_payment_form_step_two"),
  }),
};
