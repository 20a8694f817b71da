/*
 * Coordinates the start and end of polling with logins, hub switches, alarms and the phone's
 * connection. `connect` hands over the services and listens to them, while `start` subscribes to
 * the bus and the update agent. `startApp` leads to `fetchAllStartAppAPIs`, either directly after
 * a login or once the login service has confirmed the stored session, and from there the stored
 * login reply goes to the update agent as the first poll. The `polling` flag is shared by all
 * these paths and keeps a running app from being started twice.
 */
import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { closePopup, openPopup } from "@/lib/popups";
import { refreshAppCache } from "@/platform/app_cache";
import { isNative } from "@/platform/shell";
import { pollingPolicy } from "@/services/polling/polling_policy";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { forPhone } from "@/services/session/lifetime";
import { loginRecord } from "@/services/session/login_record";
import type { PanelSettings, PanelState, SystemState } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import { navigationState } from "./navigation_state";

declare module "@/base/bus" {
  interface Topics {
    routeBack: undefined;
    onlineServiceRegister: undefined;
    "onlineService:change": { model: unknown; offline: boolean };
    hubsServiceRecoverData: undefined;
    setPanelSettingsData: PanelSettings | undefined;
  }
}

interface AppRecord {
  polling: boolean;
  alarmPopup: boolean;
  /**
   * Set by a login and removed by the next `startApp`. Until then it decides whether the session
   * check is skipped and what the push handler is told.
   */
  navigatedFromLogin: boolean;
  navigatedFromSwitchHub: boolean;
  passwordPolicyAlreadyHandled: boolean;
}

/** Services that the app state uses. `connect` sets them, since some of them import this module. */
interface Neighbours {
  hubState: Backbone.EventsMixin & { updateOfflineState(state: Partial<PanelState>): void };
  loginService: Backbone.EventsMixin & {
    /** Checks the stored session. Triggers "validateCredentialsCompleted" if it is still valid. */
    createFetchListener(isQuiet?: boolean): unknown;
  };
  pincode: Backbone.EventsMixin & {
    setNavigatedFromLogin(flag: boolean): void;
    restartDesktopShowTimer(): void;
  };
  pushHandler: { prepare(hasLoggedIn: boolean): unknown };
  alarmService: Backbone.EventsMixin & {
    /** The alarm state that was handled last. */
    model?: unknown;
    handleAlarm(state: Partial<SystemState>, alarmState: number, showPopup: boolean): void;
  };
}

/** The app's overall state, and the events by which header, footer and screens reach each other. */
class AppState extends Backbone.Model<Partial<AppRecord>> {
  #neighbours: Partial<Neighbours> = {};
  #idleCheck: Promise<unknown> | undefined;

  override defaults(): Partial<AppRecord> {
    return { polling: false, alarmPopup: false };
  }

  /**
   * Can be called several times with different services. Listeners are attached just for those in
   * this call, so earlier ones don't get a second set, but passing the same service again would
   * double its listeners.
   */
  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
    const { hubState, loginService, pincode, alarmService } = neighbours;
    // `listenTo` calls its handlers with the app state as `this`, so methods can be passed
    // unbound.
    if (hubState) this.listenTo(hubState, "change:IsPanelOffline", this.#followHub);
    if (loginService) {
      this.listenTo(loginService, "validateCredentialsCompleted", this.fetchAllStartAppAPIs);
      this.listenTo(loginService, "user:logged", this.setNavigatedFromLogin);
    }
    if (pincode) this.listenTo(pincode, "desktopPincodeTimeout", this.stopPolling);
    if (alarmService) {
      this.listenTo(alarmService, "alarmPopup:open", () => this.set({ alarmPopup: true }));
      this.listenTo(alarmService, "alarmPopup:close", () => this.set({ alarmPopup: false }));
    }
  }

  start(): void {
    this.listenTo(updateAgent, "polling:updated", this.#relayProgress);
    // Looks up the hub state at each event, so it may be connected after `start`.
    this.listenTo(updateAgent, "polling:panelStateOfflineChanged", () =>
      this.#neighbours.hubState?.updateOfflineState(pollingRecord.getPanelState()),
    );
    PubSubService.subscribe("dataHandler:updatedDevices:completed", () => {
      this.trigger("updatedDevices:completed", pollingRecord.getUpdatedDevices());
    });
    PubSubService.subscribe("onlineService:change", ({ offline }) =>
      offline ? this.phoneOffline() : this.phoneOnline(),
    );
    PubSubService.subscribe("PanelsSynchronizationService:SystemAlarmed", ({ systemState }) =>
      this.handleAlarm(systemState),
    );
    PubSubService.subscribe("hubSwitched", (options) => this.switchHub(options));
    PubSubService.subscribe("session:logout", () => this.onLogout());
    PubSubService.subscribe("routeBack", () => navigationState.routeBack());
    if (!isNative()) {
      PubSubService.subscribe("pincodePopupDesktop:close", () => this.#resumeDesktop());
    }
    // Waits until the current code has run, so that subscribers added later in the same run still
    // hear it.
    setTimeout(() => PubSubService.publish("onlineServiceRegister"));
  }

  setNavigatedFromLogin(): void {
    this.set({ navigatedFromLogin: true });
    this.#neighbours.pincode?.setNavigatedFromLogin(true);
  }

  /** Starts polling. Checks the stored session first, unless the user has just logged in. */
  startApp(showLoading?: boolean): void {
    if (showLoading) openPopup("loading", undefined, undefined, { singleton: true });
    if (!this.isPollingActive()) {
      if (this.get("navigatedFromLogin")) this.fetchAllStartAppAPIs();
      else this.#neighbours.loginService?.createFetchListener();
    }
    // Must come after `fetchAllStartAppAPIs`, which still reads this flag for the push handler.
    this.unset("navigatedFromLogin");
    this.unset("navigatedFromSwitchHub");
    PubSubService.publish("hubsServiceRecoverData");
  }

  fetchAllStartAppAPIs(): void {
    console.log("app_state: fetchAllStartAppAPIs");
    const { pincode, pushHandler } = this.#neighbours;
    if (!isNative()) pincode?.restartDesktopShowTimer();
    updateAgent.syncFromBackground();
    const reply = loginRecord.getResponseData();
    // Without a stored login reply there is nothing to begin with, so polling isn't started.
    if (!reply) return;
    this.initPolling(reply);
    PubSubService.publish("setPanelSettingsData", reply.panelSettings);
    pushHandler?.prepare(Boolean(this.get("navigatedFromLogin")));
  }

  initPolling(reply: PollingReply): void {
    console.log("app_state: initPolling");
    this.set({ polling: true });
    updateAgent.initPolling(reply);
  }

  stopPolling(): void {
    this.set({ polling: false });
    updateAgent.stopPolling();
  }

  /**
   * Checks the session once, if an idle browser has stopped polling. Polling goes on if the server
   * answers.
   */
  checkIdleSession(): Promise<unknown> {
    // Being async, this yields a promise even if no login service is connected or the call throws,
    // so `finally` can always follow.
    const check = async () => this.#neighbours.loginService?.createFetchListener(true);
    // Calls made during a check share its promise. It is dropped once settled, even after a
    // failure, so the next call checks anew.
    this.#idleCheck ??= check().finally(() => {
      this.#idleCheck = undefined;
    });
    return this.#idleCheck;
  }

  isPollingActive = () => Boolean(this.get("polling"));

  resetData(): void {
    updateAgent.resetPolling();
    navigationState.guard = undefined;
  }

  onLogout(): void {
    this.set({ polling: false });
    this.resetData();
  }

  /** Shows the home screen for the new hub. The old hub's data has been removed by now. */
  switchHub({ showSpinner }: { showSpinner?: boolean }): void {
    // The order matters from here on: polling stops and the old data and navigation guard go
    // before the page changes, so that the home screen doesn't start on top of the old hub's
    // state.
    closePopup("panelOffline");
    if (showSpinner) openPopup("loading", undefined, undefined, { singleton: true });
    this.stopPolling();
    this.resetData();
    this.set({ navigatedFromSwitchHub: true });
    console.log("#MultiHub app_state switchHub ");
    // Setting the hash to its present value triggers no route, so the home screen has to be loaded
    // again explicitly.
    if (location.hash === "#dashboard") Backbone.history.loadUrl();
    else location.hash = "#dashboard";
  }

  phoneOffline(): void {
    console.log("app_state: phoneOffline");
    this.trigger("phone:offline");
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "offline",
      options: { singleton: true },
    });
  }

  phoneOnline(): void {
    console.log("app_state: phoneOnline");
    PubSubService.publish("closeBlockingLayerPopup", "offline");
    this.trigger("phone:online");
  }

  /**
   * Passes each alarm to the alarm service once. The home screen shows it by itself, other screens
   * need a popup.
   */
  handleAlarm(state: Partial<SystemState>): void {
    console.log("app_state: handleAlarm");
    const { alarmService } = this.#neighbours;
    const { AlarmState } = state;
    // Compares with the last handled state only, so an alarm that returns after a different state
    // is passed on again. A state of 0 is passed on too, since just `undefined` counts as missing.
    if (!alarmService || AlarmState === undefined || alarmService.model === AlarmState) return;
    alarmService.handleAlarm(state, AlarmState, location.hash !== "#dashboard");
  }

  #followHub(_hub: unknown, isOffline: unknown): void {
    if (isOffline) pollingPolicy.setOfflineMode();
    else pollingPolicy.setNormalMode();
  }

  #relayProgress(): void {
    const progress = pollingRecord.getProcessProgress();
    // A negative percentage isn't shown as progress, whereas 0 is.
    if (!progress || progress.processPercentage < 0) return;
    // Shows at most 99%, since a process only ends when the hub reports it.
    if (progress.processPercentage === 100) progress.processPercentage = 99;
    this.trigger("processProgressUpdated", progress);
  }

  #resumeDesktop(): void {
    refreshAppCache().catch(() => console.log("applicationCache.update(); failed"));
    // A pincode timeout has stopped polling. If the session is still valid, the login service's
    // event starts it again through `fetchAllStartAppAPIs`.
    if (!this.isPollingActive()) this.#neighbours.loginService?.createFetchListener();
  }
}

export const appState = forPhone(new AppState());
