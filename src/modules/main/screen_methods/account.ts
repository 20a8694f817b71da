/*
 * Pairs route method names with the frame and screen for the account pages. Entries that depend on
 * the address alone are plain objects. Those that need a contact slot or the service mode are
 * functions: they look it up when the address is visited and answer with a redirect if it isn't
 * there.
 */
import { redirect } from "@/modules/main/redirect";
import { kept, type ScreenMethods } from "@/modules/main/screen_method";
import { describeContact, emergencyContacts } from "@/services/contacts/emergency_contacts";
import { serviceMode } from "@/services/service_mode/service_mode";

/** Emergency contacts, service plan, service mode and hubs. */
export const accountScreens = {
  activateEmergency: {
    page: "emergency",
    screen: "emergencyContacts/emergency_list",
    animation: "level",
    section: "emergency",
    toplevel: true,
    title: "emergency",
    backLink: "dashboard",
  },
  editContact: ({ params }) => {
    // Until the contacts are known, or when none has this id, `slot` is falsy and the visit ends
    // at the list.
    const slot = emergencyContacts.isKnown() && emergencyContacts.getContactById(params.id);
    if (!slot) return redirect("emergency");
    return {
      page: "emergency:editContact",
      screen: "emergencyContacts/edit_contact",
      options: () => ({ slot }),
      section: "editContact",
      // Only null or undefined brings the fallback; an empty description would stay as it is.
      title: () => describeContact(slot) ?? "Add New Contact",
      backLink: "emergency",
    };
  },
  activateServicePackageView: {
    page: "servicePackage",
    screen: "service_package_view",
    animation: "fade",
    section: "servicePackage",
    toplevel: true,
    title: ["servicePackage", "title"],
    backLink: kept,
    hideAside: true,
  },
  packageSelectionView: {
    page: "package:select",
    screen: "service_package/select_package_detail",
    section: "packageSelectionView",
    title: ["servicePackage", "title"],
    backLink: "servicePackage",
    hideAside: true,
  },
  // Asks on each visit, so an address opened while the mode is off leads to the page that starts
  // it.
  activateServiceModeView: () => {
    if (!serviceMode.isOn()) return redirect("startServiceMode");
    return {
      page: "package:select",
      screen: "service_mode",
      section: "ServiceModeView",
      title: ["serviceMode", "serviceModeTitle"],
      backLink: "settings",
      hideAside: true,
    };
  },
  activateDefaultHubs: {
    page: "defaultHubs",
    screen: "default_hubs_list_view",
    section: "hubs",
    title: "hubsTab",
    backLink: kept,
    hideAside: true,
  },
} satisfies ScreenMethods;
