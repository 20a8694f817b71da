/*
 * Adds a trigger switch and four voltage thresholds to the form of a module's input. The draft
 * starts from the values that the module reported, shortened to one decimal, and keeps what the
 * user types as text. Once one of them is edited, the whole set is checked, converted into
 * parameters and sent to the module, and then saved as the app's own record. Without edits, both
 * the check and the save succeed at once.
 */
import { html } from "lit-html";
import { mapObject } from "underscore";
import { type Content, field, sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { isDone } from "@/services/requests/refusal_table";
import {
  convertInputConfigurationValue,
  getInputParameters,
  type InputConfiguration,
  InputConfigurationsKeys as keys,
  type MimoInput,
  readThreshold,
  validateGenericInputConfigurations,
} from "@/services/smart_home/zwave/mimo_inputs";
import { type EndpointFields, EndpointForm } from "./endpoint_form";

/**
 * The thresholds stay text while they are edited, so that half-typed numbers such as "12." survive
 * a redraw.
 */
interface InputFields extends EndpointFields {
  /** The thresholds as they were typed, and the trigger as a boolean. */
  values: InputConfiguration;
}

/** In the order in which they are shown and sent. */
const thresholds = [
  { key: keys.UPPER_THRESHOLD_LOW, label: "upperThresholdLow" },
  { key: keys.UPPER_THRESHOLD_HIGH, label: "upperThresholdHigh" },
  { key: keys.LOWER_THRESHOLD_LOW, label: "lowerThresholdLow" },
  { key: keys.LOWER_THRESHOLD_HIGH, label: "lowerThresholdHigh" },
] as const;

/** An input of a module, with the range of voltages in which it triggers. */
export default class MimoGeneralInput extends EndpointForm<InputFields> {
  override title() {
    return { label: texts.mimo.inAssignment, icon: "mimo-input" } as const;
  }

  override read(): InputFields {
    const reported = this.#module?.getInputConfigurationsValues(this.#input) ?? {};
    // Pairs of key and text, which become an object below. A threshold that wasn't reported is
    // shown as an empty field.
    const shown = thresholds.map(({ key }) => [key, toOneDecimal(reported[key])]);
    return {
      ...this.reported,
      values: {
        ...Object.fromEntries(shown),
        [keys.INPUT_TRIGGER_SELECTION]: Boolean(reported[keys.INPUT_TRIGGER_SELECTION] ?? true),
      },
    };
  }

  override rest(): Content {
    const { toggleTitle, toggleSubtitle, toggleOffSubtitle, inputRangeTitle } = texts.mimo;
    const isOn = Boolean(this.#values[keys.INPUT_TRIGGER_SELECTION]);
    // The switch and the fields write to the same object of values, so changing only the switch
    // also makes the thresholds subject to the check.
    const onChange = (isInside: boolean) => this.#set(keys.INPUT_TRIGGER_SELECTION, isInside);
    return html`${settingRows([
      {
        label: toggleTitle,
        note: isOn ? toggleSubtitle : toggleOffSubtitle,
        flag: { isOn, onChange },
      },
    ])}
      <div>
        ${sectionHeader(inputRangeTitle)}
        <div class="cards">
          ${thresholds.map(({ key, label }) =>
            field({
              name: label,
              label: texts.mimo[label],
              value: String(this.#values[key]),
              inputMode: "decimal",
              class: "js-threshold",
              onInput: (text) => this.#set(key, text),
            }),
          )}
        </div>
      </div>`;
  }

  override events() {
    // The browser fires "change" when the user is done with a field, so the warning doesn't come
    // while a number is half typed. It only informs: the text is already in the draft, and
    // checkRest decides whether it can be saved.
    return { "change .js-threshold": warnOfValue };
  }

  override checkRest(): boolean {
    const values = this.#edits;
    if (!values) return true;
    const { mimoInputInvalidThresholds, mimoInputInvalidValue } = texts.devicesSection.popups;
    // Tells an unreadable threshold from readable ones that don't fit together, since each case
    // has its own message.
    const isComplete = thresholds.every(({ key }) => !Number.isNaN(readThreshold(values[key])));
    if (isComplete && validateGenericInputConfigurations(values)) return true;
    showMessage(isComplete ? mimoInputInvalidThresholds : mimoInputInvalidValue);
    return false;
  }

  override async saveRest(): Promise<boolean> {
    const values = this.#edits;
    if (!values) return true;
    const module = this.#module;
    if (!module) return false;
    // The trigger comes first, then the thresholds in the order of their list. Each becomes one
    // parameter.
    const order = [keys.INPUT_TRIGGER_SELECTION, ...thresholds.map(({ key }) => key)];
    const parameters = order.map((key) =>
      convertInputConfigurationValue(this.#input, key, values[key] ?? ""),
    );
    // The module has to accept the parameters before the values are saved. A refusal at either
    // step ends the save and leaves the edits in the draft.
    if (!isDone(await module.setMimoConfigurations(parameters), {})) return false;
    if (!isDone(await module.saveInputConfigurationValues(this.#input, values), {})) return false;
    this.draft.keep({ values });
    // Asks the module for its parameters again without waiting, so the save doesn't depend on the
    // answer.
    void module.getInputConfigurations(getInputParameters(this.#input));
    return true;
  }

  get #input(): MimoInput {
    // Any Id other than 2 counts as the first input.
    return this.endpoint.get("Id") === 2 ? 2 : 1;
  }

  get #module(): ZwaveMimo | undefined {
    const module = devicesManager.getDeviceByPkId(this.endpoint.get("ParentDeviceId"));
    return module instanceof ZwaveMimo ? module : undefined;
  }

  /**
   * The thresholds if they were changed. Others aren't checked or saved, since those of a new module
   * wouldn't pass the check.
   */
  get #edits(): InputConfiguration | undefined {
    // Each edit stores the complete set of values, so either all of them are here or none.
    const { values } = this.draft.edits;
    if (!values) return undefined;
    // Only the texts get a decimal point in place of a comma. The trigger is a boolean and passes
    // unchanged.
    return mapObject(values, (value) =>
      typeof value === "string" ? withPoint(value) : value,
    ) as InputConfiguration;
  }

  get #values(): InputConfiguration {
    return this.draft.value.values;
  }

  #set(key: keyof InputConfiguration, value: boolean | string): void {
    // Copies the values instead of altering them in place, since the same object may still be the
    // draft's starting value.
    this.draft.change({ values: { ...this.#values, [key]: value } });
  }
}

/** 1.488 as "1.4" */
function toOneDecimal(value: InputConfiguration[keyof InputConfiguration]): string {
  // Cuts and doesn't round, so 1.96 becomes "1.9". A missing value becomes empty text.
  return /^\d*(\.\d)?/.exec(String(value ?? ""))?.[0] ?? "";
}

/** The keypad of many phones has only a comma for decimals. */
const withPoint = (text: string) => text.replace(",", ".");

function warnOfValue({ target }: Event): void {
  const value = withPoint((target as HTMLInputElement).value);
  // One or two digits with at most one decimal, up to 16: "7", "12,5" and "16.0" pass, while
  // "16.1", "7.25" and empty text don't.
  const isGood = /^\d{1,2}(\.\d)?$/.test(value) && Number(value) <= 16;
  if (!isGood) showMessage(texts.devicesSection.popups.mimoInputInvalidValue);
}
