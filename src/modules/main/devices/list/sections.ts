import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { isMainZWaveController } from "@/lib/zwave_util";
import { areTagsReserved } from "@/modules/main/devices/guard_tags";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { dataModel } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";
import type { Id } from "@/wire/reply";

const { NestThermostat, SmartRepeater, Tag, ZWave } = codes.deviceTypes;

/**
 * The type and id of an entry in the list of devices. It stands for the hub's account with the
 * service of the cloud thermostats.
 */
export const outsideAccount = -100;

export interface DeviceSection {
  /** The repeater that the devices belong to. */
  repeater?: Device;
  devices: Device[];
}

const byType = (devices: Device[]) =>
  devices.toSorted((a, b) => (a.get("Type") ?? 0) - (b.get("Type") ?? 0));

/**
 * Returns the devices in the order of the list: security devices by type, the account of the cloud
 * thermostats, these thermostats, and Z-Wave devices.
 */
export function orderedDevices(devices: Device[], account: Device[] = []): Device[] {
  const ofType = (type: number) => devices.filter((device) => device.get("Type") === type);
  const others = devices.filter((device) => {
    const type = device.get("Type");
    return type !== ZWave && type !== NestThermostat;
  });
  return [
    ...byType(others),
    ...account,
    ...ofType(NestThermostat),
    ...ofType(ZWave)
      .filter((device) => !device.isMultiChannelEndpoint())
      .toSorted((a, b) => a.getZwaveOrder() - b.getZwaveOrder()),
  ];
}

/**
 * Returns the hub's devices. Z-Wave devices are left out if the hub has no controller to reach
 * them.
 */
export function hubDevices(): Device[] {
  const all = devicesManager.getDevicesOfPanel();
  const hasNetwork = all.some(isMainZWaveController);
  const devices = all.filter((device) => hasNetwork || device.get("Type") !== ZWave);
  return withoutReservedTags(orderedDevices(devices, findOutsideAccount()));
}

export function repeaterSections(): DeviceSection[] {
  return devicesManager.getRepeaters().map((repeater) => {
    const panelId = repeater.get("panelState")?.PanelId;
    if (!panelId) return { repeater, devices: [repeater] };
    const devices = devicesManager
      .getDevicesOfPanel(panelId)
      .filter((device) => device.get("Type") !== SmartRepeater);
    const listed = devicesManager.removeTagFromPanelWithoutTagReader(byType(devices), panelId);
    return { repeater, devices: [repeater, ...withoutReservedTags(listed)] };
  });
}

function findOutsideAccount(): Device[] {
  const home = externalPartyAccountsService.getExternalParties()?.Nest?.Home;
  if (!home) return [];
  return [
    new Device({
      PkId: outsideAccount,
      Id: outsideAccount,
      Type: outsideAccount,
      Name: home.NestName,
      PanelId: Number(dataModel.session.get("panelId")),
    }),
  ];
}

const withoutReservedTags = (devices: Device[]) =>
  devices.filter((device) => {
    const { Type, userName } = device.attributes;
    return Type !== Tag || !areTagsReserved(userManager.getUserByName(userName ?? ""));
  });

export const isOfCurrentHub = (id: Id | undefined) => sameId(id, dataModel.session.get("panelId"));
