import { PubSubService } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { ServiceModeInfo } from "@/wire/hubs";
import { followServiceMode, type ServiceRequest } from "./follow";

/**
 * The pages about the mode. Polls lead on only from these: elsewhere the user may need "Disarm", or
 * have unsaved edits.
 */
const pages = ["#startServiceMode", "#serviceMode"];

/** The hub's service mode, in which it sends no tamper messages. */
class ServiceMode extends Model<{ held: ServiceModeInfo }> {
  readonly #asked = new Set<ServiceRequest>();
  #lastEndTime = "";

  clearData(): void {
    this.#asked.clear();
    this.#lastEndTime = "";
  }

  isOn = () => Boolean(this.get("held")?.isServiceMode);

  /** Returns the time of day when the mode ends, by the hub's clock. */
  getEndTime(): string {
    const end = this.get("held")?.serviceModeEndTime;
    if (end) {
      this.#lastEndTime = getFormattedDateTimeByPattern(end, codes.dateTimePatternTypes.timeOnly);
    }
    return this.#lastEndTime;
  }

  /**
   * Sends a request. Later polls show its result, also if the answer got lost: the hub may have
   * accepted the request all the same.
   */
  async setServiceMode(request: ServiceRequest) {
    this.#asked.add(request);
    const outcome = await post(`Panels/ServiceMode${request}`, numericHubAccountFields());
    const isRefused = outcome.kind === "reply" && outcome.reply.Response !== codes.errors.OK;
    if (isRefused) this.#asked.delete(request);
    return outcome;
  }

  updateServiceMode(news: ServiceModeInfo): void {
    const { ArmType, IsPanelOffline } = panelsSynchronizationService.attributes;
    const { toast, goTo, fulfilled } = followServiceMode({
      held: this.get("held"),
      news,
      asked: this.#asked,
      isDisarmedOnline: ArmType === codes.armTypes.Disarmed && !IsPanelOffline,
      isShown: location.hash === "#serviceMode",
    });
    for (const request of fulfilled ?? []) this.#asked.delete(request);
    this.set({ held: news });
    if (goTo && pages.includes(location.hash)) location.hash = goTo;
    if (toast) PubSubService.publish("openToast", texts.serviceMode.toasts[toast]);
  }
}

export const serviceMode = forHub(new ServiceMode());
