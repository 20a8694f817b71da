/*
 * Supplies the rows of the list of controllable devices, with a row for applets on top if that
 * service is to be shown. Each entry pairs a key with a function that builds the row.
 */
import { listRow } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isMainZWaveController } from "@/lib/zwave_util";
import { devicesManager } from "@/services/devices/devices_manager";
import { openApplets, showIFTTT } from "@/services/smart_home/ifttt_service";
import { ControlList } from "./device_list";
import { deviceRow } from "./device_row";

/** All that can be controlled in the house. */
export default class SmartHome extends ControlList {
  override entries() {
    // Channels are left out here because a device's own page lists them below it.
    const devices = devicesManager
      .getControllableDevices()
      .filter((device) => !isMainZWaveController(device) && !device.isMultiChannelEndpoint());
    return [
      ...(showIFTTT() ? [{ key: "ifttt", row: appletsRow }] : []),
      ...devices.map((device) => ({ key: device.id, row: () => deviceRow(device, true) })),
    ];
  }
}

const appletsRow = () =>
  listRow({
    icon: "icon-ic_ifttt",
    title: getText("IFTTT"),
    subtitle: getText("IFTTTMyApplets"),
    chevron: true,
    // The message appears only if openApplets resolves to a falsy value.
    onTap: async () => {
      if (!(await openApplets())) showMessage(texts.errors.iftttLoginFailed);
    },
  });
