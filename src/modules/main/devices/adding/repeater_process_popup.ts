import { PubSubService } from "@/base/bus";
import type { PopupViewOptions } from "@/common/popups/popup";
import { icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { hubState } from "@/services/hub/panel_state";
import type { SyncMessage } from "@/services/hub/synchronization/steps";
import type { Id } from "@/wire/reply";
import { type ProcessContent, ProcessPopup } from "./process_popup";

declare module "@/base/bus" {
  interface Topics {
    "RepeaterProcessPopup:cancel": undefined;
  }
}

type SyncStatus = SyncMessage["status"];

interface RepeaterOptions extends PopupViewOptions {
  processName: "addRepeater" | "removeRepeater";
  /** The id that the repeater has as a hub of its own. */
  panelId: Id | undefined;
  /** The last step that was reported before the popup opened. */
  status?: SyncStatus;
}

/** The percentage that is shown when a step begins. */
const progress: Readonly<Record<string, number>> = {
  TimeZone: 20,
  Users: 40,
  Configurations: 60,
  Tags: 80,
  Finalization: 100,
};

/** Shown while a repeater is removed, or is added and takes over the hub's configuration. */
export default class RepeaterProcessPopup extends ProcessPopup<RepeaterOptions> {
  #step: string | undefined;
  #percentage: number | undefined;
  #isUpdating = false;

  constructor(options: RepeaterOptions) {
    super(options);
    if (options.status) this.#take(options.status);
    this.subscribe("PanelsSynchronizationService:newSyncStatus", (message) => {
      if (!this.#isAbout(message)) return;
      this.#take(message.status);
      this.render();
    });
  }

  override content(): ProcessContent {
    const popups = texts.devicesSection.popups;
    const title = getText("SmartRepeater");
    const picture = icon("icon-ic_repeater");
    if (this.options.processName === "removeRepeater") {
      return { title, icon: picture, bar: { label: popups.deletingRepeater }, buttons: [] };
    }
    const percentage = this.#percentage;
    const waiting = this.#isUpdating ? popups.updatingSoftware : popups.checkingSoftware;
    const label =
      percentage === undefined
        ? waiting
        : getText(["devicesSection", "popups", "downloadingConfiguration"], {
            progressValue: `${percentage}%`,
          });
    const step = percentage === undefined ? 1 : 2;
    return {
      step: `${step} / 2`,
      title,
      note: popups.stepsTextRemark,
      icon: picture,
      bar: { label, percentage },
    };
  }

  override cancel(event: Event): void {
    PubSubService.publish("RepeaterProcessPopup:cancel");
    super.cancel(event);
  }

  /**
   * Whether the message is about this repeater. Its software update is reported as the hub's while
   * the repeater has no steps of its own.
   */
  #isAbout({ status, allStatuses }: SyncMessage): boolean {
    const { panelId } = this.options;
    if (sameId(status.panelId, panelId)) return true;
    return (
      sameId(status.panelId, hubState.get("PanelId")) &&
      status.synchronizationType === "Firmware" &&
      !allStatuses.some((all) => sameId(all.panelId, panelId))
    );
  }

  #take({ synchronizationType: step }: SyncStatus): void {
    this.#isUpdating ||= this.#step === undefined && step === "Firmware";
    this.#step = step;
    this.#percentage = progress[step] ?? this.#percentage;
  }
}
