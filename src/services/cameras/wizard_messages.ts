/*
 * Turns a failure code of the cloud camera wizard into a translated message and passes it to
 * `explain` along with how the request ended. Codes are looked up in a fixed table, and one
 * without an entry gets the text about a missing connection.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { type Ending, explain } from "@/services/requests/explanations";

const { cameraManagerWizardErrorCodes: failures } = codes;

/**
 * Limits the table to keys of existing wizard texts, so a misspelled or removed text fails the
 * type check.
 */
type Words = keyof typeof texts.ipCameraManagerSection.popups & `cameraWizardPopupMessage${string}`;

const words: Readonly<Record<number, Words>> = {
  [failures.NO_WIFI]: "cameraWizardPopupMessageNoWifi",
  [failures.ERROR_STARTING_SNIFFER]: "cameraWizardPopupMessageErrorStartingSniffer",
  [failures.ERROR_ADDING_CAMERA_DC]: "cameraWizardPopupMessageErrorAdding",
  [failures.ERROR_ADDING_CAMERA_DCI]: "cameraWizardPopupMessageErrorAdding",
  [failures.ERROR_ADDING_CAMERA_DCII]: "cameraWizardPopupMessageErrorAdding",
  [failures.ERROR_ADDING_CAMERA_DCIII]: "cameraWizardPopupMessageErrorAdding",
  [failures.ERROR_ADDING_CAMERA_DCIV]: "cameraWizardPopupMessageErrorAdding",
  [failures.ERROR_DELETING_CAMERA]: "cameraWizardPopupMessageErrorDeleting",
  [failures.ERROR_RETRIEVING_WIFI_SETTINGS]: "cameraWizardPopupMessageErrorGettingWifiNetworks",
  [failures.ERROR_UPDATING_WIFI_SETTINGS]: "cameraWizardPopupMessageErrorSettingWifiSettings",
};

/** Shows what went wrong while a cloud camera was searched for, added or changed. */
export function tellWizardFailure(code: number, answer: Ending = {}): void {
  const message =
    texts.ipCameraManagerSection.popups[words[code] ?? "cameraWizardPopupMessageNoConnection"];
  // The code in brackets tells apart failures that share a text, such as the five for adding a
  // camera.
  explain(answer, { title: getText("CameramanagerCamera"), message: `${message} (${code})` });
}
