/*
 * Shows the networks that a camera reports and passes the tapped one to the settings page through
 * the shared `wifiChoices.held`. A list that is still held is shown at once; otherwise the base
 * class starts a search. Both ways go through `toList`, which sorts and filters.
 */
import { icon, listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { searchNetworks, type WifiNetwork, wifiChoices } from "@/services/cameras/hd_camera_wifi";
import type { Device } from "@/services/devices/device";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { runtimeService } from "@/services/phone/runtime_service";
import { SearchScreen } from "./search_screen";

interface Options extends ScreenOptions {
  model: Device;
}

/** The Wi-Fi networks that a camera finds. The one that it is connected to comes first. */
export default class FindWifi extends SearchScreen<WifiNetwork, Options> {
  readonly #camera = this.options.model;
  override icon = "wifi" as const;

  constructor(options: Options) {
    super(options);
    // Only the list and the present network survive. A name, password, security or band from an
    // earlier visit to the settings page must not be mixed with the next choice.
    const { networks, current } = wifiChoices.held;
    wifiChoices.held = { networks, current };
  }

  override onShow(): void {
    super.onShow();
    editedDevice.keepWhile(this);
  }

  /**
   * An empty result makes the base class start a search.
   */
  override known = () => toList(wifiChoices.held.networks ?? []);

  override async look(ended: AbortSignal) {
    // The old list is forgotten before the search, so a search that fails or is stopped doesn't
    // leave it behind as a known result.
    wifiChoices.held.networks = undefined;
    const found = await searchNetworks(this.#camera, ended);
    // A failure stays `undefined`, which the base class tells apart from an empty list.
    return found && toList(found);
  }

  override texts() {
    const section = texts.ipCameraManagerSection;
    return {
      title: section.IpCamerasManagerWifiNetworksTitle,
      searching: section.LookingForWiFiNetworks,
      none: section.LookingForWiFiNetworksFailed,
      noneMessage: section.popups.IpCameraWifiNetworkFindingFailed.message,
      again: texts.popupRetry,
      stop: texts.popupClose,
    };
  }

  override keyOf = ({ ssid }: WifiNetwork) => ssid;

  override row({ ssid, mac, security = 0, dbm0 }: WifiNetwork) {
    const { IpCamerasManagerWifiNetworkSettingsSignal: signal } = texts.ipCameraManagerSection;
    return listRow({
      icon: this.icon,
      title: ssid,
      subtitle: dbm0 ? `${signal}: ${dbm0}%` : undefined,
      signs: security ? icon("lock") : undefined,
      current: withoutBlanks(ssid) === withoutBlanks(wifiChoices.held.current?.ssid),
      onTap: () => {
        this.stop();
        // Adds to the held object instead of replacing it, so the list is still there when the
        // user comes back.
        Object.assign(wifiChoices.held, { ssid, mac, security });
        location.hash = `#controls/ipCameraWifiNetworkSettings/${this.#camera.id}/false`;
      },
    });
  }
}

const withoutBlanks = (text = "") => text.replace(/\s/g, "");

/**
 * Lists each name once, the present network first. Other open networks are left out unless the
 * app's settings allow them.
 */
function toList(networks: readonly WifiNetwork[]): WifiNetwork[] {
  // The present network is taken from the unfiltered list, so it stays even if it is open and open
  // networks are not allowed.
  const current = networks.filter(({ ssid }) => ssid === wifiChoices.held.current?.ssid);
  const allowed = networks.filter(
    ({ security }) => security || runtimeService.get("hdCameraSetUnsecuredWiFiNetworksEnabled"),
  );
  const names = new Set([""]);
  // `add` returns the set, which is truthy, so the first entry of a name passes and later ones
  // don't. With B as the present network, the secured networks A, B, A become B, A.
  return [...current, ...allowed].filter(({ ssid }) => !names.has(ssid) && names.add(ssid));
}
