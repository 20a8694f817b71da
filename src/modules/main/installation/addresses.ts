/*
 * Maps the installation report's address to its screen, whose code is imported on demand.
 */
import { type Addresses, screen } from "@/modules/main/screen";

export const installationAddresses: Addresses = {
  "settings/installationReport": screen({
    load: () => import("./installation_report"),
    title: ["installationTool", "installationReport"],
    reportbutton: true,
  }),
};
