import { nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { button } from "@/common/templates";
import { findText, getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { openPopup, type PopupHandle } from "@/lib/popups";
import { keepScreenOn } from "@/platform/screen";
import type { Device } from "@/services/devices/device";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { devicesManager } from "@/services/devices/devices_manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { longestLag } from "@/services/installation/standing";
import { reportAction } from "@/services/phone/analytics";
import { pollingPolicy } from "@/services/polling/polling_policy";
import { pollingRecord } from "@/services/polling/polling_record";
import type { Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { whileSessionLasts } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import type { Id, Reply } from "@/wire/reply";
import type { Part } from "./device_page";

/**
 * The button that tests how well the hub receives the device, so that the user can find a good
 * place for it.
 */
export const signalStrengthTest: Part = {
  show: ({ device, ended }) =>
    installationToolService.isPermittedForSignalStrengthTest()
      ? button(texts.installationTool.testSignalStrength, {
          kind: "secondary",
          onTap: () => test(device, ended),
        })
      : nothing,
};

export function isBeingTested(device: Device): boolean {
  const { PanelId, PkId } = device.attributes;
  const { SignalStrengthTestDevicePkId } =
    installationToolService.getPanelInstallationInfo(PanelId);
  return (
    installationToolService.isPermittedForInstallationMode() &&
    installationToolService.isInSignalStregnthTest(PanelId) &&
    sameId(SignalStrengthTestDevicePkId, PkId)
  );
}

const showToast = (text: string) => PubSubService.publish("openToast", text);

function test(device: Device, ended: AbortSignal): void {
  reportAction("devices_testSignalStrength");
  if (installationToolService.isInInstallationMode(device.get("PanelId"))) {
    showToast(texts.installationTool.toasts.installationInProgress);
  } else void new SignalTest(device, ended).start();
}

/**
 * One run of the test: the hub begins, waits until the device has its batteries back, measures, and
 * ends.
 */
class SignalTest extends Vent {
  readonly #device: Device;
  readonly #ended: AbortSignal;
  #popup: PopupHandle | undefined;
  readonly #letScreenOff = keepScreenOn();
  #isRunning = false;
  /** Whether polls may still be about a test that was on just before. */
  #isInDoubt = false;
  /** The device whose batteries were put in before this test, as long as polls name it. */
  #poweredBefore: Id | null | undefined;

  constructor(device: Device, ended: AbortSignal) {
    super();
    this.#device = device;
    this.#ended = ended;
  }

  get #report() {
    return installationToolService.getPanelInstallationInfo(this.#device.get("PanelId"));
  }

  async start(): Promise<void> {
    this.#poweredBefore = this.#report.LastPoweredUpDevicePkId;
    this.listenToOnce(installationToolService, "devicePowerDown", () => {
      this.#poweredBefore = undefined;
    });
    this.listenToOnce(installationToolService, "deviceSignalStrengthStarted", this.#search);
    this.listenToOnce(installationToolService, "signalStrengthTestFailed", tellFailure);
    await installationToolService.startSignalStrength(this.#device);
    if (!this.#isRunning) this.#stopFollowing();
    // The user has left the page meanwhile, or the PIN prompt covers it.
    else if (this.#ended.aborted || pincodeService.pincodePopupNotShowCancel) this.#finish();
  }

  #search(followsAnother: boolean): void {
    const type = this.#device.get("Type");
    this.#isRunning = true;
    this.#ended.addEventListener("abort", this.#finish);
    this.listenTo(installationToolService, "devicePowerUp", this.#takePowerUp);
    if (followsAnother) this.#outwaitPreviousTest();
    else this.listenToOnce(installationToolService, "endSignalStrengthTest", this.#tellEnd);
    this.#popup = openPopup("addNewDevicePopup", undefined, this.#finish, {
      deviceTypeName: getDeviceTypeString(type as never) ?? "",
      deviceClass: getDeviceIcon(type),
      leave: this.#finish,
    });
  }

  /**
   * Doesn't take the end of the previous test for the end of this one, even if it is reported late.
   */
  #outwaitPreviousTest(): void {
    this.#isInDoubt = true;
    const sureAt = Date.now() + longestLag;
    const { pollingModel } = pollingRecord;
    this.listenTo(pollingModel, "sync", () => {
      if (!pollingRecord.isThisPollNewerThan(sureAt)) return;
      this.#isInDoubt = false;
      this.stopListening(pollingModel);
      this.listenToOnce(installationToolService, "endSignalStrengthTest", this.#tellEnd);
      if (!this.#report.IsInSignalStrengthTest) this.#tellEnd(false);
    });
  }

  /**
   * Called with each poll that names a device whose batteries were put in, maybe for the previous
   * test.
   */
  #takePowerUp(key: Id): void {
    const isOurs = sameId(this.#report.SignalStrengthTestDevicePkId, this.#device.id);
    if (this.#isInDoubt && (!isOurs || sameId(key, this.#poweredBefore))) return;
    this.stopListening(installationToolService, "devicePowerUp");
    this.#measure(key);
  }

  #measure(key: Id): void {
    this.#popup?.close();
    if (sameId(key, this.#device.id)) {
      this.#popup = openPopup("signalStrengthTestPopup", this.#finish, undefined, {
        signalStrengthTest: true,
        device: this.#device,
        noBinding: true,
        leave: this.#finish,
      });
      return;
    }
    const deviceName = devicesManager.getDeviceByPkId(key)?.get("Name") ?? "";
    const path = ["installationTool", "toasts", "signalStrengthError"] as const;
    showToast(getText([...path, "batteriesInsertedInWrongDevice"], { deviceName }));
    this.#finish();
  }

  /** Called when the hub has ended the test by itself. */
  #tellEnd(isTimeUp: boolean): void {
    this.#stop();
    if (isTimeUp) showMessage(texts.installationTool.popups.endSignalStrengthTestPopup);
  }

  /** Tells the hub to end the test. Does nothing after a logout or a switch to another hub. */
  readonly #complete = whileSessionLasts(
    () => void installationToolService.completeDeviceInstallation(this.#device, false),
  );

  readonly #finish = (): void => {
    if (!this.#isRunning) return;
    this.#stop();
    this.#complete();
  };

  #stop(): void {
    this.#isRunning = false;
    this.#ended.removeEventListener("abort", this.#finish);
    this.#stopFollowing();
    this.#popup?.close();
    pollingPolicy.setNormalMode();
  }

  #stopFollowing(): void {
    this.stopListening();
    this.#letScreenOff();
  }
}

function tellFailure(name: string | undefined, refusal: Outcome<Reply>): void {
  const text = findText(["installationTool", "toasts", "signalStrengthError", name ?? ""]);
  if (text) showToast(text);
  else tellUnexplained(refusal);
}
