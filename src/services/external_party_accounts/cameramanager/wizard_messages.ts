import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { codes } from "@/services/codes";

/** The failure that stands for all while a camera is being added. */
export function tellAddingFailure(): void {
  const { cameraWizardPopupMessageErrorAdding } = texts.ipCameraManagerSection.popups;
  const code = codes.cameraManagerWizardErrorCodes.ERROR_ADDING_CAMERA_DC;
  showMessage({
    title: getText("CameramanagerCamera"),
    message: `${cameraWizardPopupMessageErrorAdding} (${code})`,
  });
}
