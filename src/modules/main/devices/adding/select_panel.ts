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
  /** For the settings of the Z-Wave network. */
  setZwaveAction?: boolean;
}

const { TagReader, TagReaderKeypad } = codes.deviceTypes;

/** The hub or one of its repeaters: which is to take a new device, or to work on its network. */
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
      // Without its state nobody knows how to reach a repeater.
      isDisabled: isOffline || !state || !this.#canTake(panel.value),
    }));
  }

  override chosen(): undefined {
    return undefined;
  }

  override choose(PanelId: string): void {
    const { deviceType, setZwaveAction } = this.options;
    // What was chosen for a device that was given up would be added here.
    newDeviceChoices.clear();
    newDeviceChoices.set({ PanelId, ...(!setZwaveAction && { deviceType }) });
    if (setZwaveAction) setTempData({ ...getTmpData(), PanelId });
  }

  /** After a reload the page that asked for the choice isn't there to go back to. */
  override next(): string | undefined {
    const { deviceType = "", setZwaveAction } = this.options;
    const asker = setZwaveAction ? "settings/zwave" : "controls/add";
    const isThere = navigationState.getRouteHistoryStack().some((page) => page.startsWith(asker));
    return addingOf(deviceType).first?.address ?? (isThere ? undefined : `#${asker}`);
  }

  /** Tags are held against a reader, and Z-Wave devices need a controller. */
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
