/*
 * Shows whether a detector reports broken glass and, only while it does, adds an explanation and a
 * button to confirm the repair. The button asks for `false` through `wish`; the alarm picture
 * stays until the device's own report changes, because `isBroken` is read from that report.
 */
import { html } from "lit-html";
import { icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import type { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import { ControlScreen, command, commands } from "./control_screen";
import { brokenGlass } from "./device_controls";

/** Shows that glass is broken until the user confirms that it was repaired. */
export default class GlassBreakControl extends ControlScreen<boolean, ModifiableZwaveDevice> {
  override control = () => brokenGlass;

  override content() {
    const isBroken = brokenGlass.report(this.device);
    const { button, brokenGlassDetected, glassOk } = texts.devicesSection.brokenGlassDetector;
    // Built before the branch because both outcomes show it; intact glass gets this picture alone,
    // without commands.
    const state = this.picture({
      state: isBroken ? brokenGlassDetected : glassOk,
      picture: icon(isBroken ? "icon-glass_broken" : "icon-ic_check"),
      isActive: !isBroken,
      isAlarming: isBroken,
      isLasting: isBroken,
      awaited: this.awaited(() => button),
    });
    if (!isBroken) return state;
    // `false` means not broken, the only value this screen ever asks for.
    const onTap = () => void this.wish.ask(false);
    return [
      state,
      commands(
        html`<p class="muted">${markup(["devicesSection", "brokenGlassDetector", "brokenGlassReset"])}</p>`,
        command(button, { onTap }),
      ),
    ];
  }
}
