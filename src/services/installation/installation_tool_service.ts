import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getErrorStringByCode } from "@/codes/lookups/responses";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { ask as askUser } from "@/lib/messages";
import { closeCurrentPopup, closePopup, noPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { type DeviceLike, fieldsOf } from "@/lib/zwave_util";
import { devicesManager } from "@/services/devices/devices_manager";
import { installerKinds } from "@/services/devices/kinds/kind_names";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingPolicy } from "@/services/polling/polling_policy";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { explain } from "@/services/requests/explanations";
import { isAccepted, type Outcome, type PostOptions, post } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import { accountFields, currentHub, hubAccountFields } from "@/services/session/data_model";
import { beforeHubEnds, forHub } from "@/services/session/lifetime";
import { sessionState } from "@/services/session/session_state";
import { userStorage } from "@/services/session/storageserver_savedata";
import type { DeviceRecord } from "@/wire/devices";
import type { InstallationInfo, InstallationReport } from "@/wire/installer";
import type { Id, Reply } from "@/wire/reply";
import { OwnMode } from "./own_mode";
import { OwnTests } from "./own_tests";
import { ReportReplay } from "./report_replay";
import { askFor, follow, isOn, isTested, type News, type Standing, unknown } from "./standing";

declare module "@/base/bus" {
  interface Topics {
    /** The radio level of the device that is being tested. */
    updatedDeviceOnRFTest: number | null | undefined;
  }
}

type InstalledDevice = InstallationReport["devices"][number];

const { deviceTypes, errors } = codes;

/** With fewer seconds left, the mode is extended while a device is being added or tested. */
const secondsNeeded = 180;
const waitingPopups = ["signalStrengthTestPopup", "addNewDevicePopup"] as const;

const isAllowed = (action: "AllowInstallationMode" | "AllowSignalStrengthTest") =>
  panelServicePackage.isActionAllowed(action) &&
  panelCapabilitiesService.isPanelVersion4_7FeaturesSupported();

/**
 * The installation mode of the hub and its repeaters, in which the house isn't guarded, and the
 * signal test of a device. Polls return the state of both. While one of them is on, the app polls
 * ten times a second.
 */
class InstallationToolService extends Vent {
  /** By the id of the hub or repeater. */
  #standings = new Map<string, Standing>();
  readonly #mode = new OwnMode();
  readonly #tests = new OwnTests((panelId) => this.#getStanding(panelId));
  #report: InstallationReport | undefined;
  /** Rises with the end of each installation. A report that was asked for before is outdated. */
  #endings = 0;
  readonly #replay = new ReportReplay();
  /** Whether another phone has taken over the hub for an installation, by the last poll. */
  #isTakenOver = false;
  /** The last message about that. */
  #takeoverNotice = noPopup;

  start(): void {
    PubSubService.subscribe("handleInInstallationMode", () => {
      this.#isTakenOver = true;
      const { message } = texts.installationTool.popups.sessionEnd;
      // While the message is open, only a live view that was still opening has to end.
      if (this.#takeoverNotice.isOnShow) sessionState.trigger("shutOut");
      else this.#takeoverNotice = sessionState.tellOfEnd(message);
    });
    this.listenTo(updateAgent, "polling:received", () => {
      const { Response } = pollingRecord.pollingModel.attributes;
      this.#isTakenOver = Response === errors.InPanelInstallationMode;
      if (!this.#isTakenOver) this.#takeoverNotice.close();
    });
    // The installer may have left by the time when the user returns to the app.
    this.listenTo(updateAgent.agentModel, "change:polling", () => this.#takeoverNotice.close());
    // Runs after the screens have ended their tests: the hub stays in the mode until the test of a
    // device has ended.
    beforeHubEnds(() => this.#leaveHub());
    this.listenTo(devicesManager, "devices:reset", this.#followRepeaters);
    this.listenTo(devicesManager, "updatedDevicesReceived", (records: DeviceRecord[]) => {
      this.#followRepeaters(records);
      this.#followTestedDevice(records);
    });
    PubSubService.subscribe("applicationUpdateClicked", () =>
      userStorage.setSkipInstallationToolAttentionMessage(false),
    );
  }

  isPermittedForInstallationMode = () => isAllowed("AllowInstallationMode");
  isPermittedForSignalStrengthTest = () => isAllowed("AllowSignalStrengthTest");

  /**
   * Whether the hub or a repeater is in installation mode. When the hub has agreed to end the mode,
   * this is still true until a poll shows the end.
   */
  isInInstallationMode(panelId?: Id): boolean {
    const standing = this.#getStanding(panelId);
    const isReported = standing.info?.IsInInstallationMode ?? false;
    return this.isPermittedForInstallationMode() && (isOn(standing) || isReported);
  }

  isInSignalStregnthTest(panelId?: Id): boolean {
    const { IsInSignalStrengthTest = false } = this.getPanelInstallationInfo(panelId);
    return this.isPermittedForSignalStrengthTest() && IsInSignalStrengthTest;
  }

  /** Returns the `PkId` of the device that an installer is testing. */
  isInInstallationProcess(panelId?: Id): Id | null | undefined {
    return this.getPanelInstallationInfo(panelId).InstallationProcessDevicePkId;
  }

  getPanelInstallationInfo(panelId?: Id): Partial<InstallationInfo> {
    return this.#getStanding(panelId).info ?? {};
  }

  /** Returns when the mode ends, by the phone's clock. */
  getEndTime(panelId?: Id): string | null {
    const { endsAt } = this.#getStanding(panelId);
    return endsAt === undefined
      ? null
      : getFormattedDateTimeByPattern(endsAt, codes.dateTimePatternTypes.timeOnly);
  }

  getInstallationEnableDevices = () => installerKinds;
  getInstalledDevices = (): InstalledDevice[] => this.#report?.devices ?? [];

  getInstallationEndDate(): string {
    if (!this.#report) void this.getInstallationReport(false);
    return this.#report?.installationEndDate ?? "";
  }

  checkIfInstalledDevicesExist(): void {
    if (this.getInstalledDevices().length) this.trigger("installationReportHasDevices");
    else void this.getInstallationReport(false);
  }

  /** Takes over the record of the hub or of a repeater from a poll. */
  updateData(info: InstallationInfo | null | undefined): void {
    if (!info) return;
    const { panelId } = info;
    const wasOn = this.isInInstallationMode(panelId);
    const { standing, news } = follow(this.#getStanding(panelId), info, Date.now());
    const isCurrentHub = sameId(panelId, currentHub());
    // Comes before the new state is stored. When the mode has just begun, the menu must still see
    // the hub outside of it, otherwise it wouldn't explain the tool first.
    if (isCurrentHub) this.#mode.followPoll(isOn(standing));
    this.#standings.set(String(panelId), standing);
    this.#tests.followPoll();
    if (wasOn || this.isInInstallationMode(panelId)) {
      this.trigger("installationInfoUpdated", this.getEndTime());
    }
    for (const each of news) this.#tell(each, isCurrentHub);
    // The installer may have opened the tool again after ending the mode. Forced, since this popup
    // may be one that only its own buttons close.
    if (isCurrentHub && wasOn && !this.isInInstallationMode()) {
      popupManager.closePopup("installationToolDashboard", true);
    }
    this.#extendIfNeeded(info);
  }

  #tell(news: News, isCurrentHub: boolean): void {
    switch (news.event) {
      case "isExtended":
        if (isCurrentHub) this.trigger("installationTimeWasExtended");
        break;
      case "devicePowerUp":
        this.trigger("devicePowerUp", news.device);
        break;
      case "devicePowerDown":
        this.trigger("devicePowerDown");
        break;
      case "begun":
        pollingPolicy.setInstallationMode();
        break;
      case "over":
        // A repeater's mode may end alone. The installation only ends with the hub's own mode.
        if (isCurrentHub) {
          this.#dropReport();
          closeCurrentPopup();
          location.hash = "#dashboard";
        }
        if (!this.isInInstallationMode()) pollingPolicy.setNormalMode();
        break;
      case "testOver":
        this.trigger("endSignalStrengthTest", news.isTimeUp);
    }
  }

  /** Extends the mode if it would soon end while a device is being added or tested. */
  #extendIfNeeded({ panelId, ...info }: InstallationInfo): void {
    const seconds = info.SecondsRemainingTillEndOfInstallation;
    if (!info.IsInInstallationMode || seconds === undefined || seconds >= secondsNeeded) return;
    if (waitingPopups.some((name) => popupManager.isPopupOpen(name))) {
      // The installer hasn't asked for it, and each poll tries again.
      void this.extendInstallationTime(panelId, { doNotThrowError: true });
    }
  }

  #followRepeaters(records: DeviceRecord[]): void {
    for (const { Type, panelInstallationInfo } of records) {
      if (Type === deviceTypes.SmartRepeater) this.updateData(panelInstallationInfo);
    }
  }

  #followTestedDevice(records: DeviceRecord[]): void {
    for (const { PanelId, PkId, rfLevel } of records) {
      if (isTested(this.#getStanding(PanelId), PkId)) {
        PubSubService.publish("updatedDeviceOnRFTest", rfLevel);
      }
    }
  }

  /** Triggers "openInstallationToolDashboard" once the hub has started the mode. */
  startInstallationMode(): Promise<void> {
    return this.setPanelInstallationMode(true);
  }

  stopInstallationMode(showReport: boolean): Promise<void> {
    return this.setPanelInstallationMode(false, showReport);
  }

  /** Ends the tests and the mode. Otherwise the hub would go on without guarding the house. */
  #leaveHub(): void {
    this.#tests.endAll();
    const isInMode = this.isPermittedForInstallationMode() && isOn(this.#getStanding());
    if (this.#isTakenOver || !(isInMode || this.#mode.isPending)) return;
    void post("Panels/SetPanelInstallationMode", { ...hubAccountFields(), active: false });
    pollingPolicy.setNormalMode();
  }

  async setPanelInstallationMode(active: boolean, showReport = false): Promise<void> {
    const { isHere } = fromHere();
    const wasAlarmed = panelsSynchronizationService.isAlarmed();
    // Doesn't open the dashboard if an alarm has begun meanwhile. The user can open it from the
    // menu.
    const open = () => {
      if (wasAlarmed || !panelsSynchronizationService.isAlarmed())
        this.trigger("openInstallationToolDashboard");
    };
    const outcome = await this.#mode.ask(active, open);
    if (outcome.kind !== "reply") return;
    const { Response } = outcome.reply;
    if (Response === errors.InSignalStrengthTest) {
      await this.#endTestAnd(() => this.setPanelInstallationMode(active, showReport));
    } else if (Response !== errors.OK) tellRefusal(outcome);
    else if (active) {
      // Comes before `#expect`, so that the menu still sees the hub outside of the mode and
      // explains the tool first.
      if (!this.#mode.isPending) open();
      pollingPolicy.setInstallationMode();
      this.#expect(true);
    } else {
      pollingPolicy.setNormalMode();
      this.#expect(false);
      this.#dropReport();
      if (showReport && isHere()) await this.getInstallationReport(true);
      else closePopup("installationToolDashboard");
    }
  }

  /** Offers to end the signal test that keeps the hub from changing the mode. */
  async #endTestAnd(goOn: () => Promise<void>): Promise<void> {
    const { accept: ok, ...question } = texts.installationTool.popups.signalStrengthTestInProgress;
    if (!(await askUser({ ...question, ok }))) return;
    const device = this.#findTested();
    if (device) {
      const outcome = await withSpinner(() => this.completeDeviceInstallation(device, false));
      if (outcome.kind !== "reply") return;
    }
    await goOn();
  }

  /** Returns the device that is being tested. It may belong to a repeater. */
  #findTested(): DeviceLike | undefined {
    for (const { info } of this.#standings.values()) {
      const PkId = info?.SignalStrengthTestDevicePkId;
      if (PkId) return { PanelId: info.panelId, PkId };
    }
    return undefined;
  }

  #expect(isOnNow: boolean): void {
    const asked = askFor(isOnNow, Date.now());
    this.#standings.set(String(currentHub()), { ...this.#getStanding(), asked });
  }

  extendInstallationTime(
    panelId: Id = currentHub(),
    options?: PostOptions,
  ): Promise<Outcome<Reply>> {
    return post("Panels/ExtendPanelInstallationMode", { ...accountFields(), panelId }, options);
  }

  /**
   * Starts a signal test of a device outside of the installation mode. "deviceSignalStrengthStarted"
   * tells whether another test was on just before.
   */
  async startSignalStrength(device: DeviceLike): Promise<void> {
    const { PanelId: panelId = currentHub(), PkId: deviceId = 0 } = fieldsOf(device);
    pollingPolicy.setInstallationMode();
    const wasInTest = [...this.#standings.values()].some(({ isInTest }) => isInTest);
    const followsAnother = wasInTest || this.#tests.hasJustEnded();
    const outcome = await this.#tests.begin({ ...accountFields(), panelId, deviceId });
    if (isAccepted(outcome)) {
      // A late poll may still report the end of the previous test, which may have been on the hub or
      // on any extender. It mustn't end this one.
      for (const [id, standing] of this.#standings) {
        this.#standings.set(id, { ...standing, isInTest: false });
      }
      this.trigger("deviceSignalStrengthStarted", followsAnother);
      return;
    }
    // The user may have gone to another hub by now. If that is in installation mode, polls stay
    // fast.
    if (!this.isInInstallationMode()) pollingPolicy.setNormalMode();
    if (outcome.kind !== "reply") return;
    this.#standings.set(String(panelId), { ...this.#getStanding(panelId), isInTest: true });
    const name = getErrorStringByCode(outcome.reply.Response);
    this.trigger("signalStrengthTestFailed", name, outcome);
  }

  /** Ends the test of a device. `includeInReport` is true if the installer accepted the signal. */
  completeDeviceInstallation(device: DeviceLike, includeInReport: boolean) {
    const { PanelId: panelId = currentHub(), PkId: deviceId = 0 } = fieldsOf(device);
    return this.#tests.end({ ...accountFields(), panelId, deviceId, includeInReport });
  }

  /**
   * Ends the test of a device that nobody is testing any more. Leaves out a test that this phone has
   * just ended: polls may still show it, and the device would be refused after it was accepted.
   */
  endLeftTest(device: DeviceLike): void {
    if (!this.#tests.isOwn(fieldsOf(device).PkId)) {
      void this.completeDeviceInstallation(device, false);
    }
  }

  setDeviceCurrentlyInInstallationProcess(device: DeviceLike) {
    const { PkId: deviceId = 0 } = fieldsOf(device);
    this.#tests.forget(deviceId);
    return post("Panels/SetDeviceCurrentlyInInstallationProcess", {
      ...hubAccountFields(),
      deviceId,
    });
  }

  /**
   * Loads the last report. With `show`, the report also opens if it is about the installation that
   * has just ended.
   */
  async getInstallationReport(show: boolean): Promise<void> {
    const { isHere } = fromHere();
    const endings = this.#endings;
    const outcome = await post("Panels/GetInstallationReport", hubAccountFields(), {
      spinner: location.hash !== "#settings",
    });
    const report = outcome.kind === "reply" && outcome.reply.installationReportData;
    if (!report || endings !== this.#endings) return;
    this.#report = report;
    const { devices, installationEndDate } = report;
    this.trigger("installationReportReceived", installationEndDate);
    if (!devices.length) return;
    this.trigger("installationReportHasDevices");
    const { InstallationStartDate } = this.getPanelInstallationInfo();
    if (
      !show ||
      !isHere() ||
      !(new Date(installationEndDate) > new Date(InstallationStartDate ?? 0))
    )
      return;
    closePopup("installationToolDashboard");
    this.#replay.start(devices);
  }

  async sendInstallationReport(destination: "ServiceCenter"): Promise<void> {
    const outcome = await post(
      "Panels/SendInstallationReport",
      { ...hubAccountFields(), destination },
      { spinner: true },
    );
    if (isAccepted(outcome)) this.trigger("installationReportEmailSent");
    else tellUnexplained(outcome);
  }

  /** The report is about an earlier installation than the one that has just ended. */
  #dropReport(): void {
    this.#report = undefined;
    this.#endings += 1;
  }

  /** Called at the logout and when the user goes to another hub. */
  clearData(): void {
    this.#standings.clear();
    this.#mode.clear();
    this.#tests.clear();
    this.#isTakenOver = false;
    this.#report = undefined;
    this.#replay.stop();
  }

  #getStanding(panelId: Id = currentHub()): Standing {
    return this.#standings.get(String(panelId)) ?? unknown;
  }
}

function tellRefusal(refusal: { reply: Reply }): void {
  const { toasts, popups } = texts.installationTool;
  const known: Partial<Record<number, string>> = {
    [errors.PanelArmed]: toasts.installationModeFailedPanelArmed,
    [errors.InRSU]: toasts.installationModeFailedInRSU,
    [errors.PanelAlreadyInServiceMode]: toasts.startInstallationToolServiceMode,
  };
  const toast = known[refusal.reply.Response];
  if (toast) PubSubService.publish("openToast", toast);
  else explain(refusal, popups.failedToStartInstallationMode);
}

export const installationToolService = forHub(new InstallationToolService());
