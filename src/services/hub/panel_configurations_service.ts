import { attemptEach } from "@/base/attempt";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { errorManager } from "@/services/requests/error_manager";
import { forHub } from "@/services/session/lifetime";
import type { PanelConfiguration } from "@/wire/hubs";

const { exitDelayEnableType, exitDelayTime, qb7AccessCode } = codes.panelConfiguration;

interface Configurations {
  [exitDelayEnableType]: boolean;
  /**
   * In seconds. The app sends the number as a text when the user changes it, and the server may
   * return it as one.
   */
  [exitDelayTime]: number | string;
  [qb7AccessCode]: string;
}

/** The hub's exit delay and the access code of its keypads, by their type codes. */
class PanelConfigurationsService extends Model<Configurations> {
  /** The last list that a poll has returned. Polls without a new one pass it again. */
  #list: PanelConfiguration[] | undefined;

  start(): void {
    errorManager.useAccessCodeLength(() => this.getAccessCodeLength());
  }

  updateData(items?: PanelConfiguration[]): void {
    if (!items || items === this.#list) return;
    this.#list = items;
    this.set(Object.fromEntries(attemptEach(items, ({ type, value }) => [type, value])));
  }

  clearData(): void {
    this.#list = undefined;
  }

  isExitDelayEnable = () => this.attributes[exitDelayEnableType] ?? false;
  getAccessCode = () => this.attributes[qb7AccessCode] ?? undefined;
  getAccessCodeLength = () => this.getAccessCode()?.length;
  /** Returns 0 if the hub has no codes, and `undefined` until it has reported its settings. */
  getPasscodeLength = () => this.getAccessCodeLength() ?? (this.#list ? 0 : undefined);
  getDefaultCode = () => "0".repeat(this.getAccessCodeLength() ?? 0);

  getExitDelayTime(): number | undefined {
    const seconds = this.attributes[exitDelayTime];
    return seconds == null ? undefined : Number(seconds);
  }

  setEnableExitDelay(isEnabled: boolean): void {
    this.set({ [exitDelayEnableType]: isEnabled });
  }

  setExitDelayTime(seconds: number): void {
    this.set({ [exitDelayTime]: seconds });
  }

  setAccessCodeLength(code: string | undefined): void {
    this.set({ [qb7AccessCode]: code });
  }
}

export const panelConfigurationsService = forHub(new PanelConfigurationsService());
