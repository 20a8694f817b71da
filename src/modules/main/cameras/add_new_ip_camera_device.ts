/*
 * Shows the progress of adding a camera, with its identifier, a loading bar and no buttons. An
 * event on the app's bus switches the title once the camera starts to reset.
 */
import { html } from "lit-html";
import type { PopupViewOptions } from "@/common/popups/popup";
import { icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "@/modules/main/devices/adding/process_popup";
import { getAddedCameraId } from "@/services/cameras/hd_camera_adding";

/**
 * Shown while a camera gets its password and is registered with the hub. The code that opens the
 * popup also closes it.
 */
export default class AddNewIpCameraDevice extends ProcessPopup {
  /**
   * Read once, when the popup is created, so the step names the same camera until it closes.
   */
  readonly #uid = getAddedCameraId();
  #isResetting = false;

  constructor(options: PopupViewOptions) {
    super(options);
    this.subscribe("ipCameraAddedResetting", () => {
      // Never set back, so the title stays with the reset until the popup closes.
      this.#isResetting = true;
      this.render();
    });
  }

  override shouldPreventClose = () => true;

  override content(): ProcessContent {
    const { connectIpCamera, cameraWizardPopupMessageCameraResetting } =
      texts.ipCameraManagerSection.popups;
    return {
      step: `${getText("CameramanagerCamera")} ${this.#uid}`,
      title: this.#isResetting ? cameraWizardPopupMessageCameraResetting : connectIpCamera,
      icon: html`${icon("cpanel")}${icon("wifi")}${icon("ip-camera")}`,
      bar: { label: texts.loading },
      buttons: [],
    };
  }
}
