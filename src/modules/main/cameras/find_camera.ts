/*
 * Lists the HD cameras that a search finds, each with its UID and MAC address, and starts adding
 * the one that is tapped. The base class runs the search and draws the list; this class supplies
 * the search function, the texts, the key and the row.
 */
import { listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import type { FoundCamera } from "@/platform/plugin_actions";
import { addCamera } from "@/services/cameras/hd_camera_adding";
import { searchCameras } from "@/services/cameras/hd_camera_search";
import { SearchScreen } from "./search_screen";

/** Looks for new HD cameras on the phone's network. */
export default class FindCamera extends SearchScreen<FoundCamera> {
  override icon = "ip-camera" as const;
  override look = searchCameras;

  override texts() {
    const { IpCamerasManagerTitle, LookingForCameras, LookingForCamerasFailed } =
      texts.ipCameraManagerSection;
    return {
      title: IpCamerasManagerTitle,
      searching: LookingForCameras,
      none: LookingForCamerasFailed,
      noneMessage: markup(["ipCameraManagerSection", "popups", "IpCameraFindingFailed", "message"]),
      again: texts.popupOk,
      stop: texts.popupCancel,
    };
  }

  override keyOf = ({ cameraId }: FoundCamera) => cameraId;

  override row({ cameraId, cameraMac }: FoundCamera) {
    return listRow({
      icon: this.icon,
      title: `UID: ${cameraId}`,
      subtitle: `MAC: ${cameraMac}`,
      chevron: true,
      // The search is stopped first, so a late result can't redraw the list while the camera is
      // being added. The `removal` of this screen goes along with the request.
      onTap: () => {
        this.stop();
        void addCamera(cameraId, cameraMac, this.removal);
      },
    });
  }
}
