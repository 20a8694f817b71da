/*
 * Fills in the shared filter screen for clips: the "videos" filter, the events it applies to, and
 * the hub's cameras as the devices to choose from.
 */
import { DeviceFilterScreen } from "@/common/events/device_filter_screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { filtersService } from "@/services/history/filters_service";
import { eventsVideoManager } from "@/services/video/events_video_manager";

/** Filters the clips by days and cameras. */
export default class VideoFilter extends DeviceFilterScreen {
  protected override describe() {
    return {
      filter: filtersService.get("videos"),
      events: eventsVideoManager,
      address: "videos/gallery",
    };
  }

  protected override devices(): Device[] {
    return devicesManager.getIPDDevices();
  }

  protected override isOn(device: Device): boolean {
    const { serialNumber = "" } = device.attributes;
    // Cameras are matched by serial number, not by id; a missing one is looked up as an empty
    // text.
    return this.subject.filter.isFiltered({ serialNumber });
  }

  protected override lines({ name, kind }: { name: string; kind: string }): [string, string] {
    // The kind goes above the name: "Camera", then "Hall".
    return [kind, name];
  }
}
