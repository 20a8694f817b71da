import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { sameText } from "@/lib/ids";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { closeCurrentPopup } from "@/lib/popups";
import { B64decode, B64encode } from "@/lib/util";
import { Versions } from "@/lib/versions";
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
  /** Whether the app may ask for the PIN at all. */
  isPincodeEnabled: boolean;
  /** Digest of the account's PIN, once it is known. */
  storedPincode: string | undefined;
  /** Whether the server has reported that the account has no PIN. False until that is known. */
  isPincodeMissing: boolean;
}

/** What a change of the PIN replaces, and a failed one brings back. */
interface KnownPin extends Pick<Lock, "storedPincode" | "isPincodeMissing"> {
  hasBeenSet: boolean;
}

interface OldPincode {
  pincode: string;
  username: string;
}

interface Neighbours {
  alarmService: { closeAlarm(): void };
}

/**
 * The longest time until a system dialog sends the app to the background. Some dialogs never do.
 */
const dialogTime = 3000;
/** How long the prompt for a single action waits for a user who looks up the PIN in another app. */
const promptTime = 30_000;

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
  /**
   * Whether a new PIN can be set only with the old one. False for an account that has no PIN, or
   * has just got the default one. True until that is known.
   */
  #hasBeenSet = true;
  /**
   * Digest of the PIN that the user has forgotten. Only this PIN may be replaced by the default.
   */
  #forgottenPincode: string | undefined;
  /** The PINs that were set here since a poll has returned the account's PIN. */
  readonly #pins = new Versions<KnownPin>();
  #shownOnDeviceReady = false;
  /** Whether this session began with a login. Otherwise it was restored from an earlier run. */
  #hasLoggedIn = false;
  /** The prompt for an action other than "Disarm". An alarm closes it. */
  #question: ReturnType<typeof blockingLayerPopupManager.find>;
  #isReturnExpected = false;
  #expectation: ReturnType<typeof setTimeout> | undefined;
  /** The time when the app went to the background. Infinite while the app is in front. */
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

  /**
   * Resets the protection to its default. Where the lock isn't on by default, it is off until the
   * user has turned it on.
   */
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

  /** Loads the protection level that is stored on this phone. */
  _reload(): void {
    if (isNative() && this.isPincodeEnabled) this.#noteThatLockIsUsed();
    this.#reloadLevel();
  }

  /**
   * Only the presence of this entry counts: the next start finds the lock on. Its value may be out of
   * date, since another phone may have set a PIN.
   */
  #noteThatLockIsUsed(): void {
    if (load("pincodeHasBeenSet") === undefined) save("pincodeHasBeenSet", this.#hasBeenSet);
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

  /** Whether the prompt on show can be left only with the right PIN. */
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
    // A prompt that can be cancelled doesn't lock the app, so it is replaced.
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

  /**
   * For actions other than "Disarm" that may disarm the house. Asks for the PIN if "Disarm" would,
   * and resolves to false without the right one.
   */
  async mayDisarm(): Promise<boolean> {
    return !this.protectsDisarming() || this.#isOwner();
  }

  protectsDisarming = () => this.#canBeAnswered() && protection[this.protectionLevel].disarming;

  /**
   * Whether the protection level asks for the PIN when the app opens. The account may still have no
   * PIN.
   */
  protectsOpening = () => protection[this.protectionLevel].opening;

  /**
   * Asks for the PIN before the protection level is changed. Otherwise anybody could turn the
   * protection off.
   */
  async mayChangeLevel(): Promise<boolean> {
    return !this.#canBeAnswered() || this.#isOwner();
  }

  /**
   * Whether the user can answer a prompt for the PIN. They can't if the account has none, or if it
   * is being reset and the home screen hasn't shown the new one yet. A prompt would then keep them
   * from disarming in an alarm.
   */
  #canBeAnswered(): boolean {
    const hasPin = !this.isPincodeMissing || this.storedPincode !== undefined;
    const isForgotten = this.#hasLoggedIn && this.isResetDue();
    return this.isPincodeEnabled && hasPin && !isForgotten;
  }

  /** Asks for the PIN. Resolves to false if the prompt closes without the right one. */
  #isOwner(): Promise<boolean> {
    return new Promise((resolve) => {
      this.askForPincode(() => resolve(true));
      const prompt = blockingLayerPopupManager.find("askPincode");
      this.#question = prompt;
      // With the right PIN, the prompt closes just before the callback above is called.
      const giveUp = () => queueMicrotask(() => resolve(false));
      prompt?.view.whenRemoved(giveUp);
    });
  }

  /**
   * Closes the prompts of `mayDisarm` and `mayChangeLevel`, and those for a new PIN, when an alarm
   * begins. The app's lock and the prompt for "Disarm" stay.
   */
  callOffQuestion(): void {
    if (!this.#question?.options.notShowCancel) this.#question?.close();
    this.#question = undefined;
    const prompt = blockingLayerPopupManager.find("askPincode");
    if (prompt?.options.oldPincodeRequest) prompt.close();
    blockingLayerPopupManager.closePopup("setPincode");
  }

  /** Asks for the PIN once per session, when the app starts with the session of an earlier run. */
  askForPincodeOnDeviceReady(): void {
    if (this.#shownOnDeviceReady) return;
    this.#shownOnDeviceReady = true;
    if (this.protectsOpening()) this.askForPincode(() => {}, true);
  }

  /** Called when the app returns from the background, and when a desktop has been idle. */
  askForPincodeOnResume(): void {
    const absence = Date.now() - this.#leftAt;
    if (absence >= idleTime()) this.#isReturnExpected = false;
    if (absence > promptTime) blockingLayerPopupManager.callOffPrompts();
    this.#leftAt = Number.POSITIVE_INFINITY;
    const isLocked = this.#isLockedOnReturn();
    this.#isReturnExpected = false;
    if (isLocked) this.askForPincode(() => {}, true);
    coverPage(false);
    save("onPause", false);
  }

  #pause(): void {
    this.#leftAt = Date.now();
    clearTimeout(this.#expectation);
    // Hides the page, so that the prompt is the first thing that the user sees on return.
    coverPage(this.#isLockedOnReturn());
    if (runtimeService.get("validateServerPincodeAfterBackground")) {
      this.#pins.clear();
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
   * Called when something is about to cover the app, such as a system dialog or a camera's player.
   * Returning from it needs no PIN. Some dialogs don't send the app to the background, so the
   * exception ends after a moment. A player may report only once the app is in the background. Then
   * the exception lasts until the return.
   */
  #expectReturn(): void {
    this.#isReturnExpected = true;
    clearTimeout(this.#expectation);
    if (Number.isFinite(this.#leftAt)) return;
    this.#expectation = setTimeout(() => {
      this.#isReturnExpected = false;
    }, dialogTime);
  }

  restartDesktopShowTimer(): void {
    if (!isNative() && dataModel.session.get("logged")) this.#idleWatch.restart();
    else this.#idleWatch.stop();
  }

  #lockIdleDesktop(): boolean {
    if (!this.#isLockedOnReturn()) return false;
    const isLocked = this.pincodePopupNotShowCancel;
    // Only a poll can remove the notice that covers the lock.
    if (isLocked && blockingLayerPopupManager.find("offline")) return false;
    // Starts again with the next click, or once polling has.
    this.#idleWatch.stop();
    this.trigger("desktopPincodeTimeout");
    if (isLocked) return false;
    this.askForPincodeOnResume();
    return true;
  }

  setProtectionLevel(level: ProtectionLevel): void {
    this.#set({ protectionLevel: level });
    save("protectionLevel", codes.protectionLevels[level]);
    if (runtimeService.isPinCodeEnabledByDefault() || level === "none") return;
    this.#set({ defaultProtectionLevel: level, isPincodeEnabled: true });
    this.#noteThatLockIsUsed();
    if (!this.isPincodeMissing) return;
    void this.setPincode(defaultPin(), true);
    this.trigger("pincodeChangedForTheFirstTime");
  }

  /**
   * Sets a new PIN. The default PIN is public, so it replaces a chosen PIN only if the user has
   * forgotten that one. `whenReplied` is called with whether the server has accepted the new PIN.
   */
  async setPincode(pin: string, isDefault = false, whenReplied?: WhenReplied): Promise<void> {
    const keep = whileSessionLasts((storedPincode: string) => {
      const isWanted = !isDefault || this.#isForgotten();
      if (!isWanted && !this.isPincodeMissing) return;
      const pin = { storedPincode, isPincodeMissing: false, hasBeenSet: !isDefault };
      const before = {
        storedPincode: this.storedPincode,
        isPincodeMissing: this.isPincodeMissing,
        hasBeenSet: this.#hasBeenSet,
      };
      const settle = this.#pins.add(pin, before);
      this.#forgottenPincode = undefined;
      this.#goTo(pin);
      if (!isWanted) {
        userStorage.sendFirstPinCode(storedPincode, (isSaved) => {
          // A refused default PIN stays, since the user has been told it.
          if (isSaved) settle(true);
        });
        return;
      }
      const { username, password } = dataModel.session.attributes;
      userStorage.sendPinCode(storedPincode, username, password, (isSaved) => {
        settle(isSaved);
        // None if a poll has returned the PIN meanwhile.
        const { shown } = this.#pins;
        if (shown) this.#goTo(shown);
        whenReplied?.(isSaved);
      });
    });
    keep(await digestPincode(pin));
  }

  #goTo({ storedPincode, isPincodeMissing, hasBeenSet }: KnownPin): void {
    this.#noteThatPinIsSet(hasBeenSet);
    this.#set({ storedPincode, isPincodeMissing });
  }

  /** Whether the stored PIN is the forgotten one. Another phone may have set a new PIN since. */
  #isForgotten(): boolean {
    return this.storedPincode !== undefined && this.storedPincode === this.#forgottenPincode;
  }

  /**
   * Takes over the PIN's digest from the user's record on the server. Without a digest the account
   * has no PIN, unless an older version has left one on this phone.
   */
  async setPinCodeFromServer(digest?: string): Promise<void> {
    const oldPin = this.getOldPincode();
    if (digest || !oldPin) removeOldPincode();
    this.#pins.clear();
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

  /**
   * Ends a prompt for a PIN that was never set, since nobody can answer it. The prompt is closed,
   * or the user is logged out. Somebody who has just logged in stays: they only left the app for a
   * moment before it was known that the account has no PIN.
   */
  #closeVainPrompt(): void {
    const prompt = blockingLayerPopupManager.find("askPincode");
    if (prompt?.options.oldPincodeRequest || this.navigatedFromLogin) prompt?.close();
    else if (prompt) this.#tellOfReset();
  }

  /**
   * Tells the user that they will be logged out, since the next login sets a PIN. If another phone
   * has set one before the message is closed, they stay logged in.
   */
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

  /** Sets the default PIN, and the default protection level unless the phone's own is to stay. */
  async restoreDefaults(isDefault: boolean, keepLevel = false): Promise<void> {
    await this.setPincode(defaultPin(), isDefault);
    this.setProtectionLevel(keepLevel ? this.#storedLevel() : this.defaultProtectionLevel);
  }

  /** Sets the default PIN, then calls `next` or opens the settings of the PIN. */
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
   * Returns the PIN that an older version stored on this phone for the user. It stays until another
   * PIN replaces it, since until then no other PIN opens the app.
   */
  getOldPincode(): string | undefined {
    const { pincode, username } = (load(oldPincodeKey) ?? {}) as Partial<OldPincode>;
    return sameText(username, dataModel.session.get("username")) ? pincode : undefined;
  }

  /**
   * Asks whether to reset the PIN. The prompt stays open below the question until the user is
   * logged out.
   */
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

  /** Logs the user out. The next login sets the default PIN. */
  resetPincode(): void {
    save("resetPincodeUserData", { username: dataModel.session.get("username") });
    removeOldPincode();
    location.hash = "#logout";
  }

  /**
   * Whether the user has reset a forgotten PIN and the home screen hasn't shown the new one yet.
   */
  isResetDue(username = dataModel.session.get("username")): boolean {
    const marker = load("resetPincodeUserData") as { username?: string } | undefined;
    return sameText(marker?.username, username);
  }

  /** Whether the user's PIN was reset before the login. Only the first call returns true. */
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
    // This may also run when the app starts at the login screen. Nobody is logged in then, and the
    // PIN of an older version has to stay.
    if (dataModel.session.get("logged")) removeOldPincode();
    this.#forgottenPincode = undefined;
    this.#pins.clear();
    this.#set({ storedPincode: undefined, isPincodeMissing: false });
  }
}

/** Whether the home screen's tutorial is open, and not only due. */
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

/**
 * Checks first whether there is an entry: this runs with many polls, and on a phone each removal
 * also calls the native shell.
 */
function removeOldPincode(): void {
  if (storage.get(oldPincodeKey) !== undefined) storage.remove(oldPincodeKey);
}

function coverPage(isCovered: boolean): void {
  document.documentElement.classList.toggle("is-covered", isCovered);
}

export const pincodeService = forSession(new PincodeService());
