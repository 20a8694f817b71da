import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { type Content, iconButton, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { ftrManager } from "@/services/registration/ftr_manager";
import { languagesManager } from "@/services/registration/languages_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { registerHub } from "./register_hub";
import { wizardPage } from "./wizard_page";

/**
 * "elsewhere" stands for an error outside of the form's field, such as a missing country. It marks
 * no field.
 */
type Name = "hubName" | "elsewhere";

const longestName = 40;

/** Asks for the new hub's name, country and time zone. "Next" registers the hub. */
export default class HubConfiguration extends FormScreen<Name> {
  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // A reload has lost the data about the hub's owner, so the user chooses the account again.
    if (!ftrManager.getFtrData().registerType) location.replace("#ftrStepTwo");
    this.listenTo(appState, "app:backButton", this.#back);
    void languagesManager.recoverData();
    void this.#fillOnlyTimeZone();
  }

  /** Selects the country's time zone if there is only one, as in most countries. */
  async #fillOnlyTimeZone(): Promise<void> {
    if (panelSettings.getPanelCountryId() === undefined || panelSettings.getTimeZoneName()) return;
    await timeZonesManager.recoverData();
    const [zone, ...others] = timeZonesManager.TimeZones ?? [];
    if (!zone || others.length || this.isRemoved) return;
    panelSettings.setTimeZoneId(String(zone.TimeZoneId));
    panelSettings.setTimeZoneName(zone.Name.trim());
    this.render();
  }

  override template(): Markup {
    return wizardPage({
      step: 3,
      title: texts.ftr.hubConfig,
      onBack: this.#back,
      content: this.form(),
    });
  }

  override fields(): FormField<Name>[] {
    const { hubNamePopUp, hubName } = texts.ftr;
    return [
      {
        name: "hubName",
        label: hubName,
        value: ftrManager.getHubName(),
        action: iconButton("info", hubNamePopUp.title, { onTap: () => showMessage(hubNamePopUp) }),
        onInput: (name) => ftrManager.setHubName(name),
      },
    ];
  }

  override rest(): Content {
    const { countryName, timeZone } = texts.ftr;
    const hasCountry = panelSettings.getPanelCountryId() !== undefined;
    return html`${settingRows([
      { label: countryName, value: panelSettings.getPanelCountryName(), href: "#countries" },
      {
        label: timeZone,
        value: panelSettings.getTimeZoneName(),
        ...(hasCountry ? { href: "#timeZones" } : { onTap: () => refuse("countryShouldBeFirst") }),
      },
    ])}`;
  }

  override submitLabel(): string {
    return texts.ftr.next;
  }

  override check({ hubName }: Pick<Entries<Name>, "hubName">): readonly Name[] {
    const { length } = hubName.trim();
    if (!length) return refuse("plzFillHubName", ["hubName"], texts.ftr.popupTitleErrorHubName);
    if (length > longestName) return refuse("upToMax", ["hubName"]);
    if (!panelSettings.getPanelCountryName()) return refuse("plzSelectaCountry", ["elsewhere"]);
    if (!panelSettings.getTimeZoneName()) return refuse("plzSelectaTimeZone", ["elsewhere"]);
    // The user may have left the account's form by its back button. Then nobody has compared its two
    // passwords yet.
    const { registerType, password, confirmPasword } = ftrManager.getFtrData();
    const isConfirmed = registerType !== "new" || password === confirmPasword;
    return isConfirmed ? [] : refuse("ConfirmPasswordNoMatch", ["elsewhere"]);
  }

  override async save({ hubName }: Entries<Name>): Promise<undefined> {
    await registerHub(hubName);
  }

  #back = (): void => {
    const isNew = ftrManager.getFtrData().registerType === "new";
    location.hash = isNew ? "#registerNewUser" : "#ftrRegisterExisting";
  };
}

type Fault =
  | "countryShouldBeFirst"
  | "plzFillHubName"
  | "upToMax"
  | "plzSelectaCountry"
  | "plzSelectaTimeZone"
  | "ConfirmPasswordNoMatch";

function refuse(fault: Fault, marked: readonly Name[] = [], title: string = texts.popupErrorTitle) {
  showMessage({ title, message: texts.errors[fault], button: texts.popupClose });
  return marked;
}
