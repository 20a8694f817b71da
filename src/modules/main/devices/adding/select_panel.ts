import { codes } from "@/codes";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { ScreenOptions } from "@/lib/screen_router";
import { listPanels } from "@/modules/main/devices/panels";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { getTmpData, setTempData } from "@/services/settings/zwave_network";
import { isZwaveKind } from "./kind_groups";
import { addingOf } from "./kinds";

interface PanelOptions extends ScreenOptions {
  /** The kind of the device that is to be added, by its name. */
  deviceType?: string;
  /** Whether the choice is for the settings of the Z-Wave network, and not for a new device. */
  setZwaveAction?: boolean;
}

const { TagReader, TagReaderKeypad } = codes.deviceTypes;

/**
 * The choice of the hub or repeater that gets a new device, or whose Z-Wave network is to be
 * changed.
 */
export default class SelectPanel extends ChoiceScreen<string, PanelOptions> {
  constructor(options: PanelOptions) {
    super(options);
    for (const source of [devicesManager, hubState, panelSettings]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override intro() {
    return texts.devicesSection.selectPanelSubTitle;
  }

  override choices(): Choice<string>[] {
    return listPanels().map(({ state, isOffline, ...panel }) => ({
      ...panel,
      // A repeater's id is part of its state. Without that, no request can be sent to the repeater.
      isDisabled: isOffline || !state || !this.#canTake(panel.value),
    }));
  }

  override chosen(): undefined {
    return undefined;
  }

  override choose(PanelId: string): void {
    const { deviceType, setZwaveAction } = this.options;
    // Choices that were made for another device, which wasn't added, must not be used for this one.
    newDeviceChoices.clear();
    newDeviceChoices.set({ PanelId, ...(!setZwaveAction && { deviceType }) });
    if (setZwaveAction) setTempData({ ...getTmpData(), PanelId });
  }

  /**
   * Returns the address of the kind's next step, if there is one. Otherwise the user goes back to
   * the page that asked for the choice: `undefined` leads back, but after a reload that page isn't
   * in the history, so its address is returned.
   */
  override next(): string | undefined {
    const { deviceType = "", setZwaveAction } = this.options;
    const asker = setZwaveAction ? "settings/zwave" : "controls/add";
    const isThere = navigationState.getRouteHistoryStack().some((page) => page.startsWith(asker));
    return addingOf(deviceType).first?.address ?? (isThere ? undefined : `#${asker}`);
  }

  /**
   * Whether the hub or repeater can add the device. Tags need a reader there, and Z-Wave devices a
   * controller.
   */
  #canTake(panelId: string): boolean {
    const { deviceType } = this.options;
    if (deviceType === "Tag") {
      return devicesManager
        .getExistingDeviceCodesPanelIds([TagReader, TagReaderKeypad])
        .some((id) => sameId(id, panelId));
    }
    return !isZwaveKind(deviceType) || devicesManager.isPanelHaveZwaveController(panelId);
  }
}
