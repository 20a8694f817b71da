import { askIn } from "@/lib/messages";
import { infraredExtenders, isManufacturerSpecificDevices } from "@/lib/zwave_util";
import { devicesManager } from "@/services/devices/devices_manager";
import { navigationState } from "@/services/navigation/navigation_state";
import { reportAction } from "@/services/phone/analytics";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { Id } from "@/wire/reply";

// The code of these lists is only loaded with the screens that show them.
const loadClips = async () =>
  (await import("@/services/video/events_video_manager")).eventsVideoManager;
const reloadClips = async () => (await loadClips()).recoverData({ spinner: true });

/** What the refresh button does, by the screen's section. */
const refreshActions: Partial<Record<string, () => void>> = {
  videos: reloadClips,
  Gallery: reloadClips,
  GalleryProvision: async () => {
    const camera = devicesManager.getDeviceByPkId((await loadClips()).getPkId());
    const { sdCards } = await import("@/services/cameras/sd_card");
    if (camera) await sdCards.list(camera);
  },
  history: async () => {
    const { eventsManager } = await import("@/services/history/events_manager");
    await eventsManager.recoverData({ spinner: true });
  },
};

export function refresh(section = ""): void {
  refreshActions[section]?.();
}

export async function sendClip(): Promise<void> {
  reportAction("video_sendToEmail");
  const { emailService } = await import("@/services/video/email_service");
  await emailService.sendRequest();
}

/** Opens the settings of an infrared extender. Other devices have none of this kind. */
export async function openDeviceSettings(id: Id | undefined): Promise<void> {
  const device = devicesManager.getDeviceByPkId(id);
  if (device?.get("subType") === undefined) return;
  if (!isManufacturerSpecificDevices(device, infraredExtenders)) return;
  // The user may have changed something on the device's screen without applying it.
  const isEdited = navigationState.guard?.isNeeded?.();
  if (isEdited && !(await askIn("exitConfiguration"))) return;
  location.hash = `#zwave_ir_zxt120/settings/${id}`;
}

export function openInfoCenter(): void {
  if (panelServicePackage.isActionAllowed("AllowDisplaySystemInformationInApplication")) {
    location.hash = "#controlerrors";
  } else displayFeaturesLimitationsMessage();
}
