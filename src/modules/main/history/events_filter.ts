/*
 * Fits the common device filter screen to the history by overriding what it works on, which
 * devices it offers and when a device counts as on. The overrides keep no state of their own and
 * read the services whenever they are called.
 */
import { codes } from "@/codes";
import { DeviceFilterScreen } from "@/common/events/device_filter_screen";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { eventsManager } from "@/services/history/events_manager";
import { filtersService } from "@/services/history/filters_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";

/** Chooses the days and the devices whose events the history shows. */
export default class EventsFilter extends DeviceFilterScreen {
  constructor(options: ScreenOptions) {
    super(options);
    const discard = () => this.subject.filter.restoreSnapshot();
    // The guard gets a way to discard: it puts the filter back to its last snapshot.
    navigationState.guardScreen(this, { isInside: true, discard });
  }

  protected override describe() {
    return {
      filter: filtersService.get("history"),
      events: eventsManager,
      address: "history",
    };
  }

  protected override devices(): Device[] {
    return devicesManager.filter(
      (device) =>
        device.get("Type") !== codes.deviceTypes.NestThermostat && !device.isMultiChannelEndpoint(),
    );
  }

  /** The plan decides whether the filter names the devices to show or those to leave out. */
  protected override isOn(device: Device): boolean {
    const showsOnlyListed =
      panelServicePackage.defaultToggleSetting("HistoryFilters") === "disabled";
    const { serialNumber = "" } = device.attributes;
    // If the plan's default is "disabled", a listed device is on and an unlisted one off. With
    // another default the list names the devices to leave out, so the comparison turns both
    // results round.
    return this.subject.filter.isFiltered({ serialNumber }) === showsOnlyListed;
  }

  protected override lines({ name, kind }: { name: string; kind: string }): [string, string] {
    return [name, kind];
  }
}
