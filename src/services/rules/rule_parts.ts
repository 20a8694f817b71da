import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { dataModel } from "@/services/session/data_model";
import type { RuleAction, RuleDevice, RuleTrigger } from "@/wire/rules";
import type { ZwaveAction } from "@/wire/zwave";

/**
 * A trigger or an action, kept as the record that the server uses. These records are never changed,
 * only replaced, so that whatever the user doesn't edit is sent back as it was received.
 */
export type RulePart = RuleTrigger | RuleAction;

const { deviceTypes } = codes;

/** Parses a JSON text of a record. Returns an empty object if the text can't be read. */
// biome-ignore lint/suspicious/noExplicitAny: each kind of part has its own
export function readJson(text: unknown): any {
  try {
    return Object(JSON.parse(String(text)));
  } catch {
    return {};
  }
}

/**
 * Returns the Z-Wave commands or reports of a part. For a timed or random action, these are the
 * commands of its first half.
 */
export function getCommands(part: RulePart | undefined): ZwaveAction[] {
  if (!part) return [];
  const { Actions } =
    "FirstActionData" in part
      ? readJson(part.FirstActionData)
      : (part as object & { Actions?: string });
  return readJson(Actions).ZwaveActions ?? [];
}

const isAllSirens = (part: RulePart) =>
  "Action" in part && part.Action === 2 && !("DevicePkId" in part && part.DevicePkId);

function getReference(part: RulePart): Partial<RuleDevice> | undefined {
  if ("FirstActionData" in part) return readJson(part.FirstActionData);
  return "DeviceId" in part && !isAllSirens(part) ? part : undefined;
}

/** Returns the device that a trigger watches or an action controls, unless it was removed. */
export function getDevice(part: RulePart | undefined): Device | undefined {
  const reference = part && getReference(part);
  if (!reference) return undefined;
  if (reference.DevicePkId) return devicesManager.getDeviceByPkId(reference.DevicePkId);
  const { DeviceId, DeviceType = deviceTypes.ZWave } = reference;
  const found = devicesManager.where({ Id: DeviceId, Type: DeviceType });
  const root = found.find((device) => !device.isMultiChannelEndpoint());
  // Timed and random actions always name an endpoint by its `DevicePkId`. One without it is about a
  // root device, which may have been removed.
  return root ?? ("FirstActionData" in part ? undefined : found[0]);
}

/** Whether the part's device was removed from the hub. */
export function hasLostDevice(part: RulePart): boolean {
  return getReference(part) !== undefined && !getDevice(part);
}

/** Whether the part does nothing for now, since its device was removed or can't be reached. */
export function isMissing(part: RulePart): boolean {
  if (isAllSirens(part)) return !devicesManager.getDevicesByTypes([deviceTypes.Siren]).length;
  if (!getReference(part)) return false;
  const device = getDevice(part);
  if (!device || device.hasSupervisionFault()) return true;
  return device.get("Type") === deviceTypes.ZWave && !devicesManager.isDongleConnected();
}

/**
 * Returns the name of the hub or repeater that still has to synchronize the part's device, or "" if
 * none has to.
 */
export function getPendingHubName(part: RulePart | undefined): string {
  const isPending = part && "isSynchronized" in part && part.isSynchronized === false;
  const panelId = isPending && getDevice(part)?.get("PanelId");
  if (!panelId) return "";
  const isHub = sameId(panelId, dataModel.session.get("panelId"));
  if (isHub) return panelSettings.getCurrentPanelName();
  return devicesManager.getRepeaterByPanelId(panelId)?.get("Name") ?? "";
}

const lastKnownType = 6;

/** Whether the part is of an unknown kind, which a newer version of the app has made. */
export const isUnrecognized = ({ TypeId }: RulePart): boolean =>
  !(TypeId >= 0 && TypeId <= lastKnownType);
