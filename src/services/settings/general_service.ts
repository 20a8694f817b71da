import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { HubSetting } from "@/services/hub/hub_setting";
import { hubsService } from "@/services/hub/hubs_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { updateAgent } from "@/services/polling/update_agent";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { post } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { accountFields, hubAccountFields } from "@/services/session/data_model";
import type { PanelSettings, TemperatureDevice } from "@/wire/hubs";
import type { Id } from "@/wire/reply";
import { hubPlace } from "./hub_place";

const { exitDelayEnableType, exitDelayTime, qb7AccessCode } = codes.panelConfiguration;

/** Sends changed settings to the hub. The app shows each change at once. */
class GeneralService {
  readonly #name = new HubSetting<string>({
    read: () => panelSettings.getCurrentPanelName(),
    show: (name) => panelSettings.setCurrentPanelName(name),
    refusals: { DuplicateDeviceName: () => texts.places.popups.duplicatePanelNamePopup },
  });
  readonly #temperature = new HubSetting<Temperature>({
    read: readTemperature,
    show: ({ unit, device }) => {
      panelSettings.setTemperature(unit);
      panelSettings.setNewDeviceTemperature(device);
    },
  });
  /** What the user has chosen since a pause and before the first poll. It is sent as one change. */
  #waiting: Partial<Temperature> | undefined;
  readonly #timeZone = new HubSetting<PanelSettings["TimeZone"] | undefined>({
    read: () => panelSettings.get("Value")?.TimeZone,
    show: (timeZone) => {
      if (timeZone) panelSettings.setTimeZone(timeZone);
      hubPlace.followHubTimeZone();
    },
  });
  readonly #exitDelay = new HubSetting<{ isEnabled: boolean; seconds: number | undefined }>({
    read: () => ({
      isEnabled: panelConfigurationsService.isExitDelayEnable(),
      seconds: panelConfigurationsService.getExitDelayTime(),
    }),
    show: ({ isEnabled, seconds }) => {
      panelConfigurationsService.setEnableExitDelay(isEnabled);
      if (seconds !== undefined) panelConfigurationsService.setExitDelayTime(seconds);
    },
  });
  readonly #accessCode = new HubSetting<string | undefined>({
    read: () => panelConfigurationsService.getAccessCode(),
    show: (code) => panelConfigurationsService.setAccessCodeLength(code),
  });

  readonly #defaultHub = new HubSetting<string>({
    read: () => hubsService.getDefaultPanelId(),
    show: (panelId) => hubsService.markDefault(panelId),
  });

  /** Makes another hub the account's default. */
  async setDefaultPanel(panelId: Id): Promise<void> {
    const outcome = await this.#defaultHub.change(String(panelId), () =>
      post("panels/SetDefaultPanel", { panelId, ...accountFields() }),
    );
    if (outcome.kind === "reply") await hubsService.recoverData();
  }

  /**
   * Changes the temperature unit, or the device whose reading is shown as the home's temperature.
   */
  async setPanelDataTemperature(change: Partial<Temperature>): Promise<void> {
    const chosen = { ...this.#waiting, ...change };
    if (this.#waiting || updateAgent.isBehind()) {
      this.#waiting = chosen;
      const isReady = await this.#temperature.catchUp({ ...readTemperature(), ...chosen });
      // A later choice contains this one.
      if (this.#waiting !== chosen) return;
      this.#waiting = undefined;
      if (!isReady) return;
    }
    const timeZoneId = panelSettings.get("Value")?.TimeZone?.TimeZoneId;
    const temperature = { ...readTemperature(), ...chosen };
    await this.#temperature.change(temperature, () =>
      post("Panels/SetPanelData", {
        ...hubAccountFields(),
        temperatureSettings: {
          ...temperatureFields(temperature),
          ...(chosen.device && { defaultTemperatureDevicePkId: chosen.device.PkId }),
        },
        ...(timeZoneId !== undefined && { timeZoneSettings: { timeZoneId } }),
        ...currentName(),
      }),
    );
  }

  async setPanelDataTimeZone(timeZoneId: Id): Promise<void> {
    hubPlace.endChoice();
    const CountryCode = timeZonesManager.getTimeZone(timeZoneId)?.CountryCode ?? "";
    const timeZone = { TimeZoneId: Number(timeZoneId), CountryCode };
    const catchUp = () => withSpinner(() => this.#timeZone.catchUp(timeZone));
    if (updateAgent.isBehind() && !(await catchUp())) return;
    await this.#timeZone.change(timeZone, () =>
      post(
        "Panels/SetPanelData",
        {
          ...hubAccountFields(),
          ...(panelSettings.get("Value")?.TemperatureUnit !== undefined && {
            temperatureSettings: temperatureFields(readTemperature()),
          }),
          timeZoneSettings: { timeZoneId },
          ...currentName(),
        },
        { spinner: true },
      ),
    );
    // A poll may have changed the hub's settings during the request.
    hubPlace.followHubTimeZone();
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

  /** Leaves a hub. "NoAssociatedPanel" only says that this has happened already. */
  RemovePanel(panelId: Id) {
    return post(
      "Panels/LeavePanel",
      { panelId: String(panelId), ...accountFields() },
      { doNotThrowErrorIn: [codes.errors.NoAssociatedPanel] },
    );
  }

  /** Takes the exit delay in seconds as text, or "none". */
  async exitDelay(value: string): Promise<void> {
    const isEnabled = value !== "none";
    const seconds = isEnabled ? Number(value) : panelConfigurationsService.getExitDelayTime();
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

  /**
   * Sets the length of the access codes for tags and keypads. `value` is a text of that length, and
   * an empty one turns these codes off.
   */
  accessCode(value: string) {
    return this.#accessCode.change(value, () =>
      post("Panels/SetPanelConfigurations", {
        ...hubAccountFields(),
        panelConfigurations: [{ type: qb7AccessCode, value }],
      }),
    );
  }
}

/** The server stores the hub's name with every change, so the present name has to be sent, too. */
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
