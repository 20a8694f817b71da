import { codes } from "@/codes";
import { hasAllTexts, loadAllTexts } from "@/i18n/manager";
import { getDevice } from "@/platform/device";
import { giveUpFiles } from "@/platform/module_files";
import { runtimeService } from "@/services/phone/runtime_service";
import { isWorkEnding, sessionNumber } from "@/services/session/lifetime";
import type { Body, Path, ReplyTo } from "@/wire/requests";
import { errorManager, type TransportFailure } from "./error_manager";
import { noteExplanation } from "./explanations";
import { logService } from "./log_service";
import { withSpinner } from "./waits";

export type Outcome<R> =
  | { kind: "reply"; reply: R & { url: string; apiMethod: string } }
  | { kind: "failure"; failure: TransportFailure }
  /** The request wasn't sent, since the same one was sent a moment ago. */
  | { kind: "duplicate" }
  /** The user has logged out or gone to another hub meanwhile, so the answer is ignored. */
  | { kind: "outdated" };

/**
 * Whether the server accepted the request. If it was a command, only later polls show what the hub
 * did.
 */
export function isAccepted<R extends { Response?: number }>(
  outcome: Outcome<R>,
): outcome is Extract<Outcome<R>, { kind: "reply" }> & { reply: { Response: 0 } } {
  return outcome.kind === "reply" && outcome.reply.Response === codes.errors.OK;
}

export interface PostOptions {
  /** Cover the screen while the request runs. */
  spinner?: boolean;
  /** Report nothing to the error manager. */
  doNotThrowError?: boolean;
  /**
   * Error codes that are not reported. `undefined` stands for replies without a code and for failed
   * requests.
   */
  doNotThrowErrorIn?: readonly (number | undefined)[];
  /**
   * Shows no message if the hub reports later that the command failed: nobody has asked for it, or
   * the caller registers it by itself, with `setLastGuid`.
   */
  ignoreResult?: boolean;
  timeout?: number;
  /** The API's path on the server, if it isn't the usual one. */
  api?: string;
  /**
   * For requests that clean up after a session: the caller gets the answer even if the session has
   * ended. Errors are no longer shown to the user then.
   */
  outlivesSession?: boolean;
}

const defaultTimeout = 50_000;
const defaultDuplicateWindow = 500;
const pollPath = "systemstatus/getstate";

let lastSent = { key: "", time: 0 };

/**
 * Sends a request to the cloud server. The promise resolves to exactly one outcome and never
 * rejects.
 */
export async function post<P extends Path>(
  path: P,
  body: Body<P>,
  options: PostOptions = {},
): Promise<Outcome<ReplyTo<P>>> {
  const url = runtimeService.getDomain() + (options.api ?? runtimeService.getAPI()) + path;
  const text = JSON.stringify(body);
  if (isDuplicate(url, text)) return { kind: "duplicate" };
  const apiMethod = (body as { methodToInvoke?: string }).methodToInvoke || lastSegment(path);
  const session = sessionNumber();
  const start = Date.now();
  logService.logRequest(apiMethod, url, body, start);
  const request = () => send(url, text, options.timeout);
  const answer = await (options.spinner ? withSpinner(request) : request());

  const isOver = session !== sessionNumber();
  const isOutdated = isOver && !options.outlivesSession;
  // After the session has ended no error is shown: the next user didn't send this request.
  const reporting = isOver ? { doNotThrowError: true } : options;
  if ("failure" in answer) {
    logService.logErrorResponse(apiMethod, answer.failure, start);
    // A retry after a failure must not be dropped as a duplicate.
    lastSent = { key: "", time: 0 };
    if (isOutdated) return { kind: "outdated" };
    noteExplanation(answer.failure, () => reportFailure(answer.failure, url, apiMethod, reporting));
    return { kind: "failure", failure: answer.failure };
  }
  logService.logResponse(apiMethod, answer.reply, start);
  if (isOutdated) return { kind: "outdated" };
  const reply = { ...(answer.reply as ReplyTo<P>), url, apiMethod };
  if (reply.Value && !options.ignoreResult) errorManager.setLastGuid(reply.Value);
  noteExplanation(reply, () => reportCode(reply, reporting));
  return { kind: "reply", reply };
}

function isDuplicate(url: string, text: string): boolean {
  if (url.toLowerCase().includes(pollPath)) return false;
  const window =
    Number(runtimeService.get("minimumTimeBetweenDuplicatedRequests")) || defaultDuplicateWindow;
  const key = url + text;
  const age = Date.now() - lastSent.time;
  if (key === lastSent.key && age >= 0 && age < window) {
    console.log(`sync: skipping duplicated request after ${age} millis`);
    return true;
  }
  lastSent = { key, time: Date.now() };
  return false;
}

function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

async function send(
  url: string,
  text: string,
  timeout = 0,
): Promise<{ reply: object } | { failure: TransportFailure }> {
  const keepalive = isWorkEnding();
  const abort = new AbortController();
  const limit = timeout || Number(runtimeService.get("requestsTimeout")) || defaultTimeout;
  const timer = setTimeout(() => abort.abort(), limit);
  let answer: { status: number; statusText: string; responseText: string } | undefined;
  try {
    if (!isSafe(url)) return { failure: { statusText: "insecure address" } };
    // Any answer may lead to a message, so the texts have to be loaded first.
    if (!hasAllTexts()) await waitForTexts(abort.signal);
    const response = await fetch(url, {
      method: "POST",
      headers: headers(),
      body: text,
      signal: abort.signal,
      keepalive,
    });
    const { status, statusText } = response;
    answer = { status, statusText, responseText: "" };
    answer.responseText = await response.text();
    if (!response.ok) return { failure: answer };
    const reply: unknown = answer.responseText ? JSON.parse(answer.responseText) : {};
    if (typeof reply === "object" && reply !== null) return { reply };
    return { failure: answer };
  } catch {
    if (abort.signal.aborted) return { failure: { statusText: "timeout" } };
    return { failure: answer ?? { statusText: "error" } };
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Waits for the texts, at most until the request's time limit. Then their loading is cancelled, so
 * that the next request starts it again.
 */
function waitForTexts(limit: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    loadAllTexts().then(resolve, reject);
    limit.addEventListener("abort", () => {
      if (!hasAllTexts()) giveUpFiles();
      reject(limit.reason);
    });
  });
}

/**
 * Requests contain the password, so only a server on this machine may be reached without
 * encryption.
 */
export function isSafe(url: string): boolean {
  const { protocol, hostname } = new URL(url, location.href);
  return protocol === "https:" || ["localhost", "127.0.0.1"].includes(hostname);
}

/** Replaces letters that browsers refuse in a header. The name of a phone's model may have some. */
const headerText = (text = ""): string => text.replace(/[^\x20-\x7e]/gu, "?");

function headers(): Record<string, string> {
  const device = getDevice();
  const container = runtimeService.get("versionNativeContainer");
  const revision = runtimeService.get("versionSvnRevision");
  return {
    "Content-Type": "application/json",
    DevicePlatform: device?.platform ?? "",
    DeviceModel: headerText(device?.model),
    DeviceVersion: headerText(device?.version),
    ApplicationVersion: `${container} (${revision}) - ${runtimeService.get("versionAssets")}`,
    validatorType: "1",
  };
}

function reportCode(
  reply: { Response?: number; url: string; apiMethod: string },
  { doNotThrowError, doNotThrowErrorIn }: PostOptions,
): void {
  const { Response: code, url, apiMethod } = reply;
  // A reply without fields of its own names no error, so none is reported. `post` has added `url`
  // and `apiMethod`.
  const isEmpty = Object.keys(reply).length === 2;
  if (doNotThrowError || code === 0 || isEmpty || doNotThrowErrorIn?.includes(code)) return;
  if (code) errorManager.triggerError(code, url, apiMethod);
  else errorManager.triggerGeneralError({});
}

function reportFailure(
  failure: TransportFailure,
  url: string,
  apiMethod: string,
  { doNotThrowError, doNotThrowErrorIn }: PostOptions,
): void {
  if (doNotThrowError || doNotThrowErrorIn?.includes(undefined)) return;
  errorManager.triggerGeneralError(failure, url, apiMethod);
}
