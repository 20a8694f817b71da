import { mapObject } from "underscore";
import {
  extendAdditionalData,
  saveAdditionalData,
} from "@/services/devices/device_update_additional_data";
import { isAccepted, type PostOptions } from "@/services/requests/sync";
import { readConfigurationReport } from "@/services/smart_home/zwave/configuration_report";
import {
  convertConfigurationReportValues,
  getInputParameters,
  type InputConfiguration,
  type MimoInput,
} from "@/services/smart_home/zwave/mimo_inputs";
import {
  type ConfigurationParameter,
  commandTimeout,
  getConfigurations,
  setConfigurations,
} from "@/services/smart_home/zwave/requests";
import type { AdditionalData } from "@/wire/devices";
import { ZwaveDevice } from "./zwave_device";

/** The `Id` of the endpoint for each role of a smoke cannon. */
export type SmokeCannonEndpoints = NonNullable<
  AdditionalData["smokeCannonEndpointsConfigurations"]
>;

const defaultEndpoints: SmokeCannonEndpoints = { liquid: 1, error: 2, arm: 3, fire: 4 };
const reportedParameters = 10;
const closed = 0;

/** A module with inputs and relay outputs, each of which is a device of its own. */
export class ZwaveMimo extends ZwaveDevice {
  override initialize(): void {
    super.initialize();
    this.set({ enabledForRules: false });
    this.clearMultiChannelSupportedClass();
  }

  override doSideWork(isNew: boolean): void {
    if (!isNew) return;
    if (!this.isInputsConfigurationsReportAvailable()) void this.#readInputs();
    if (!this.getDeviceAdditionalData().isFirstTimeSetOutputConfigurationsValues) {
      void this.intializeOutputConfigurations();
    }
  }

  isInputsConfigurationsReportAvailable(): boolean {
    return readConfigurationReport(this).length === reportedParameters;
  }

  async #readInputs(): Promise<void> {
    const outcome = await this.getInputConfigurations(getInputParameters(1));
    if (isAccepted(outcome)) void this.getInputConfigurations(getInputParameters(2));
  }

  /**
   * Sets the module's outputs up, once in its life: a note on the server records that it was done.
   */
  async intializeOutputConfigurations(): Promise<void> {
    const parameters = [1, 2].map((parameterNumber) => ({
      parameterNumber,
      size: 1,
      configurationValue: [closed],
    }));
    if (!isAccepted(await this.setMimoConfigurations(parameters))) return;
    extendAdditionalData(this, { isFirstTimeSetOutputConfigurationsValues: true });
  }

  setMimoConfigurations(parameters: ConfigurationParameter[], options?: PostOptions) {
    return setConfigurations(this, parameters, { timeout: commandTimeout, ...options });
  }

  /** Asks the module to report these parameters. */
  getInputConfigurations(parameterNumbers: number[], options?: PostOptions) {
    return getConfigurations(this, parameterNumbers, { timeout: commandTimeout, ...options });
  }

  /** Returns an input's settings as the user saved them, otherwise as the module reported them. */
  getInputConfigurationsValues(input: MimoInput): InputConfiguration | undefined {
    const { inputsConfigurationsValues } = this.getDeviceAdditionalData();
    return inputsConfigurationsValues?.[input] ?? convertConfigurationReportValues(this, input);
  }

  saveInputConfigurationValues(input: MimoInput, values: InputConfiguration) {
    const notes = this.getDeviceAdditionalData();
    return saveAdditionalData(this, {
      ...notes,
      inputsConfigurationsValues: {
        ...notes.inputsConfigurationsValues,
        [input]: values as Record<string, boolean | number | string>,
      },
    });
  }

  /** Whether the module controls a smoke cannon. */
  isSmokeCannon(): boolean {
    return this.getDeviceAdditionalData().isSmokeCannon ?? false;
  }

  getSmokeCannonEndpointsConfigurations(): SmokeCannonEndpoints {
    const { smokeCannonEndpointsConfigurations } = this.getDeviceAdditionalData();
    // Notes may hold the ids as texts.
    return mapObject(smokeCannonEndpointsConfigurations ?? defaultEndpoints, Number);
  }

  /** Whether the smoke cannon's two inputs, and its two outputs, are different endpoints. */
  validateSmokeCannonEndpointsConfigurations(): boolean {
    const { liquid, error, arm, fire } = this.getSmokeCannonEndpointsConfigurations();
    return liquid !== error && arm !== fire;
  }
}
