import { codes } from "@/codes";
import { wait } from "@/lib/wait";
import { getAttributeValue, setAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { type HubOutcome, runOnHub } from "@/services/hub/hub_process";
import { errorManager } from "@/services/requests/error_manager";
import { isAccepted, type Outcome, type PostOptions } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { isZXT120MinimumLearningCompleted } from "@/services/smart_home/thermostat/infrared_extender";
import {
  requestDeviceConfigurationGet,
  requestDeviceConfigurationSet,
} from "@/services/smart_home/zwave/requests";
import type { CommandReply } from "@/wire/reply";

const { irZXT120ConfigurationMethodCodes, irZXT120ParameterConfigurationValues } = codes;
const { learnedStorageStatus, learningStorageLocation, setCode } = codes.irZXT120Parameters;

const reportTime = 30_000;
const learningTime = 10_000;
const settlingTime = 5_000;

/** Errors for which the screens show messages of their own. */
const untold: PostOptions = { doNotThrowErrorIn: [undefined, codes.errors.UnkownError] };

const reported = (device: Device) => ({
  parameter: getAttributeValue(device, "CONFIGURATION_ParameterNumber"),
  value: getAttributeValue(device, "CONFIGURATION_ConfigurationValue"),
});

/**
 * Removes the last report, so that an older one of the same parameter isn't taken for the answer.
 */
const forgetReport = (device: Device) =>
  setAttributeValue(device, "CONFIGURATION_ParameterNumber", "-1");

interface Question {
  /** Finds the extender anew each time, since polls may replace its model. */
  find(): Device;
  parameter: string;
  /** The value that the answer must have. Without it any value will do. */
  expected?: string;
  /** A request that has to succeed before the question is sent. */
  first?(): Promise<Outcome<CommandReply>>;
  ended: AbortSignal;
}

/** Asks the extender for a parameter, and waits for the poll that returns it. */
function askFor(question: Question): Promise<HubOutcome<string>> {
  const { find, expected, ended } = question;
  const before = reported(find()).value;
  return withSpinner(async () => {
    const outcome = await followAnswer(question);
    if (outcome.kind !== "done" || expected !== undefined || outcome.found !== before) {
      return outcome;
    }
    // Whenever anything about the device changes, polls also return its last report again. An
    // unchanged value may be such an old one, so a new report gets some time to follow.
    await wait(settlingTime);
    return ended.aborted
      ? { kind: "left" }
      : { ...outcome, found: reported(find()).value ?? before };
  });
}

function followAnswer({ find, parameter, expected, first, ended }: Question) {
  forgetReport(find());
  return runOnHub({
    async send() {
      const outcome = await first?.();
      if (outcome && !isAccepted(outcome)) return outcome;
      forgetReport(find());
      return requestDeviceConfigurationGet(find(), parameter, untold);
    },
    find() {
      const { parameter: told, value } = reported(find());
      const isAnswer = told === parameter && (expected === undefined || value === expected);
      return isAnswer ? value : undefined;
    },
    patience: reportTime,
    ended,
  });
}

/** Which commands the extender has learned. */
export const readLearned = (find: () => Device, ended: AbortSignal) =>
  askFor({ find, parameter: learnedStorageStatus, ended });

/** Returns which commands the extender has learned, if that is what it reported last. */
export function getLearned(device: Device): string | undefined {
  const { parameter, value } = reported(device);
  return parameter === learnedStorageStatus ? value || undefined : undefined;
}

/** Sends the extender the code of the air conditioner's maker, and reads the code back. */
export const writeCode = (find: () => Device, code: string, ended: AbortSignal) =>
  askFor({
    find,
    parameter: setCode,
    expected: code,
    first: () =>
      requestDeviceConfigurationSet(find(), setCode, code, {
        ...untold,
        // A code with a leading zero is sent as two bytes, however small its number is.
        size: code.startsWith("0") ? 2 : undefined,
      }),
    ended,
  });

/** Makes the extender ready to learn one command. Undefined when the screen was left meanwhile. */
export async function prepareToLearn(device: Device, location: string, ended: AbortSignal) {
  const left = new Promise<undefined>((resolve) =>
    ended.addEventListener("abort", () => resolve(undefined)),
  );
  const options = { ...untold, size: 1, timeout: learningTime };
  return withSpinner(() =>
    Promise.race([
      left,
      requestDeviceConfigurationSet(device, learningStorageLocation, location, options),
    ]),
  );
}

/** Whether no message about this failure has been shown yet. */
export function isUntold(outcome: HubOutcome<unknown> | Outcome<CommandReply>): boolean {
  if (outcome.kind === "refused") return isUntoldCode(outcome.code);
  if (outcome.kind === "reply") return isUntoldCode(outcome.reply.Response);
  return ["timeUp", "lost", "failure"].includes(outcome.kind);
}

const isUntoldCode = (code = 0) =>
  code === codes.errors.UnkownError || !errorManager.isHandled(code);

export function keepCode(device: Device, code: string): void {
  keep(device, true, irZXT120ConfigurationMethodCodes.Code, code);
}

/**
 * Stores which commands the extender has learned. Once they are enough, the extender is set to use
 * them.
 */
export function keepLearned(device: Device, mask: string): void {
  const isEnough = isZXT120MinimumLearningCompleted(mask);
  if (isEnough) {
    const { setCodeForLearning } = irZXT120ParameterConfigurationValues;
    void requestDeviceConfigurationSet(device, setCode, setCodeForLearning, { size: 2 });
  }
  keep(device, isEnough, irZXT120ConfigurationMethodCodes.Learning, mask);
}

function keep(device: Device, isConfigured: boolean, method: number, value: string): void {
  device.setDeviceAdditionalData(JSON.stringify({ isConfigured, method, value }));
}
