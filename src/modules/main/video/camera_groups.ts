/*
 * Sorts the cameras into groups by the panel they belong to, each with a title to show. The hub
 * comes first, and within a group the cameras are ordered by kind.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { dataModel } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";

const { CameramanagerCamera, PhotoPir, ProvisionCamera } = codes.deviceTypes;
const outside = [CameramanagerCamera, ProvisionCamera];

interface CameraGroup {
  title: string;
  cameras: Device[];
}

/** Returns the cameras of the hub, then those of each repeater that has any. */
export function listCameraGroups(): CameraGroup[] {
  // Made a number because the comparisons below are strict.
  const hubId = Number(dataModel.session.get("panelId"));
  const found = devicesManager.getExistingDeviceCodesPanelIds([PhotoPir]);
  // Cameras of the outside kinds are enough for a group of the hub, even if it has no PhotoPir
  // camera.
  const hasHub = found.includes(hubId) || devicesManager.getDevicesByTypes(outside).length > 0;
  // The hub is taken out of the found ids so that it isn't listed twice: with hub 10, [12, 10]
  // becomes [10, 12].
  const panelIds = [...(hasHub ? [hubId] : []), ...found.filter((id) => id !== hubId)];
  // Sorts the cameras by their kinds.
  const cameras = [PhotoPir, ...outside].flatMap((type) =>
    devicesManager.getDevicesByTypes([type]),
  );
  return panelIds.map((panelId) => ({
    title: getText("camerasTitleExtension", { panelName: nameOf(panelId, hubId) }),
    cameras: cameras.filter((camera) => sameId(camera.get("PanelId"), panelId)),
  }));
}

function nameOf(panelId: Id, hubId: Id): string {
  if (panelId === hubId) return texts.devicesSection.mainHub;
  return devicesManager.getRepeaterByPanelId(panelId)?.get("Name") ?? "";
}
