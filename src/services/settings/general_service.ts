import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { HubSetting } from "@/services/hub/hub_setting";
import { hubsService } from "@/services/hub/hubs_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { post } from "@/services/requests/sync";
import { accountFields, hubAccountFields } from "@/services/session/data_model";
import { pincodeService } from "@/services/session/pincode_service";
import type { PanelSettings, TemperatureDevice } from "@/wire/hubs";
import type { Id } from "@/wire/reply";
import { TermsAndConfirmation } from "./terms_and_confirmation";

const { exitDelayEnableType, exitDelayTime, qb7AccessCode } = codes.panelConfiguration;

/** Sends the hub's settings, of which changes show at once. */
class GeneralService extends TermsAndConfirmation {
  #showSettingsTutorial = false;

  readonly #name = new HubSetting<string>({
    read: () => panelSettings.getCurrentPanelName(),
    show: (name) => panelSettings.setCurrentPanelName(name),
    explains: {
      [codes.errors.DuplicateDeviceName]: () =>
        showMessage(texts.places.popups.duplicatePanelNamePopup),
    },
  });
  readonly #temperature = new HubSetting<Temperature>({
    read: readTemperature,
    show: ({ unit, device }) => {
      panelSettings.setTemperature(unit);
      panelSettings.setNewDeviceTemperature(device);
    },
  });
  readonly #timeZone = new HubSetting<PanelSettings["TimeZone"] | undefined>({
    read: () => panelSettings.get("Value")?.TimeZone,
    show: (timeZone) => {
      if (timeZone) panelSettings.setTimeZone(timeZone);
      this.followHubTimeZone();
    },
  });
  readonly #exitDelay = new HubSetting<{ isEnabled: boolean; seconds: number | undefined }>({
    read: () => ({ isEnabled: this.isExitDelayEnable(), seconds: this.exitDelayTime() }),
    show: ({ isEnabled, seconds }) => {
      panelConfigurationsService.setEnableExitDelay(isEnabled);
      if (seconds !== undefined) panelConfigurationsService.setExitDelayTime(seconds);
    },
  });
  readonly #accessCode = new HubSetting<string | undefined>({
    read: () => panelConfigurationsService.getAccessCode(),
    show: (code) => {
      if (code !== undefined) panelConfigurationsService.setAccessCodeLength(code);
    },
  });

  override start(): void {
    super.start();
    PubSubService.subscribe("hubSwitched", () => {
      // Neither an action that waits for its hub nor mobile data is for the new one.
      this.forgetChoices();
      this.followHubTimeZone();
    });
    PubSubService.subscribe("session:logout", () => this.setSettingsDashboardTutorialShown(false));
  }

  /** Another unit, or another device whose reading stands for the home's temperature. */
  async setPanelDataTemperature(change: Partial<Temperature>): Promise<void> {
    const timeZoneId = panelSettings.get("Value")?.TimeZone?.TimeZoneId;
    const temperature = { ...readTemperature(), ...change };
    await this.#temperature.change(temperature, () =>
      this.send("setPanelDataTemperature", "Panels/SetPanelData", {
        ...hubAccountFields(),
        temperatureSettings: {
          ...temperatureFields(temperature),
          ...(change.device && { defaultTemperatureDevicePkId: change.device.PkId }),
        },
        ...(timeZoneId !== undefined && { timeZoneSettings: { timeZoneId } }),
        ...currentName(),
      }),
    );
  }

  async setPanelDataTimeZone(timeZoneId: Id): Promise<void> {
    const CountryCode = timeZonesManager.getTimeZone(timeZoneId)?.CountryCode ?? "";
    await this.#timeZone.change({ TimeZoneId: Number(timeZoneId), CountryCode }, () =>
      post(
        "Panels/SetPanelData",
        {
          ...hubAccountFields(),
          ...(panelSettings.get("Value") && {
            temperatureSettings: temperatureFields(readTemperature()),
          }),
          timeZoneSettings: { timeZoneId },
          ...currentName(),
        },
        { spinner: true },
      ),
    );
    // A poll may have brought the hub's record in the meantime.
    this.followHubTimeZone();
  }

  async changePanelName(panelName: string): Promise<void> {
    const outcome = await this.#name.change(panelName, () =>
      post("Panels/SetPanelData", {
        ...hubAccountFields(),
        panelGeneralSettings: { panelName },
      }),
    );
    if (outcome.kind === "reply") await hubsService.recoverData();
  }

  RemovePanel(panelId: Id) {
    return this.send("LeavePanel", "Panels/LeavePanel", {
      panelId: String(panelId),
      ...accountFields(),
    });
  }

  /** During a registration, when there is no account yet. */
  setPanelApnInRegestration({ phoneNumber = "", serialNumber = "" }) {
    const body = { phoneNumber, ...this.#apnFields(), serialNumber };
    return this.send("SetPanelApnMobile", "Panels/SetPanelApnMobile", body);
  }

  /** The server sends the mobile data settings to the hub in a text message. */
  sendSMSToHub(phoneNumber: string) {
    const body = { ...hubAccountFields(), phoneNumber, ...this.#apnFields() };
    return this.send("SetPanelApn", "Panels/SetPanelApn", body);
  }

  #apnFields() {
    const { ApnName = "", ApnUser = "", ApnPassword = "" } = this.getPanelAPN();
    return { apnAddress: ApnName, apnUser: ApnUser, apnPassword: ApnPassword };
  }

  /** Seconds as text, or "none". */
  async exitDelay(value: string): Promise<void> {
    const isEnabled = value !== "none";
    const seconds = isEnabled ? Number(value) : this.exitDelayTime();
    await this.#exitDelay.change({ isEnabled, seconds }, () =>
      post("Panels/SetPanelConfigurations", {
        ...hubAccountFields(),
        panelConfigurations: [
          { type: exitDelayEnableType, value: isEnabled },
          ...(isEnabled ? [{ type: exitDelayTime, value }] : []),
        ],
      }),
    );
  }

  /** The empty text switches the tags' code off. */
  accessCode(value: string) {
    return this.#accessCode.change(value, () =>
      this.send("accessCode", "Panels/SetPanelConfigurations", {
        ...hubAccountFields(),
        panelConfigurations: [{ type: qb7AccessCode, value }],
      }),
    );
  }

  networkUpdate(panelId: Id) {
    return this.#sendToNetwork("networkUpdate", panelId, "StartRediscoveryNetwork");
  }

  resetToFactory(panelId: Id) {
    return this.#sendToNetwork("resetToFactory", panelId, "ResetDongleToFactory");
  }

  #sendToNetwork(
    event: string,
    panelId: Id,
    methodToInvoke: "StartRediscoveryNetwork" | "ResetDongleToFactory",
  ) {
    const { userName: email, password } = accountFields();
    return this.send(event, "zwave/InvokeApi", { panelId, email, password, methodToInvoke });
  }

  /** A PIN that the user has chosen. */
  setPincode(pin: string): Promise<void> {
    return pincodeService.setPincode(pin, false, (isSaved) => {
      if (isSaved) PubSubService.publish("openToast", getText("pincodeChangedSuccess"));
    });
  }

  isExitDelayEnable = () => panelConfigurationsService.isExitDelayEnable();
  exitDelayTime = () => panelConfigurationsService.getExitDelayTime();

  setSettingsDashboardTutorialShown(flag: boolean): void {
    this.#showSettingsTutorial = flag;
  }

  isSettingsDashboardTutorialShown = () => this.#showSettingsTutorial;
}

/** The server takes the name with every change, so it must be this hub's own. */
function currentName() {
  return { panelGeneralSettings: { panelName: panelSettings.getCurrentPanelName() } };
}

interface Temperature {
  /** 0 Celsius, 1 Fahrenheit. */
  unit: number;
  device: TemperatureDevice | null;
}

function readTemperature(): Temperature {
  const { TemperatureUnit = 0, DefaultTemperatureDevice } = panelSettings.get("Value") ?? {};
  return { unit: TemperatureUnit, device: DefaultTemperatureDevice ?? null };
}

function temperatureFields({ unit, device }: Temperature) {
  return {
    temperatureUnit: unit,
    ...(device?.Type !== undefined && {
      defaultTemperatureDeviceType: device.Type,
      defaultTemperatureDeviceId: device.Id,
    }),
  };
}

export const generalService = new GeneralService();
