/*
 * Keeps the capabilities that the hub reports as attributes of a model, with the type code as the
 * key, and answers one yes-or-no question per feature from them. A hub's entries last until that
 * hub ends.
 */
import { attemptEach } from "@/base/attempt";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { forHub } from "@/services/session/lifetime";
import type { PanelCapability } from "@/wire/hubs";

const {
  exitDelayEnable,
  Qb7AccessCodeSupport,
  StartAllSirensDimmerTriggerMIMOPowerStripTapSupport,
  PanelVersion4_7FeaturesSupport,
  PanelVersion5_2FeaturesSupport,
} = codes.panelCapabilities;

/** The features that the hub's software supports, by their type codes. */
class PanelCapabilitiesService extends Model<Record<number, boolean>> {
  updateData(list?: PanelCapability[]): void {
    // Without a list, what is known so far stays.
    if (!list) return;
    // For example, `{ type: 16, value: true }` becomes the attribute `16: true`.
    this.set(Object.fromEntries(attemptEach(list, ({ type, value }) => [type, value])));
  }

  isExitDelayEnable = () => this.#has(exitDelayEnable);
  isQB7AccessCodeSupport = () => this.#has(Qb7AccessCodeSupport);
  isStartAllSirensDimmerTriggerMIMOPowerStripSupport = () =>
    this.#has(StartAllSirensDimmerTriggerMIMOPowerStripTapSupport);
  isPanelVersion4_7FeaturesSupported = () => this.#has(PanelVersion4_7FeaturesSupport);
  isPanelVersion5_2FeaturesSupported = () => this.#has(PanelVersion5_2FeaturesSupport);

  /**
   * A type that the hub hasn't reported counts as unsupported, so callers get `false` before the
   * first list, too.
   */
  #has(type: number): boolean {
    return this.attributes[type] ?? false;
  }
}

export const panelCapabilitiesService = forHub(new PanelCapabilitiesService());
