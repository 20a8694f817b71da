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

/** Stands for the hub's account with the outside thermostat service among its devices. */
export const outsideAccount = -100;

export interface DeviceSection {
  /** The repeater that the devices belong to; none for the hub. */
  repeater?: Device;
  devices: Device[];
}

const byType = (devices: Device[]) =>
  devices.toSorted((a, b) => (a.get("Type") ?? 0) - (b.get("Type") ?? 0));

/** Security devices by type, then the outside account with its thermostats, then Z-Wave devices. */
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

/** Without the hub's own controller its Z-Wave network can't be reached, and isn't listed. */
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
