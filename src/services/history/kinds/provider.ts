/*
 * Builds the rows for staff who log in or out and for changes of the service plan. Staff rows
 * combine the icon of a role with a green sign for entry or a red one for exit, and their title
 * tells the whole event. Plan rows take the package's name from the JSON data as their title and
 * describe the change below it.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import {
  type EventKind,
  type EventKinds,
  needText,
  readData,
  signs,
} from "@/services/history/event_look";

const { historyEvents: events } = codes;

const technician = "icon-ic_technician purple_icon";
const guard = "icon-ic_guard2 purple_icon";
const entry = "icon-ic_login green_icon";
const exit = "icon-ic_logout2 red_icon";
const plan = "icon-service_pack_user light_grey_icon";

/**
 * Takes the text as a function, so that it is looked up when a row is built. A plain string would
 * be read from `texts` once, as this module loads, and would keep that value.
 */
const planEvent =
  (status: string, describe: () => string): EventKind =>
  (event) => ({
    icon: plan,
    status,
    title: needText(readData(event), "ServicePackageName"),
    description: describe(),
  });

/** Events about the staff of the service provider and about the service plan. */
export const provider: EventKinds = {
  [events.InstallerLogin]: () => ({
    icon: technician,
    status: entry,
    title: texts.StaffLoginInstaller,
  }),
  [events.InstallerLogout]: () => ({
    icon: technician,
    status: exit,
    title: texts.StaffLogoutInstaller,
  }),
  // Shares icon and sign with an ordinary logout. The description adds that the system ended the
  // session.
  [events.InstallerForcedLogout]: () => ({
    icon: technician,
    status: exit,
    title: texts.StaffForceLogoutInstaller,
    description: texts.StaffForceLogoutByTheSystem,
  }),
  [events.GuardLogin]: () => ({ icon: guard, status: entry, title: texts.StaffLoginGuard }),
  [events.GuardLogout]: () => ({ icon: guard, status: exit, title: texts.StaffLogoutGuard }),
  [events.GuardForcedLogout]: () => ({
    icon: guard,
    status: exit,
    title: texts.StaffForceLogoutGuard,
    description: texts.StaffForceLogoutByTheSystem,
  }),
  [events.AssistanceLoginEvent]: () => ({
    icon: technician,
    status: entry,
    title: texts.StaffLoginTechnician,
  }),
  [events.AssistanceLogoutEvent]: () => ({
    icon: technician,
    status: exit,
    title: texts.StaffLogoutTechnician,
  }),
  // Support for cameras borrows the technician's icon and the login signs, so just the title sets
  // it apart from `AssistanceLoginEvent`.
  [events.CMSupportModeStarted]: () => ({
    icon: technician,
    status: entry,
    title: texts.HDCamLoginTechnician,
  }),
  [events.CMSupportModeEnded]: () => ({
    icon: technician,
    status: exit,
    title: texts.HDCamLogoutTechnician,
  }),
  [events.ServicePackageAdded]: planEvent(signs.added, () => texts.servicePackageAdded),
  [events.ServicePackageExpired]: planEvent(signs.removed, () => texts.servicePackageExpired),
  [events.ServicePackageActivated]: planEvent(signs.fine, () => texts.servicePackageActivated),
  [events.ServicePackageRenewed]: planEvent(signs.fine, () => texts.servicePackageRenewed),
  [events.ServicePackageCancelled]: planEvent(signs.removed, () => texts.servicePackageCanceled),
  // `planEvent` doesn't fit here because the data holds two names instead of `ServicePackageName`.
  // The new one becomes the title and the one being replaced goes into the sentence: after a
  // change from "Basic" to "Plus" the title is "Plus" and `previousPackage` is "Basic".
  [events.ServicePackageUpdated]: (event) => {
    const data = readData(event);
    const previousPackage = needText(data, "CurrentServicePackageName");
    return {
      icon: plan,
      status: signs.fine,
      title: needText(data, "NewServicePackageName"),
      description: getText("servicePackageUpdated", { previousPackage }),
    };
  },
};
