import { codes } from "@/codes";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { ask } from "@/lib/messages";
import { mayLearn } from "@/modules/main/devices/adding/keys";
import { listPanels } from "@/modules/main/devices/panels";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import type { DeviceOptions } from "./device_page";
import { moveDevice, triedAgain } from "./move";

/** The choice of the hub or repeater that a device belongs to. */
export default class ConnectedToPanel extends ChoiceScreen<string, DeviceOptions> {
  #attempt: AbortController | undefined;
  readonly #panelId = String(this.options.model.get("PanelId") ?? "");

  constructor(options: DeviceOptions) {
    super(options);
    for (const source of [devicesManager, hubState]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  /** Only a disarmed and synchronized hub or repeater can remove or add a device. */
  override choices(): Choice<string>[] {
    return listPanels().map(({ state, isOffline, ...panel }) => ({
      ...panel,
      isDisabled:
        isOffline || state?.ArmType !== codes.armTypes.Disarmed || state.IsSynchronized !== true,
    }));
  }

  override chosen(): string {
    return this.#panelId;
  }

  override async choose(panelId: string): Promise<boolean> {
    const device = devicesManager.getDeviceByPkId(this.options.model.get("PkId"));
    if (!device || sameId(panelId, this.#panelId)) return false;
    const { title, message, buttonOk, buttonCancel } = texts.devicesSection.popups.deviceConnection;
    const isSure = await ask({ title, message, ok: buttonOk, cancel: buttonCancel });
    // The new hub learns the first device of this type that it finds, which may be another one. So
    // tags and key fobs need the PIN, as when they are added.
    const mayMove = isSure && (await mayLearn(device.get("Type") ?? 0));
    if (mayMove && !this.isRemoved) await moveDevice(device, panelId, this.#begin());
    return false;
  }

  /**
   * Ends the previous attempt. Its removal may still succeed late, and must not continue beside the
   * new attempt.
   */
  #begin(): AbortSignal {
    this.#attempt?.abort(triedAgain);
    const attempt = new AbortController();
    this.#attempt = attempt;
    this.whenRemoved(() => attempt.abort());
    return attempt.signal;
  }
}
