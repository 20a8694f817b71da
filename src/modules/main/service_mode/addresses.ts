/*
 * Chooses the service mode screen by the present state: while the mode is off, its address leads
 * to the start screen, so a kept link still works.
 */
import { type Addresses, fullPage, redirect, screen } from "@/modules/main/screen";
import { serviceMode } from "@/services/service_mode/service_mode";

export const serviceModeAddresses: Addresses = {
  serviceMode: () =>
    serviceMode.isOn()
      ? screen({
          load: () => import("./service_mode"),
          title: ["serviceMode", "serviceModeTitle"],
          back: "settings",
          hideAside: true,
        })
      : redirect("startServiceMode"),
  startServiceMode: fullPage({ load: () => import("./start_service_mode") }),
};
