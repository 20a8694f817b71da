/*
 * Maps the addresses of an infrared extender's set-up to screens. Each address goes through
 * `step`, which finds the extender by the `id` in the address and hands its model to a screen that
 * is loaded on demand. An extender that isn't held leads to the list of devices instead.
 */
import type { AnyView } from "@/base/view";
import { texts } from "@/i18n/manager";
import type { LoadScreen, Params } from "@/lib/screen_router";
import { type Addresses, type FindScreen, redirect, screen } from "@/modules/main/screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { ExtenderOptions } from "./extender_screen";
import { learningTitle } from "./learning";

interface Step {
  load: LoadScreen<new (options: ExtenderOptions) => AnyView>;
  title: (params: Params) => string;
  back?: (extender: Device) => string | false;
}

/** A step of setting up an infrared extender. */
const step =
  ({ load, title, back }: Step): FindScreen =>
  ({ params }) => {
    // Looked up on each opening, because the address may name a device that has been removed.
    const model = devicesManager.getDeviceByPkId(params.id);
    if (!model) return redirect("zwaves");
    return screen({
      load,
      options: () => ({ model }),
      title: () => title(params),
      back: back?.(model),
      animation: "fade",
    });
  };

export const infraredAddresses: Addresses = {
  "zwave_ir_zxt120/settings/:id": step({
    // `back` leads to the extender's own screen only once it is configured; until then it is
    // false.
    load: () => import("./settings"),
    title: () => texts.thermostatZXT120Settings,
    back: (device) =>
      device.getDeviceAdditionalData().isConfigured === true && `zwaves/${device.id}`,
  }),
  "zwave_ir_zxt120/code/:id": step({
    load: () => import("./set_code"),
    title: () => texts.thermostatZXT120IRCodeTitle,
  }),
  "zwave_ir_zxt120/learning/modes/:id": step({
    load: () => import("./learning_modes"),
    title: () => texts.thermostatZXT120IRCodeLearningTitle,
  }),
  "zwave_ir_zxt120/learning/temperatures/:id/:mode": step({
    load: () => import("./learning_temperatures"),
    title: learningTitle,
  }),
  "zwave_ir_zxt120/learning/steps/:id/:mode/:storage": step({
    load: () => import("./learning_steps"),
    title: learningTitle,
  }),
};
