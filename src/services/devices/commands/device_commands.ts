/*
 * Describes the commands about devices as data: a path, the field that carries the account's name,
 * which hub and device the request names, and a `fields` function for the rest.
 * `deviceRequestManager` hands an entry to `sendCommand` with a target and, where needed, one
 * argument, and `fields` builds its part of the body from these two. Entries made with `operation`
 * also send their second argument as `methodToInvoke`, which tells apart commands that share a
 * path.
 */
import type { DeviceRecord, ModifyDeviceParameters } from "@/wire/devices";
import type { ZwaveAction } from "@/wire/zwave";
import { operation, request } from "./command";
import type { NewDevice } from "./new_device";
import type { SentSettings } from "./settings";

/**
 * Optional fields of the request that the device's record lacks. They are sent only if the caller
 * has set them.
 */
interface ReaderExtras {
  activateDoorlock?: boolean | null;
  loudSosEnabled?: boolean | null;
  doorlockId?: number;
}

const ofDevice = { account: "email", hub: "own", deviceId: "Id" } as const;
/**
 * `PkId` also tells endpoints apart, whose `Id` is unique only within their device. An entry that
 * spreads this can override a part of it, but only below the spread.
 */
const ofKey = { account: "userName", hub: "own", deviceId: "PkId" } as const;
const ofHub = { account: "email", hub: "own" } as const;
const ofCurrentHub = { account: "email", hub: "current" } as const;

const reader = {
  ...ofDevice,
  // `?? null` keeps a missing beep setting in the request as null, while the extras stay undefined
  // and so are left out.
  fields: (device: DeviceRecord & ReaderExtras, settings: SentSettings) => ({
    newName: device.Name,
    isBeepEnable: device.isBeepEnable ?? null,
    activateDoorlock: device.activateDoorlock,
    fullExitBeepsEnabled: device.fullExitBeepsEnabled ?? null,
    ...settings,
    loudSosEnabled: device.loudSosEnabled,
    doorlockId: device.doorlockId,
  }),
};

/**
 * The three network commands differ only in this code: `controllerProcess(4)` sends `operation: 4`
 * to the current hub, so callers pass an empty target.
 */
const controllerProcess = (operationCode: number) =>
  operation("zwave/InvokeApi", "ManageControllerProcess", {
    ...ofCurrentHub,
    fields: () => ({ operation: operationCode }),
  });

/** Every command about a device, as it goes to the server. */
export const deviceCommands = {
  setDeviceName: request("Panels/ModifyDevice", {
    ...ofKey,
    fields: (_device, name: string) => ({ name }),
  }),
  renameDevice: operation("Devices/InvokeApi", "RenameDevice", {
    ...ofDevice,
    fields: ({ Type }, newName: string) => ({ newName, deviceType: Type }),
  }),
  modifyTagReader: operation("Devices/InvokeApi", "ModifyTagReader", reader),
  modifyTagReaderKeypad: operation("Devices/InvokeApi", "ModifyTagReaderKeypad", reader),
  modifySecurityDevice: operation("Devices/InvokeApi", "ModifyDevice", {
    ...ofDevice,
    fields: ({ Name, Type }, settings: SentSettings) => ({
      newName: Name,
      deviceType: Type,
      ...settings,
    }),
  }),
  modifyTag: request("Panels/ModifyTag", {
    ...ofKey,
    deviceId: "Id",
    // An empty `accessCode` is still sent as "", since `writeSettings` drops only null and
    // undefined.
    fields: ({ Name }, settings: SentSettings) => ({ name: Name, ...settings }),
  }),
  modifyDevice: request("ZolDevices/ModifyDevice", {
    ...ofKey,
    fields: (_device, modifyDeviceParameters: ModifyDeviceParameters) => ({
      modifyDeviceParameters,
    }),
  }),
  removeDevice: operation("Devices/InvokeApi", "RemoveDevice", {
    ...ofDevice,
    hub: "ownAsNumber",
    fields: ({ Type }) => ({ deviceType: Type }),
  }),
  removeRepeater: request("ZolDevices/RemoveDevice", {
    ...ofKey,
    hub: "ownAsNumber",
    fields: ({ Type }) => ({ deviceType: Type, isForced: false as const }),
  }),
  setDeviceLockoutState: request("panels/SetDeviceLockoutState", {
    ...ofKey,
    hub: "current",
    fields: () => ({ isLockout: false as const }),
  }),

  executeActions: request("ZWaveDevices/ExecuteActions", {
    ...ofKey,
    // The parameter's name becomes the key inside the JSON text, as in '{"ZwaveActions":[...]}',
    // so renaming it would change the request.
    fields: (_device, ZwaveActions: ZwaveAction[]) => ({
      actions: JSON.stringify({ ZwaveActions }),
    }),
  }),
  refresh: operation("zwave/InvoKeAPI", "ExecuteShortAction", {
    ...ofDevice,
    fields: () => ({ actions: "Refresh" as const }),
  }),
  removeZwaveDevice: operation("zwave/InvokeApi", "RemoveDevice", ofHub),
  abortRemoveZwaveDevice: operation("zwave/InvokeApi", "AbortRemoveDevice", ofHub),
  forceRemoveZwaveDevice: operation("zwave/InvokeApi", "ForceRemoveDevice", ofDevice),
  replaceFailingNode: request("zwavedevices/replacefailingnode", { ...ofKey, hub: "current" }),
  addNewZwaveDevice: operation("zwave/InvokeApi", "AddDevice", ofHub),
  abortAddNewZwaveDevice: operation("zwave/InvokeApi", "AbortAddDevice", ofHub),
  setControllerToPrimary: operation("zwave/InvokeApi", "ChangeDongleRole", {
    ...ofCurrentHub,
    fields: () => ({ role: 0 as const }),
  }),
  joinExistingNetwork: controllerProcess(4),
  excludeFromExistingNetwork: controllerProcess(5),
  abortJoinExistingNetwork: controllerProcess(6),

  addNewDevice: request("Panels/AddDevice", {
    account: "userName",
    hub: "own",
    // `chime` and `ownerCode` are taken out of the rest because the request has other names for
    // them. `||` turns both null and "" into undefined, so no empty code is sent.
    fields: (_hub, { chime, ownerCode, ...device }: NewDevice) => ({
      ...device,
      isChime: chime,
      accessCode: ownerCode || undefined,
    }),
  }),
  abortAddDevice: operation("Devices/InvokeApi", "AbortAddDevice", ofHub),
  abortAddRepeater: request("Panels/AbortRepeaterAddition", {
    account: "userName",
    hub: "own",
    // The repeater goes in this field, while `panelId` names the hub that was adding it.
    fields: (_hub, repeaterPanelId: string) => ({ repeaterPanelId }),
  }),
};
