/*
 * Draws a list of devices and has it redrawn through `renderSoon` whenever the devices, the wishes
 * or the hub's data change. A subclass supplies `entries`, and `template` turns them into records
 * once the devices are known.
 */
import { type Markup, View } from "@/base/view";
import { type Content, emptyList, recordList, waiting } from "@/common/templates";
import { getText } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { allWishes } from "@/services/hub/wish";
import { panelServicePackage } from "@/services/plan/panel_service_package";

interface Entry {
  key: number | string;
  row: () => Content;
}

/** A list of devices to control. It shows what they report, and what was requested. */
export abstract class ControlList extends View<ScreenOptions> {
  abstract entries(): readonly Entry[];

  constructor(options: ScreenOptions) {
    super(options);
    const sources = [devicesManager, allWishes, hubState, panelSettings, panelServicePackage];
    for (const source of sources) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override template(): Markup {
    // Has to come before the check for an empty list. Until the devices are known, having no
    // entries doesn't mean that the home has none, and the user would be told so too early.
    if (!devicesManager.isKnown()) return waiting();
    const entries = this.entries();
    if (!entries.length) {
      return emptyList({ icon: "smart-home", title: getText("noControlDevices") });
    }
    return recordList(
      entries,
      ({ key }) => key,
      ({ row }) => row(),
    );
  }
}
