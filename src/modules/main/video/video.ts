/*
 * Lists the house's cameras in groups and decides what a tap on one of them opens. Each row gets
 * the same two actions, one for the live view and one for recordings. The latter splits by device
 * type: stored cloud video, an SD card, or the clips of a hub's own camera. Whether the plan, the
 * user's rights and the camera allow it is checked at the tap, and ends in a new address or a
 * message.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { emptyList, recordList, sectionHeader, waiting } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { reachesDevices } from "@/platform/device_plugins";
import { sdCardIsMissing, sdCards } from "@/services/cameras/sd_card";
import { isViewingRecordedVideoAllowed, setTempCloudDate } from "@/services/cameras/stored_video";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { reportAction } from "@/services/phone/analytics";
import { displayFeaturesLimitationsMessageHDCamera } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { withSpinner } from "@/services/requests/waits";
import { userManager } from "@/services/users/user_manager";
import { listCameraGroups } from "./camera_groups";
import { cameraRow } from "./camera_row";
import { startVideoPlayer, tellMissingRight } from "./video_utils";

const { CameramanagerCamera, ProvisionCamera } = codes.deviceTypes;

/** The list of all cameras in the house. Their live views and recordings are opened from here. */
export default class CameraList extends View<ScreenOptions> {
  /**
   * Created once and shared by all rows; a row passes its own camera. The arrow functions keep
   * `this` bound to the screen.
   */
  readonly #actions = {
    play: (camera: Device) => this.#play(camera),
    showRecorded: (camera: Device) => this.#showRecorded(camera),
  };

  constructor(options: ScreenOptions) {
    super(options);
    // "add", "remove" and "reset" change which rows there are. The plan and the user are watched
    // below as well, so that the rows follow them.
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
    for (const source of [panelServicePackage, userManager]) {
      this.listenTo(source, "change", this.renderSoon);
    }
  }

  override template(): Markup {
    // Until the devices are loaded, an empty list says nothing, so it must not be reported as "no
    // cameras".
    if (!devicesManager.isKnown()) return waiting();
    const groups = listCameraGroups();
    if (!groups.length) return emptyList({ icon: "video", title: texts.noCameras });
    return html`${groups.map(
      ({ title, cameras }) => html`${sectionHeader(title)}
        ${recordList(
          cameras,
          ({ id }) => id,
          (camera) => cameraRow(camera, this.#actions),
          title,
        )}`,
    )}`;
  }

  #play(camera: Device): void {
    const { PanelId } = camera.attributes;
    const tested = installationToolService.getPanelInstallationInfo(PanelId);
    // Both conditions are needed: a test runs on this panel, and it is for this very camera. Other
    // cameras of the same panel can still be opened meanwhile.
    const isTested =
      installationToolService.isInSignalStregnthTest(PanelId) &&
      sameId(tested.SignalStrengthTestDevicePkId, camera.id);
    // A running signal test comes first, then a camera that has lost contact. The checks of
    // startVideoPlayer are reached only if neither applies.
    if (isTested) {
      const { signalStrengthTestInProgress } = texts.installationTool.toasts;
      PubSubService.publish("openToast", signalStrengthTestInProgress);
    } else if (camera.get("hasSupervisionFault")) {
      showMessage({ title: getText("popupErrorTitle"), message: texts.errors.OfflineDevice });
    } else startVideoPlayer(camera);
  }

  #showRecorded(camera: Device): void {
    const type = camera.get("Type");
    // Cameras of these two types are reached only where `reachesDevices` holds, otherwise the user
    // is referred to the mobile app. For all other types the date picker opens without this check.
    const isOutside = type === CameramanagerCamera || type === ProvisionCamera;
    if (isOutside && !reachesDevices())
      PubSubService.publish("openToast", getText("toastUseMobile"));
    else if (type === CameramanagerCamera) this.#showStored(camera);
    else if (type === ProvisionCamera) void this.#showSdCard(camera);
    else {
      location.hash = `#datepicker/${camera.id}`;
      reportAction("video_showRecordedVideosIPD");
    }
  }

  #showStored(camera: Device): void {
    const isInPlan =
      isViewingRecordedVideoAllowed() &&
      panelServicePackage.isActionAllowed("ControlHdCameraDevices");
    // The plan is checked before the user's right. Someone who lacks both is told about the plan,
    // since the right alone wouldn't help.
    if (!isInPlan) {
      const featureName = getText("featureLimitIpCameraCloudVideo");
      displayFeaturesLimitationsMessageHDCamera({ featureName });
    } else if (userManager.canCurrentUserSeeComfortVideo()) {
      // StoredPlayback sets this date as it follows the pictures. Clearing it keeps the moment of
      // an earlier playback out of the new choice.
      setTempCloudDate(undefined);
      location.hash = `#ipCameraManagerCloudDate/${camera.id}`;
      reportAction("video_showRecordedVideosCameraManager");
    } else tellMissingRight("video-recorded");
  }

  async #showSdCard(camera: Device): Promise<void> {
    reportAction("video_showRecordedVideosProvision");
    // Taken before the first wait, while this screen is surely still the current one.
    const { goTo, isHere } = fromHere();
    const card = await withSpinner(() => sdCards.read(camera));
    // Nothing is said here if the card couldn't be read, or if the user has gone elsewhere during
    // the wait.
    if (!card || !isHere()) return;
    if (sdCardIsMissing(card.sdCardStatus)) {
      const { IpCamerasManagerSDCardStatusMissingToastMessage } = texts.ipCameraManagerSection;
      PubSubService.publish("openToast", IpCamerasManagerSDCardStatusMissingToastMessage);
      return;
    }
    // The recordings are loaded before the next screen opens, so that it finds them in `sdCards`.
    // If they don't come, the user stays on the list.
    const hasCome = await sdCards.list(camera);
    if (hasCome) goTo(`#gallery/${camera.id}`);
  }
}
