/*
 * Collects the name, password and security of a network and sends them to the camera with
 * `joinNetwork`. Every input is written to `wifiChoices.held` at once, since the choice screens
 * replace this page and a new one is built afterwards. `#security` decides whether there is a
 * password field, whether a password is required and what is sent.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getProvisionWifiSecurityModesString } from "@/codes/lookups/cameras";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { type Content, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import { joinNetwork, wifiChoices } from "@/services/cameras/hd_camera_wifi";
import type { Device } from "@/services/devices/device";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";

type Name = "ssid" | "password";

interface Options extends ScreenOptions {
  model: Device;
}

const longestName = 40;
/** A Wi-Fi password has up to 63 characters, or is a key of 64 digits. */
const longestPassword = 64;
const safest = codes.provisionWifiSecurityModes["WPA2 PSK(AES)"];

const routeBack = () => PubSubService.publish("routeBack");

/** Connects a camera to a network that was chosen from the list or is entered here. */
export default class WifiNetworkSettings extends FormScreen<Name, Options> {
  readonly #camera = this.options.model;
  /**
   * The parameter is text, so "false" would count as true without the comparison.
   */
  readonly #isManual = this.options.params?.isManual === "true";

  constructor(options: Options) {
    super(options);
    // A password typed for a secured network must not stay held once the network has no security.
    if (!this.#security) wifiChoices.held.password = undefined;
  }

  override onShow(): void {
    editedDevice.keepWhile(this, { hasOwnEdits: this.hasOwnEdits });
  }

  /**
   * Whether there are entries that would get lost: the list of networks, to which the way back
   * leads, forgets them.
   */
  protected override isEdited(): boolean {
    // A name that was picked from the list is no entry of the user's; only a name typed by hand
    // counts.
    const { ssid, password } = wifiChoices.held;
    return Boolean(password || (this.#isManual && ssid));
  }

  get #security(): number {
    const isOpenAllowed = runtimeService.get("hdCameraSetUnsecuredWiFiNetworksEnabled");
    // No security, whether unset or 0, is kept as 0 only if the app's settings allow open
    // networks; otherwise WPA2 is assumed. A code such as the one for WEP is returned as it is.
    return wifiChoices.held.security || (isOpenAllowed ? 0 : safest);
  }

  override fields(): FormField<Name>[] {
    const { ssid = "", password = "" } = wifiChoices.held;
    const section = texts.ipCameraManagerSection;
    const fields: FormField<Name>[] = [
      {
        name: "ssid",
        label: section.IpCamerasManagerWifiNetworkSettingsSSID,
        value: ssid,
        isExact: true,
        maxLength: longestName,
        disabled: !this.#isManual,
        // Held without outer blanks, so " Attic " becomes "Attic".
        onInput: (text) => {
          wifiChoices.held.ssid = text.trim();
        },
      },
    ];
    // An open network has no password field. `rest` then shows the security row, which otherwise
    // stands above the password, so it appears once in either case.
    if (!this.#security) return fields;
    return [
      ...fields,
      {
        name: "password",
        label: section.IpCamerasManagerWifiNetworkSettingsPassword,
        secret: "known",
        value: password,
        maxLength: longestPassword,
        above: this.#securityRow(),
        onInput: (text) => {
          wifiChoices.held.password = text.trim();
        },
      },
    ];
  }

  override rest(): Content {
    return this.#security ? undefined : this.#securityRow();
  }

  #securityRow(): Content {
    // The code goes into the link, from which the encryption screen learns the present choice. For
    // a network from the list there is no link, as its security is already known.
    const code = this.#security;
    return settingRows([
      {
        label: texts.ipCameraManagerSection.IpCamerasManagerWifiNetworkSettingsSecurity,
        value: code ? getProvisionWifiSecurityModesString(code) : texts.settings.none,
        href: this.#isManual
          ? `#controls/ipCameraWifiNetworkEncryptionSettings/${code}`
          : undefined,
      },
    ]);
  }

  override submitLabel = () => texts.popupOk;
  override cancel = routeBack;

  override check(entries: Entries<Name>): readonly Name[] {
    const { popups } = texts.ipCameraManagerSection;
    // The name is checked first, and one message is shown at a time.
    if (!entries.ssid.trim()) {
      tell(popups.cameraWizardPopupMessageErrorWifiNetworkMissingSSID);
      return ["ssid"];
    }
    if (this.#security && !entries.password.trim()) {
      tell(popups.cameraWizardPopupMessageErrorWifiNetworkMissingPassword);
      return ["password"];
    }
    return [];
  }

  override async save({ password }: Entries<Name>): Promise<undefined> {
    // The form may hold no password entry for an open network, so the field is read only when
    // there is security.
    const key = this.#security ? password.trim() : "";
    // The address is known only for a network that was picked from the list. The name isn't passed
    // on here; it is in the held choices.
    await joinNetwork(this.#camera, wifiChoices.held.mac ?? "", key, () => this.#tellSuccess());
  }

  /** Says that it worked, and leads back past the list. Does nothing if the user has left. */
  #tellSuccess(): void {
    if (this.isRemoved) return;
    const { popups } = texts.ipCameraManagerSection;
    showMessage(
      {
        title: getText("ProvisionCamera"),
        message: popups.cameraWizardPopupMessageSuccessSettingWifiSettings,
      },
      () => {
        // The user may also leave while the message is open, so this is checked again.
        if (this.isRemoved) return;
        // The list's route is taken out of the history first, so the step back skips the list.
        navigationState.popRoute(`controls/findIpCameraWifiNetwork/${this.#camera.id}`);
        routeBack();
      },
    );
  }
}

/**
 * Used for entries that are missing; the success message has its own title.
 */
const tell = (message: string) =>
  showMessage({
    title: texts.ipCameraManagerSection.IpCamerasManagerWifiNetworkSettingsTitle,
    message,
    button: texts.popupClose,
  });
