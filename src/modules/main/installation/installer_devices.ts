/*
 * Lists the hub's devices of the kinds that can be tested, and enables the one that was just
 * powered up. The service holds the hub's report of that device, and `#poweredUp` reads it anew at
 * each use, leaving out a device whose test this view has ended. A tap starts the signal test, and
 * its outcome and the cancel button both go through `#finish`. A test left open is ended when the
 * screen is shown or removed.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { deviceFace } from "@/common/device_face";
import {
  button,
  type Content,
  emptyList,
  listRow,
  progressBar,
  recordList,
} from "@/common/templates";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import type { ScreenOptions } from "@/lib/screen_router";
import { hubDevices } from "@/modules/main/devices/list/sections";
import { deviceSigns } from "@/modules/main/devices/list/signs";
import { keepScreenOn } from "@/platform/screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import type { Id } from "@/wire/reply";
import { testSignal } from "./signal_test";

/** The time for finding the device and putting its batteries back in, in milliseconds. */
const searchTime = 180_000;

/**
 * The devices that an installer can test. The hub reports the device whose batteries were just put
 * in, and only that one can be tapped.
 */
export default class InstallerDevices extends View<ScreenOptions> {
  /** The device whose test has ended, though the hub may still report it. */
  #finished: Id | undefined;
  /**
   * The powered-up device as last drawn. Comparing it with the current one saves a redraw at each
   * poll that changes nothing.
   */
  #shown: Device | undefined;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
    this.whenRemoved(keepScreenOn());
    // The message appears after three minutes without a power-up event. It doesn't end the search:
    // a later event still enables its device.
    const stopSearch = this.after(searchTime, () =>
      showMessage(texts.installationTool.popups.failedToFindExistingDevice),
    );
    this.listenTo(installationToolService, "devicePowerUp", () => {
      stopSearch();
      // This event comes with every poll.
      if (this.#poweredUp !== this.#shown) this.render();
    });
    // Forgets the finished device, so that it can be tested again once its batteries are put back
    // in. Otherwise `#poweredUp` would go on leaving it out.
    this.listenTo(installationToolService, "devicePowerDown", () => {
      this.#finished = undefined;
      this.render();
    });
  }

  /**
   * Ends a test that another phone has left unfinished, or this phone before the app was closed.
   */
  override onShow(): void {
    // If no test is running, a false or missing value becomes 0 or NaN, and both skip the call.
    const PkId = Number(installationToolService.isInInstallationProcess());
    if (PkId) installationToolService.endLeftTest({ PkId });
  }

  override onRemove(): void {
    // Undefined if this view has already finished the reported device, so that its test isn't
    // ended a second time.
    const device = this.#poweredUp;
    if (device && installationToolService.isInInstallationMode()) {
      installationToolService.endLeftTest(device);
    }
  }

  override template(): Markup {
    const { searchingForDevices, removeThenReinsert } = texts.installationTool;
    // Typed as unknown so that `includes` accepts any type string. The comparison itself stays
    // strict.
    const kinds: readonly unknown[] = installationToolService.getInstallationEnableDevices();
    const devices = hubDevices().filter((device) =>
      kinds.includes(getDeviceTypeString(device.get("Type"))),
    );
    if (!devices.length) {
      return html`${emptyList({ icon: "devices", title: texts.devicesSection.noDevicesFound })}`;
    }
    const poweredUp = this.#poweredUp;
    this.#shown = poweredUp;
    return html`<div class="stack">
      ${progressBar(searchingForDevices)}
      <p class="muted">${removeThenReinsert}</p>
      ${recordList(
        devices,
        ({ id }) => id,
        (device) => this.#row(device, device === poweredUp),
      )}
    </div>`;
  }

  #row(device: Device, isPoweredUp: boolean): Content {
    const { icon, name } = deviceFace(device);
    return listRow({
      key: device.id,
      picture: icon ?? nothing,
      title: name,
      signs: deviceSigns(device),
      disabled: !isPoweredUp,
      chevron: isPoweredUp,
      onTap: () => this.#test(device),
      after: isPoweredUp
        ? button(texts.installationTool.cancelButton, {
            kind: "quiet",
            onTap: () => this.#finish(device, false),
          })
        : nothing,
    });
  }

  /**
   * If the test of device 7 has ended and the hub still reports 7, this is undefined. Once the hub
   * reports 9, it is device 9.
   */
  get #poweredUp(): Device | undefined {
    const { LastPoweredUpDevicePkId: key } = installationToolService.getPanelInstallationInfo();
    return sameId(key, this.#finished) ? undefined : devicesManager.getDeviceByPkId(key);
  }

  #test(device: Device): void {
    void installationToolService.setDeviceCurrentlyInInstallationProcess(device);
    // Refusing the result and leaving the test count the same: the device stays out of the report.
    const giveUp = () => this.#finish(device, false);
    const accept = () => {
      // Has to come before the popup, which changes the address to the dashboard. If this screen
      // were removed first, `onRemove` would still find the device powered up and end its test as
      // one left unfinished.
      this.#finish(device, true);
      openPopup("installationToolDashboard", undefined, undefined, { preventClose: true });
    };
    testSignal(device, { accept, refuse: giveUp, leave: giveUp }, this.removal);
  }

  #finish(device: Device, isInReport: boolean): void {
    // Set before the request and the redraw, so the row is disabled at once, even while the hub
    // still reports the device.
    this.#finished = device.id;
    void installationToolService.completeDeviceInstallation(device, isInReport);
    if (!this.isRemoved) this.render();
  }
}
