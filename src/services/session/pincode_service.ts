import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { sameText } from "@/lib/ids";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { closeCurrentPopup } from "@/lib/popups";
import { B64decode, B64encode } from "@/lib/util";
import { onPause, onResume } from "@/platform/app_life";
import { isNative } from "@/platform/shell";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "./data_model";
import { IdleWatch, idleTime } from "./idle_watch";
import { forSession, whileSessionLasts } from "./lifetime";
import { userStorage, type WhenReplied } from "./storageserver_savedata";

/** What the PIN protects: nothing, disarming, or the whole app. */
export type ProtectionLevel = keyof typeof codes.protectionLevels;

/** What each level asks the PIN for. The settings offer the levels in this order. */
export const protection: Record<ProtectionLevel, { opening: boolean; disarming: boolean }> = {
  none: { opening: false, disarming: false },
  disarm: { opening: false, disarming: true },
  application: { opening: true, disarming: false },
};

interface Lock {
  protectionLevel: ProtectionLevel;
  /** The level that a reset of the PIN returns to. */
  defaultProtectionLevel: ProtectionLevel;
  /** Whether the lock may ask at all. */
  isPincodeEnabled: boolean;
  /** Digest of the account's PIN, once it is known. */
  storedPincode: string | undefined;
  /** The user's own record has come without a PIN. Before it comes nobody knows. */
  isPincodeMissing: boolean;
}

interface OldPincode {
  pincode: string;
  username: string;
}

interface Neighbours {
  alarmService: { closeAlarm(): void };
}

/** How soon a system dialog sends the app to the background, if it does. */
const dialogTime = 3000;
const resumeTime = 400;

/** Where an older version kept a user's PIN in clear. This version never writes it. */
const oldPincodeKey = "pincode";

/** Locks the app with a PIN that belongs to the account: each of its phones asks for the same. */
class PincodeService extends Vent implements Lock {
  protectionLevel: ProtectionLevel = "application";
  defaultProtectionLevel: ProtectionLevel = "application";
  isPincodeEnabled = true;
  storedPincode: string | undefined;
  isPincodeMissing = false;
  /** The user has just logged in and needs no PIN. */
  navigatedFromLogin = false;

  #neighbours: Partial<Neighbours> = {};
  /** Also while nobody knows: only an account without a PIN of its own gets one unasked. */
  #hasBeenSet = true;
  /** Digest of the PIN that the user has forgotten, and may lose. */
  #forgottenPincode: string | undefined;
  #shownOnDeviceReady = false;
  /** This session began with the password, not with what an earlier run has left. */
  #hasLoggedIn = false;
  /** Asks on the way to something other than "Disarm". */
  #question: ReturnType<typeof blockingLayerPopupManager.find>;
  #isReturnExpected = false;
  #expectation: ReturnType<typeof setTimeout> | undefined;
  /** When the app went to the background, if it is there. */
  #leftAt = Number.POSITIVE_INFINITY;
  readonly #idleWatch = new IdleWatch(() => this.#lockIdleDesktop());

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    this.initialize();
    PubSubService.subscribe("pincodePopup:setSkipOnResume", () => this.#expectReturn());
    onPause(() => this.#pause());
    onResume(() => this.askForPincodeOnResume());
    if (!isNative()) {
      this.#idleWatch.start();
      PubSubService.subscribe("app:bodyClick", () => this.restartDesktopShowTimer());
      PubSubService.subscribe("pincodePopupDesktop:close", () => this.restartDesktopShowTimer());
    }
  }

  /** Where the lock isn't on by default, it is off until the user wants it. */
  initialize(): void {
    const isOn =
      runtimeService.isPinCodeEnabledByDefault() || load("pincodeHasBeenSet") !== undefined;
    const level = isOn ? "application" : "none";
    this.#set({ protectionLevel: level, defaultProtectionLevel: level, isPincodeEnabled: isOn });
    void checkFingerprintAvailable();
  }

  #set(changes: Partial<Lock>): void {
    Object.assign(this, changes);
    this.trigger("change", this);
  }

  /** Takes up what the phone remembers. */
  _reload(): void {
    // Another phone may have set a PIN since, so this only says that the lock is in use here.
    if (isNative() && load("pincodeHasBeenSet") === undefined) {
      save("pincodeHasBeenSet", this.#hasBeenSet);
    }
    this.#reloadLevel();
  }

  #reloadLevel(): void {
    if (isNative() && storage.get("protectionLevel") === undefined) {
      save("protectionLevel", codes.protectionLevels[this.protectionLevel]);
    }
    this.#set({ protectionLevel: isNative() ? this.#storedLevel() : "application" });
  }

  #storedLevel(): ProtectionLevel {
    const code = load("protectionLevel");
    const levels = Object.keys(codes.protectionLevels) as ProtectionLevel[];
    return (
      levels.find((level) => codes.protectionLevels[level] === code) ?? this.defaultProtectionLevel
    );
  }

  pincodeHasBeenSet = () => this.#hasBeenSet;
  getProtectionLevel = () => this.protectionLevel;
  pincodePopupIsBeingShown = () => blockingLayerPopupManager.findPrompt() !== undefined;

  /** The prompt on show can't be left without the PIN. */
  get pincodePopupNotShowCancel(): boolean {
    return blockingLayerPopupManager.isLocked();
  }

  setNavigatedFromLogin(flag: boolean): void {
    this.navigatedFromLogin = flag;
    if (!flag) return;
    this.#hasLoggedIn = true;
    this.#shownOnDeviceReady = true;
    this.#reloadLevel();
  }

  /** Runs `complete` after the right PIN. */
  askForPincode(complete: () => void, notShowCancel = false): void {
    if (!this.isPincodeEnabled) return;
    this.#neighbours.alarmService?.closeAlarm();
    closeCurrentPopup({ doNotCloseDialog: true, doNotCloseConnectionOffline: true });
    // A prompt that can be cancelled doesn't lock the app.
    const open = blockingLayerPopupManager.find("askPincode");
    if (notShowCancel && !open?.options.notShowCancel) open?.close();
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "askPincode",
      options: { complete, notShowCancel, singleton: true },
    });
  }

  askForPincodeOnDisarm(disarm: () => void): void {
    if (this.protectsDisarming()) this.askForPincode(disarm);
    else disarm();
  }

  /** For all else that may end in a disarmed house. Asks as "Disarm" does. */
  async mayDisarm(): Promise<boolean> {
    return !this.protectsDisarming() || this.#isOwner();
  }

  protectsDisarming = () => this.#canBeAnswered() && protection[this.protectionLevel].disarming;

  /** Only says what the level asks for: the account may have no PIN. */
  protectsOpening = () => protection[this.protectionLevel].opening;

  /** Whoever could change the level without the PIN could do all that it protects. */
  async mayChangeLevel(): Promise<boolean> {
    return !this.#canBeAnswered() || this.#isOwner();
  }

  /**
   * Nobody can answer for an account without a PIN, or with one that is being reset, until the home
   * screen has told the new one; and an alarm can't wait for that.
   */
  #canBeAnswered(): boolean {
    const hasPin = !this.isPincodeMissing || this.storedPincode !== undefined;
    const isForgotten = this.#hasLoggedIn && this.isResetDue();
    return this.isPincodeEnabled && hasPin && !isForgotten;
  }

  /** Asks for the PIN. False however the prompt goes without it. */
  #isOwner(): Promise<boolean> {
    return new Promise((resolve) => {
      this.askForPincode(() => resolve(true));
      const prompt = blockingLayerPopupManager.find("askPincode");
      this.#question = prompt;
      // The right PIN is told just after the prompt has gone.
      const giveUp = () => queueMicrotask(() => resolve(false));
      prompt?.view.whenRemoved(giveUp);
    });
  }

  /** An alarm comes before what was about to be done. The lock stays, and so does who disarms. */
  callOffQuestion(): void {
    if (!this.#question?.options.notShowCancel) this.#question?.close();
    this.#question = undefined;
  }

  /** Once a session, when the app starts with that of an earlier run. */
  askForPincodeOnDeviceReady(): void {
    if (this.#shownOnDeviceReady) return;
    this.#shownOnDeviceReady = true;
    this._reload();
    if (this.protectsOpening()) this.askForPincode(() => {}, true);
  }

  /** On return from the background, and on an idle desktop. */
  askForPincodeOnResume(): void {
    if (Date.now() - this.#leftAt >= idleTime()) this.#isReturnExpected = false;
    this.#leftAt = Number.POSITIVE_INFINITY;
    const isLocked = this.#isLockedOnReturn();
    this.#forgetExpectationIn(resumeTime);
    if (isLocked) this.askForPincode(() => {}, true);
    coverPage(false);
    save("onPause", false);
  }

  #pause(): void {
    this.#leftAt = Date.now();
    clearTimeout(this.#expectation);
    // So that the first thing to be seen on return is the prompt.
    coverPage(this.#isLockedOnReturn());
    if (runtimeService.get("validateServerPincodeAfterBackground")) {
      this.#set({ storedPincode: undefined });
    }
    save("onPause", true);
  }

  #isLockedOnReturn(): boolean {
    return (
      !this.#isReturnExpected &&
      this.#canBeAnswered() &&
      this.protectsOpening() &&
      Boolean(dataModel.session.get("logged")) &&
      !isInTutorial()
    );
  }

  /**
   * Not every system dialog sends the app to the background: then there is no return to expect. A
   * camera's player may tell only when it already covers the app, which then waits for the return.
   */
  #expectReturn(): void {
    this.#isReturnExpected = true;
    if (!Number.isFinite(this.#leftAt)) this.#forgetExpectationIn(dialogTime);
  }

  #forgetExpectationIn(milliseconds: number): void {
    clearTimeout(this.#expectation);
    this.#expectation = setTimeout(() => {
      this.#isReturnExpected = false;
    }, milliseconds);
  }

  restartDesktopShowTimer(): void {
    if (!isNative() && dataModel.session.get("logged")) this.#idleWatch.restart();
    else this.#idleWatch.stop();
  }

  #lockIdleDesktop(): boolean {
    if (this.pincodePopupNotShowCancel || !this.#isLockedOnReturn()) return false;
    this.trigger("desktopPincodeTimeout");
    this.askForPincodeOnResume();
    return true;
  }

  setProtectionLevel(level: ProtectionLevel): void {
    this.#set({ protectionLevel: level });
    save("protectionLevel", codes.protectionLevels[level]);
    if (runtimeService.isPinCodeEnabledByDefault() || level === "none") return;
    this.#set({ defaultProtectionLevel: level, isPincodeEnabled: true });
    if (!this.isPincodeMissing) return;
    void this.setPincode(defaultPin(), true);
    this.trigger("pincodeChangedForTheFirstTime");
  }

  /**
   * The default PIN is public, so it never takes the place of one that somebody has chosen.
   * `whenReplied` hears whether the server has taken the PIN.
   */
  async setPincode(pin: string, isDefault = false, whenReplied?: WhenReplied): Promise<void> {
    const hadBeenSet = this.#hasBeenSet;
    if (!isDefault && !hadBeenSet) this.#noteThatPinIsSet();
    const keep = whileSessionLasts((storedPincode: string) => {
      const isWanted = !isDefault || this.#isForgotten();
      if (!isWanted && !this.isPincodeMissing) return;
      const before = {
        storedPincode: this.storedPincode,
        isPincodeMissing: this.isPincodeMissing,
      };
      this.#forgottenPincode = undefined;
      if (isDefault) this.#hasBeenSet = false;
      this.#set({ storedPincode, isPincodeMissing: false });
      if (!isWanted) {
        userStorage.sendFirstPinCode(storedPincode);
        return;
      }
      const { username, password } = dataModel.session.attributes;
      userStorage.sendPinCode(storedPincode, username, password, (isSaved) => {
        if (!isSaved && this.storedPincode === storedPincode) {
          this.#noteThatPinIsSet(hadBeenSet);
          this.#set(before);
        }
        whenReplied?.(isSaved);
      });
    });
    keep(await digestPincode(pin));
  }

  /** Another phone may have set a new PIN since. */
  #isForgotten(): boolean {
    return this.storedPincode !== undefined && this.storedPincode === this.#forgottenPincode;
  }

  /**
   * What the user's own record says; without a digest the account has no PIN, unless an older
   * version left one on this phone.
   */
  async setPinCodeFromServer(digest?: string): Promise<void> {
    const oldPin = this.getOldPincode();
    if (digest || !oldPin) removeOldPincode();
    if (digest) {
      this.#noteThatPinIsSet();
      this.#set({ storedPincode: digest, isPincodeMissing: false });
      return;
    }
    if (!oldPin && !this.storedPincode) this.#hasBeenSet = false;
    this.#set({ isPincodeMissing: true });
    if (oldPin) {
      const keep = whileSessionLasts((storedPincode: string) => this.#set({ storedPincode }));
      keep(await digestPincode(oldPin));
    } else if (!this.storedPincode) this.#closeVainPrompt();
  }

  /** Nobody can answer a prompt for a PIN that was never set. */
  #closeVainPrompt(): void {
    const prompt = blockingLayerPopupManager.find("askPincode");
    if (prompt?.options.oldPincodeRequest) prompt.close();
    else if (prompt) this.#tellOfReset();
  }

  /** The next login sets a PIN, unless another phone has done so by then. */
  #tellOfReset(): void {
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "message",
      cancelCb: () => {
        if (this.isPincodeMissing) location.hash = "#logout";
      },
      options: {
        singleton: true,
        modelParams: { ...texts.popupPincodeResetAndLoggedOut, button: texts.popupOk },
      },
    });
  }

  #noteThatPinIsSet(isSet = true): void {
    this.#hasBeenSet = isSet;
    save("pincodeHasBeenSet", isSet);
  }

  /** Goes back to the default PIN, and to the default level unless the phone's own is to stay. */
  async restoreDefaults(isDefault: boolean, keepLevel = false): Promise<void> {
    await this.setPincode(defaultPin(), isDefault);
    this.setProtectionLevel(keepLevel ? this.#storedLevel() : this.defaultProtectionLevel);
  }

  /** Then runs `next`, or leads to the PIN's settings. */
  async continuePincodeInit(next?: () => void, keepLevel = false): Promise<void> {
    await this.restoreDefaults(true, keepLevel);
    this.#shownOnDeviceReady = true;
    if (next) next();
    else location.hash = "#settings/pincode";
  }

  async continuePincodeInitAfterAssetsUpdate(next?: () => void): Promise<void> {
    removeOldPincode();
    await this.continuePincodeInit(next, true);
  }

  /**
   * The PIN that an older version kept for this user. It stays on the phone until another PIN takes its
   * place: until then it is the only one that opens the app.
   */
  getOldPincode(): string | undefined {
    const { pincode, username } = (load(oldPincodeKey) ?? {}) as Partial<OldPincode>;
    return sameText(username, dataModel.session.get("username")) ? pincode : undefined;
  }

  /** Asks above the prompt, which stays until the user is logged out. */
  forgotPincode(): void {
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "dialog",
      acceptCb: () => this.resetPincode(),
      options: {
        singleton: true,
        modelParams: {
          title: getText(["popupPincodeResetAndLoggedOut", "title"]),
          message: getText(["popupPincodeResetAndLoggedOut", "message"]),
          buttonOk: getText("popupOk"),
          buttonCancel: getText("popupCancel"),
        },
      },
    });
  }

  /** The user's next login brings back the default PIN. */
  resetPincode(): void {
    save("resetPincodeUserData", { username: dataModel.session.get("username") });
    removeOldPincode();
    location.hash = "#logout";
  }

  /** Whether this person has forgotten the PIN, and hasn't been in since. */
  isResetDue(username = dataModel.session.get("username")): boolean {
    const marker = load("resetPincodeUserData") as { username?: string } | undefined;
    return sameText(marker?.username, username);
  }

  /** Whether this user's PIN was reset before the login. It is told once. */
  takeResetMarker(): boolean {
    const isOwn = this.isResetDue();
    if (isOwn) {
      storage.remove("resetPincodeUserData");
      this.#forgottenPincode = this.storedPincode;
    }
    return isOwn;
  }

  clearData(): void {
    this.#idleWatch.stop();
    this.#shownOnDeviceReady = false;
    this.#hasLoggedIn = false;
    this.#hasBeenSet = true;
    // This also runs when the app starts at the login screen: with nobody logged in the PIN stays.
    if (dataModel.session.get("logged")) removeOldPincode();
    this.#forgottenPincode = undefined;
    this.#set({ storedPincode: undefined, isPincodeMissing: false });
  }
}

/** A new user's first steps. What is due but not on show leaves the lock as it is. */
const isInTutorial = () =>
  popupManager.isDashboardTutorialShown().showTutorial &&
  popupManager.isPopupOpen("dashboardTutorial");

const defaultPin = () => runtimeService.get("defaultPinCode") ?? "";

function save(key: string, value: unknown): void {
  storage.set(key, B64encode(JSON.stringify(value)));
}

function load(key: string): unknown {
  try {
    return JSON.parse(B64decode(storage.get(key) ?? ""));
  } catch {
    return undefined;
  }
}

/** Looks first: this runs with each poll, and on a phone removing also calls the native shell. */
function removeOldPincode(): void {
  if (storage.get(oldPincodeKey) !== undefined) storage.remove(oldPincodeKey);
}

function coverPage(isCovered: boolean): void {
  document.documentElement.classList.toggle("is-covered", isCovered);
}

export const pincodeService = forSession(new PincodeService());
