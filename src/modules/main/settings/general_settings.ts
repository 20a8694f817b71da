/*
 * Builds the rows of the settings list from the present state of many services. It keeps no copy
 * of their values: a change in one of them leads to a new drawing, in which #rows() reads
 * everything again. The link to the installation report is the exception, as it needs a check that
 * the screen starts itself, once the plan permits it. The row for the debug log has a consent step
 * of its own before the choice of a time.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { type SettingRow, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/date_patterns";
import { ask } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { countOf } from "@/services/plan/restriction";
import { updateAgent } from "@/services/polling/update_agent";
import { countriesManager } from "@/services/registration/countries_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import {
  readLoggingPeriod,
  zolLogsIsEnabled,
  zolLogsSetEnabled,
} from "@/services/requests/debug_log";
import { serviceMode } from "@/services/service_mode/service_mode";
import { pincodeService } from "@/services/session/pincode_service";
import { setSettingsDashboardTutorialShown } from "@/services/settings/dashboard_tutorial";

/** The list of all settings. Some rows also show the present value. */
export default class GeneralSettings extends View<ScreenOptions> {
  /**
   * Limits the check to one for each screen, although #askForReport can run at every change of the
   * plan.
   */
  #hasAskedForReport = false;

  constructor(options: ScreenOptions) {
    super(options);
    // Rows take their values or their visibility from these services. A row that reads a further
    // service needs it in this list, or it goes stale.
    for (const source of [
      devicesManager,
      hubState,
      panelConfigurationsService,
      panelServicePackage,
      pincodeService,
      serviceMode,
    ]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    // The state of the debug log isn't held by a model in the list above, so its changes come over
    // the bus.
    this.subscribe("logs:enable", () => this.renderSoon());
    // Announces the result of the check, upon which the report's row can get its link.
    this.listenTo(installationToolService, "installationReportHasDevices", this.renderSoon);
    // The plan may permit the report only after this screen has opened, so the question comes up
    // again at each change. Backbone's listenTo calls the method with this view as its "this",
    // which the private field needs.
    this.listenTo(panelServicePackage, "change", this.#askForReport);
    // Covers a plan that permits the report already, for which no change may follow.
    this.#askForReport();
    // The screens behind this one need these lists to show the names of the hub's country and time
    // zone.
    void countriesManager.recoverData();
    void timeZonesManager.recoverData();
  }

  /** Asks whether the installation report contains any devices. Only then can the user open it. */
  #askForReport(): void {
    if (this.#hasAskedForReport || !installationToolService.isPermittedForInstallationMode())
      return;
    // Set before the check starts, so that a change of the plan meanwhile doesn't start a second
    // one.
    this.#hasAskedForReport = true;
    installationToolService.checkIfInstalledDevicesExist();
  }

  override template(): Markup {
    return html`<h2 class="visually-hidden">${texts.settings.pincode}</h2>
      ${settingRows(this.#rows())}`;
  }

  #rows(): SettingRow[] {
    // Called below without its object, so isActionAllowed must not depend on "this".
    const { isActionAllowed } = panelServicePackage;
    // The order here is the order on the screen. The report's row can be shown without a link: it
    // appears as soon as the plan permits it, and gets its href once there are installed devices.
    return [
      {
        label: texts.installationTool.installationReport,
        href: installationToolService.getInstalledDevices().length
          ? "#settings/installationReport"
          : undefined,
        isShown: installationToolService.isPermittedForInstallationMode(),
      },
      {
        label: texts.settings.pincode,
        value:
          pincodeService.getProtectionLevel() === "none"
            ? texts.settings.disableNot
            : texts.settings.enableNot,
        href: "#settings/pincode",
      },
      {
        label: texts.settings.delayedArming,
        value: exitDelay(),
        href: "#settings/delayed-arming",
        isShown: isActionAllowed("ManageDelayArm"),
      },
      {
        label: texts.settings.placesHubs,
        href: "#settings/places",
        isShown: isActionAllowed("AllowDisplayPlacesInApplication"),
      },
      {
        label: texts.ZWave,
        href: "#settings/zwave",
        isShown: devicesManager.isDongleConnected() && isActionAllowed("ManageZWaveDevices"),
      },
      {
        label: texts.serviceMode.serviceModeTitle,
        href: serviceMode.isOn() ? "#serviceMode" : "#startServiceMode",
        isShown:
          countOf(panelServicePackage.isActionRestricted("ServiceModeDuration")) > 0 &&
          isActionAllowed("AllowServiceMode"),
      },
      { label: texts.settings.languageAndRegion, href: "#settings/languageAndRegion" },
      {
        label: texts.dashboardTutorial.menuTitle,
        href: "#dashboard",
        onTap: showTutorial,
        isShown: !hubState.isKnownToBeOffline(),
      },
      { label: texts.settings.aboutAndLegal, href: "#about" },
      loggingRow(),
    ];
  }
}

/** Returns the exit delay in seconds, or nothing before the first poll. */
function exitDelay(): string | undefined {
  // Before the first poll the settings aren't known, and "None" would be a claim about the hub.
  if (!updateAgent.firstPollingReceived()) return undefined;
  // A delay can be set while the feature is off, so the switch is looked at before the number.
  if (!panelConfigurationsService.isExitDelayEnable()) return texts.settings.none;
  // Without the fallback, a missing delay would be shown as the word "undefined". A delay of 30
  // gives "30".
  return String(panelConfigurationsService.getExitDelayTime() ?? "");
}

function showTutorial(): void {
  // Runs on the tap of a row that also links to the dashboard, so this handler needn't change the
  // address itself.
  setSettingsDashboardTutorialShown(true);
  reportAction("settings_dashboardTutorial");
}

const selectTime = "#settings/logs/timeSelect";

function loggingRow(): SettingRow {
  // Only a value of exactly true shows the row, so a missing setting hides it.
  const isShown = runtimeService.get("isDebugLoggingMenuEnabled") === true;
  const { loggingTill, logsSettings, none } = texts.settings;
  const { endTime } = readLoggingPeriod();
  // While the log is off, the row has a tap handler in place of a link, so that the question comes
  // before the choice of a time.
  if (!zolLogsIsEnabled()) {
    const onTap = () => void askBeforeLogging();
    return { label: logsSettings, value: none, onTap, isShown };
  }
  const { dateAndTime } = codes.dateTimePatternTypes;
  // With an end time, the row reads as "till" that moment. Without one, it keeps its general label
  // and shows no date, but still links to the choice of a time.
  return {
    label: endTime ? loggingTill : logsSettings,
    value: endTime && getFormattedDateTimeByPattern(endTime, dateAndTime),
    href: selectTime,
    danger: true,
    isShown,
  };
}

async function askBeforeLogging(): Promise<void> {
  const { logsPopupTitle: title, logsBeforeEnable: message } = texts.settings;
  // Anything but a yes ends here, with the log and the address unchanged.
  if (!(await ask({ title, message, cancel: getText("popupCancel") }))) return;
  // A yes doesn't start the log yet. It stays off until the user picks a period on the next
  // screen.
  zolLogsSetEnabled(false);
  location.hash = selectTime;
}
