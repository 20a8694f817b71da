import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { dataModel } from "@/services/session/data_model";
import type { RuleAction, RuleDevice, RuleTrigger } from "@/wire/rules";
import type { ZwaveAction } from "@/wire/zwave";

/**
 * Rules keep triggers and actions as the records that the server knows. These are never changed, only
 * replaced, so whatever the user leaves alone goes back as it came.
 */
export type RulePart = RuleTrigger | RuleAction;

const { deviceTypes } = codes;

/** What a text of the record holds; an empty record when it can't be read. */
// biome-ignore lint/suspicious/noExplicitAny: each kind of part has its own
export function readJson(text: unknown): any {
  try {
    return Object(JSON.parse(String(text)));
  } catch {
    return {};
  }
}

/** The Z-Wave commands or reports of a part; of a pair the first half's. */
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

/** The device that a trigger watches or an action works, while the hub has it. */
export function getDevice(part: RulePart | undefined): Device | undefined {
  const reference = part && getReference(part);
  if (!reference) return undefined;
  if (reference.DevicePkId) return devicesManager.getDeviceByPkId(reference.DevicePkId);
  const { DeviceId, DeviceType = deviceTypes.ZWave } = reference;
  const found = devicesManager.where({ Id: DeviceId, Type: DeviceType });
  const root = found.find((device) => !device.isMultiChannelEndpoint());
  // Timed and random actions name an endpoint by its `DevicePkId`: without one the device has gone.
  return root ?? ("FirstActionData" in part ? undefined : found[0]);
}

/** Its device has been removed from the hub. */
export function hasLostDevice(part: RulePart): boolean {
  return getReference(part) !== undefined && !getDevice(part);
}

/** Its device is gone or can't be reached, so the part does nothing for now. */
export function isMissing(part: RulePart): boolean {
  if (isAllSirens(part)) return !devicesManager.getDevicesByTypes([deviceTypes.Siren]).length;
  if (!getReference(part)) return false;
  const device = getDevice(part);
  if (!device || device.hasSupervisionFault()) return true;
  return device.get("Type") === deviceTypes.ZWave && !devicesManager.isDongleConnected();
}

/** The hub or repeater that has yet to learn of a part's device; "" when it knows it. */
export function getPendingHubName(part: RulePart | undefined): string {
  const isPending = part && "isSynchronized" in part && part.isSynchronized === false;
  const panelId = isPending && getDevice(part)?.get("PanelId");
  if (!panelId) return "";
  const isHub = sameId(panelId, dataModel.session.get("panelId"));
  if (isHub) return panelSettings.getCurrentPanelName();
  return devicesManager.getRepeaterByPanelId(panelId)?.get("Name") ?? "";
}

const lastKnownType = 6;

/** A newer app has made it. */
export const isUnrecognized = ({ TypeId }: RulePart): boolean =>
  !(TypeId >= 0 && TypeId <= lastKnownType);
