import { PubSubService } from "@/base/bus";
import { getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { codes } from "@/services/codes";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { type Outcome, post } from "@/services/requests/sync";
import { accountFields, hubAccountFields } from "@/services/session/data_model";
import { pincodeService } from "@/services/session/pincode_service";
import type { ServiceModeInfo, SetPanelDataBody } from "@/wire/hubs";
import type { Id, Reply } from "@/wire/reply";
import { TermsAndConfirmation } from "./terms_and_confirmation";

declare module "@/base/bus" {
  interface Topics {
    "generalService:setPanelDataTimeZone": Reply;
    "GeneralService:PanelNameChangeFailed": Reply;
    "GeneralService:accessCodeUpdated": undefined;
    "general_service:updatePanelServiceMode": ServiceModeInfo | undefined;
  }
}

type TemperatureSettings = NonNullable<SetPanelDataBody["temperatureSettings"]>;

const { exitDelayEnableType, exitDelayTime, qb7AccessCode } = codes.panelConfiguration;

/** An answer for a session that has ended leaves nothing to put back. */
function isRefused(outcome: Outcome<Reply>): boolean {
  return (
    outcome.kind === "failure" ||
    (outcome.kind === "reply" && outcome.reply.Response !== codes.errors.OK)
  );
}

/**
 * Sends the hub's settings. A change shows at once and is put back when the hub doesn't take it.
 */
class GeneralService extends TermsAndConfirmation {
  #showSettingsTutorial = false;

  override start(): void {
    super.start();
    PubSubService.subscribe("hubSwitched", () => {
      this.forgetPreviousChoices();
      // An action that waits there for its hub would reach the new one.
      this.clearTmpData();
    });
    PubSubService.subscribe("resetModelData", () => this.updateServiceMode());
    PubSubService.subscribe("session:logout", () => this.setSettingsDashboardTutorialShown(false));
  }

  async setPanelDataTemperature(temperatureSettings: TemperatureSettings): Promise<void> {
    const before = panelSettings.get("Value")?.TemperatureUnit;
    panelSettings.setTemperature(temperatureSettings.temperatureUnit);
    const timeZoneId = panelSettings.get("Value")?.TimeZone?.TimeZoneId;
    const outcome = await this.send("setPanelDataTemperature", "Panels/SetPanelData", {
      ...hubAccountFields(),
      temperatureSettings,
      ...(timeZoneId !== undefined && { timeZoneSettings: { timeZoneId } }),
      ...currentName(),
    });
    if (isRefused(outcome) && before !== undefined) panelSettings.setTemperature(before);
  }

  async setPanelDataTimeZone(timeZoneId: Id): Promise<void> {
    const outcome = await post(
      "Panels/SetPanelData",
      {
        ...hubAccountFields(),
        ...currentTemperature(),
        timeZoneSettings: { timeZoneId },
        ...currentName(),
      },
      { spinner: true },
    );
    if (outcome.kind === "reply") {
      PubSubService.publish("generalService:setPanelDataTimeZone", outcome.reply);
    }
    if (isRefused(outcome) && sameId(this.getTimeZoneId(), timeZoneId)) this.restoreChoices();
  }

  async changePanelName(panelName: string): Promise<void> {
    const outcome = await post("Panels/SetPanelData", {
      ...hubAccountFields(),
      panelGeneralSettings: { panelName },
    });
    if (outcome.kind !== "reply") return;
    if (outcome.reply.Response === codes.errors.OK) this.trigger("PanelNameChanged", outcome.reply);
    else PubSubService.publish("GeneralService:PanelNameChangeFailed", outcome.reply);
  }

  RemovePanel(panelId: Id) {
    return this.send("LeavePanel", "Panels/LeavePanel", { panelId, ...accountFields() });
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
    const wasEnabled = panelConfigurationsService.isExitDelayEnable();
    const timeBefore = panelConfigurationsService.getExitDelayTime();
    const isEnabled = value !== "none";
    panelConfigurationsService.setEnableExitDelay(isEnabled);
    if (isEnabled) panelConfigurationsService.setExitDelayTime(Number(value));
    const outcome = await post("Panels/SetPanelConfigurations", {
      ...hubAccountFields(),
      panelConfigurations: [
        { type: exitDelayEnableType, value: isEnabled },
        ...(isEnabled ? [{ type: exitDelayTime, value }] : []),
      ],
    });
    if (!isRefused(outcome)) return;
    panelConfigurationsService.setEnableExitDelay(wasEnabled);
    if (timeBefore !== undefined) panelConfigurationsService.setExitDelayTime(timeBefore);
  }

  /** The empty text switches the tags' code off. */
  async accessCode(value: string): Promise<void> {
    const before = panelConfigurationsService.getAccessCode();
    panelConfigurationsService.setAccessCodeLength(value);
    const outcome = await this.send("accessCode", "Panels/SetPanelConfigurations", {
      ...hubAccountFields(),
      panelConfigurations: [{ type: qb7AccessCode, value }],
    });
    if (isRefused(outcome) && before !== undefined) {
      panelConfigurationsService.setAccessCodeLength(before);
    }
    if (outcome.kind === "reply") PubSubService.publish("GeneralService:accessCodeUpdated");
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

  /** Follows the hub's service mode, in which it sends no tamper messages. */
  updateServiceMode(panelServiceModeInfo?: ServiceModeInfo): void {
    this.viewModel.set({ panelServiceModeInfo });
    PubSubService.publish("general_service:updatePanelServiceMode", panelServiceModeInfo);
  }

  setSettingsDashboardTutorialShown(flag: boolean): void {
    this.#showSettingsTutorial = flag;
  }

  isSettingsDashboardTutorialShown = () => this.#showSettingsTutorial;
}

/** The server takes the name with every change, so it must be this hub's own. */
function currentName() {
  return { panelGeneralSettings: { panelName: panelSettings.getCurrentPanelName() } };
}

function currentTemperature(): Pick<SetPanelDataBody, "temperatureSettings"> {
  const settings = panelSettings.get("Value");
  if (!settings) return {};
  const { TemperatureUnit: temperatureUnit, DefaultTemperatureDevice: device } = settings;
  return {
    temperatureSettings: {
      temperatureUnit,
      ...(device && {
        defaultTemperatureDeviceType: device.Type,
        defaultTemperatureDeviceId: device.Id,
      }),
    },
  };
}

export const generalService = new GeneralService();
