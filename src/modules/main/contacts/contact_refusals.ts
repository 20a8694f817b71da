import { getText, texts } from "@/i18n/manager";
import type { RefusalTable } from "@/services/requests/refusal_table";

/**
 * The messages to show when a new list of contacts is refused, for example by the server of the
 * monitoring service.
 */
export function contactRefusals(): RefusalTable {
  const { errors, popupArmFailedTitle } = texts;
  return {
    EmergencyContactAGServerCommunicationFaliure:
      errors.EmergencyContactAGServerCommunicationFaliure,
    EmergencyContactAGServerGeneralError: errors.EmergencyContactAGServerGeneralError,
    EmergencyContactAGServerPanelNotRegistered: errors.EmergencyContactAGServerPanelNotRegistered,
    other: ({ Response }) => ({
      title: popupArmFailedTitle,
      message: getText(["errors", "UnkownError"], { errorId: Response }),
    }),
  };
}
