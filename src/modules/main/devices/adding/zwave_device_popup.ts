/*
 * Turns reports from the polls into a progress bar. `#follow` and the event for a finished network
 * update write to `viewModel`, and `content` reads the state from there. The `zwaveAction` option
 * doesn't change the bar, only its label and the texts around it, which `#texts` picks.
 */
import { codes } from "@/codes";
import type { PopupViewOptions } from "@/common/popups/popup";
import { button, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import type { ProcessProgress } from "@/wire/polling";
import { type ProcessContent, ProcessPopup } from "./process_popup";

export interface ZwaveOptions extends PopupViewOptions {
  /** A code of `zWaveActivities`; none while the hub's controller joins another network. */
  zwaveAction?: number;
}

const { networkUpdate } = codes.zWaveActivities;

/** Shows the progress of the hub's Z-Wave controller, as reported by the polls. */
export default class ZwaveDevicePopup extends ProcessPopup<ZwaveOptions> {
  constructor(options: ZwaveOptions) {
    super(options);
    this.listenTo(appState, "processProgressUpdated", this.#follow);
    // The other activities don't listen for this event, so nothing here sets `isDone` for them.
    if (options.zwaveAction !== networkUpdate) return;
    this.subscribe("ZWaveNetworkUpdateDone", () => this.viewModel.set({ isDone: true }));
  }

  override content(): ProcessContent {
    // Before the first report the bar stands at 0%. Once `isDone` is set, it is full and the label
    // says "Done", even if the last report was 90.
    const { isDone, percentage = 0 } = this.viewModel.attributes;
    // The label belongs to the bar; the other texts are spread into the content as they are.
    const { label, ...content } = this.#texts();
    return {
      icon: icon("icon-ic_other_zwave"),
      isStill: isDone,
      bar: {
        label: `${label} ${isDone ? "Done" : `${percentage}%`}`,
        percentage: isDone ? 100 : percentage,
      },
      ...content,
    };
  }

  #texts(): Pick<ProcessContent, "step" | "title" | "buttons"> & { label: string } {
    const { zwaveAction } = this.options;
    if (zwaveAction === networkUpdate) {
      const { title, progressText, button: ok } = texts.popupZWaveNetworkUpdate;
      return { title, label: progressText, buttons: [button(ok, { class: "js-cancel" })] };
    }
    // Compared with `undefined` on purpose: a code of 0 would still be an activity and get the
    // texts below.
    if (zwaveAction === undefined) {
      const productName = runtimeService.get("productName") ?? "";
      return {
        title: markup(["popupZWaveController", "progressText"], { productName }),
        label: texts.devicesSection.joinExistingNetwork,
      };
    }
    return {
      step: markup(["devicesSection", "popups", "Step2"]),
      title: markup(["devicesSection", "popups", "zWaveDevicePopupAgainTitle"]),
      label: texts.devicesSection.popups.zWazeLooking,
    };
  }

  #follow({ processPercentage }: ProcessProgress): void {
    this.viewModel.set({ percentage: processPercentage });
  }
}
