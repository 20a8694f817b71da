/**
 * Services that are still to come, as far as the frame and its screens use them. Each gives an empty
 * answer. Whoever brings one exports it from here in place of its stand-in.
 */

export { installationToolService } from "@/services/installation/installation_tool_service";

declare module "@/services/devices/device" {
  /** What the main screens note on a device for the screen that they show. */
  interface DeviceFields {
    title?: string;
    description?: string;
  }
}

export { cameramanagerAccountService } from "@/services/external_party_accounts/cameramanager/cameramanager_account_service";

export { cameramanagerPlayback } from "@/services/external_party_accounts/cameramanager/cloud_playback";
export { provisionAccountService } from "@/services/external_party_accounts/provision_account_service";
