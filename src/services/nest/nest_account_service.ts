import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { waitUnless } from "@/lib/wait";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { runOnHub } from "@/services/hub/hub_process";
import { runPlugin } from "@/services/phone/plugin_call";
import { whileInFront } from "@/services/popups/in_front";
import { isAccepted } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { untilSessionEnds } from "@/services/session/lifetime";
import type { ExternalPartySettings, NestHome } from "@/wire/external_parties";
import { tellNestError, tellNestErrorCode, tellNestRefusal } from "./nest_messages";
import { forgetToken, keepToken, type NestToken, readKeptToken } from "./nest_token";

const { errors, dateTimePatternTypes } = codes;

const attempts = 3;
const timeBetweenAttempts = 1000;
/** How long polls may take to show the connected home, in milliseconds. */
const confirmationTime = 30_000;

interface Connection {
  hasThermostats: boolean;
}

/**
 * The result of a sign-in: the home is connected, or the user has to choose one. The list may be
 * empty.
 */
export type SignIn = Connection | { homes: readonly NestHome[] };

/** The home whose thermostats the hub shows. */
export const getConnectedNestHome = () => accounts.getExternalParties()?.Nest?.Home;

/**
 * Signs the user in to their account at the thermostats' maker. Resolves to `undefined` if the user
 * cancelled, or after a failure, for which a message was shown. `ended` is aborted when the screen
 * closes.
 */
export async function connectToNestAccount(ended: AbortSignal): Promise<SignIn | undefined> {
  const session = untilSessionEnds();
  const isInFront = whileInFront();
  const kept = await readKeptToken();
  if (session.aborted) return undefined;
  const homes = kept ? await takeUp(kept, isInFront) : await signIn(isInFront);
  if (!homes || session.aborted || ended.aborted) return undefined;
  const [only, ...others] = homes;
  return only && !others.length ? selectNestHome(only, ended) : { homes };
}

/** Signs in with a stored token. If the server no longer accepts it, the user signs in anew. */
async function takeUp(
  token: NestToken,
  isInFront: () => Promise<boolean>,
): Promise<readonly NestHome[] | undefined> {
  const answer = await withSpinner(() => sendToken(token, true));
  return answer === "signInAgain" ? signIn(isInFront) : answer;
}

async function signIn(isInFront: () => Promise<boolean>): Promise<readonly NestHome[] | undefined> {
  const outcome = await accounts.getExternalPartySettings(
    { ExternalPartyType: "Nest" },
    { spinner: true },
  );
  if (!isAccepted(outcome)) {
    tellNestRefusal(outcome, []);
    return undefined;
  }
  const settings = outcome.reply.ExternalPartySettings ?? {};
  if (settings.Homes) return settings.Homes;
  if (!(await isInFront())) return undefined;
  const token = await askForToken(settings);
  if (!token) return undefined;
  const answer = await withSpinner(() => sendToken(token));
  return answer === "signInAgain" ? undefined : answer;
}

/** Opens the maker's sign-in page, which covers the app. Coming back from it needs no PIN. */
async function askForToken(settings: ExternalPartySettings): Promise<NestToken | undefined> {
  const expectReturn = () => PubSubService.publish("pincodePopup:setSkipOnResume");
  expectReturn();
  const outcome = await runPlugin("NestPlugin", "obtainAccessToken", [
    settings.ApiAuthorizationCodeUrl ?? "",
    settings.ApiAccessTokenUrl ?? "",
    "authorization_code",
    settings.ClientId ?? "",
    settings.ClientSecret ?? "",
    settings.RedirectUrl ?? "",
  ]);
  if (outcome.kind === "done" || outcome.kind === "failed") expectReturn();
  if (outcome.kind === "failed") tellSignInFailure(outcome.error);
  if (outcome.kind !== "done") return undefined;
  const receivedTime = getFormattedDateTimeByPattern(
    new Date(),
    dateTimePatternTypes.dateAndTimeNest,
  );
  return { ...outcome.result, receivedTime };
}

function tellSignInFailure(reason: unknown): void {
  if (reason === "canceled") return;
  if (reason === "missing_params") tellNestErrorCode("NestPluginErrorResultMissingParams");
  else if (reason === "no_token") tellNestErrorCode("NestPluginErrorResultNoToken");
  else if (reason === "exception") tellNestError("ExternalAuthTokenExpired");
  else tellNestError("ExternalServerUnavailable");
}

/**
 * Sends the token to the server and returns the account's homes. If the server can't process it at
 * present, the token is stored for the next attempt.
 */
async function sendToken(
  token: NestToken,
  isKept = false,
): Promise<readonly NestHome[] | "signInAgain" | undefined> {
  const session = untilSessionEnds();
  for (let attempt = 1; attempt <= attempts && !session.aborted; attempt += 1) {
    const outcome = await accounts.externalPartyConnect(
      {
        ExternalPartyConnectType: "NestToken",
        AccessToken: token.token,
        ExpiresIn: token.expiresIn,
        ReceivedTime: token.receivedTime,
      },
      // A lost answer is reported only after the last attempt.
      { doNotThrowErrorIn: [undefined] },
    );
    if (outcome.kind === "failure") {
      if (attempt < attempts) await waitUnless(session, timeBetweenAttempts);
      continue;
    }
    if (outcome.kind !== "reply") return undefined;
    const { Response, ExternalPartyConnectDetails } = outcome.reply;
    if (Response === errors.OK) {
      void forgetToken();
      return ExternalPartyConnectDetails?.Homes;
    }
    const isRejected =
      Response === errors.ExternalAuthTokenInvalid || Response === errors.ExternalAuthTokenExpired;
    if (isRejected && isKept) {
      void forgetToken();
      return "signInAgain";
    }
    if (Response === errors.ExternalServerUnavailable) void keepToken(token);
    tellNestRefusal(outcome, [
      "ExternalServerUnavailable",
      "ExternalAuthTokenInvalid",
      "ExternalAuthTokenExpired",
      "ExternalDeviceControlTooManyRequests",
      "ExternalDeviceSetHomeNotExists",
    ]);
    return undefined;
  }
  if (session.aborted) return undefined;
  void keepToken(token);
  tellNestError("ExternalAuthTokenInvalid");
  return undefined;
}

/** Connects the hub to one of the account's homes, and waits until a poll shows the connection. */
export async function selectNestHome(
  { NestId: HomeId, NestName: HomeName }: NestHome,
  ended: AbortSignal,
): Promise<Connection | undefined> {
  let hasThermostats = true;
  const connect = async () => {
    const outcome = await accounts.externalPartyConnect({
      ExternalPartyConnectType: "NestHome",
      HomeId,
      HomeName,
    });
    if (outcome.kind !== "reply") return outcome;
    const { Response } = outcome.reply;
    hasThermostats = Response !== errors.ExternalOkHomeHasNoDevices;
    if (Response === errors.OK || !hasThermostats) {
      // Polls return only changes, and there is none if the hub was connected to this home before.
      if (getConnectedNestHome()?.NestName === HomeName) accounts.trigger("change");
      return { ...outcome, reply: { ...outcome.reply, Response: errors.OK } };
    }
    tellNestRefusal(outcome, [
      "ExternalServerUnavailable",
      "ExternalDeviceControlTooManyRequests",
      "ExternalDeviceSetHomeNotExists",
    ]);
    return outcome;
  };
  const { kind } = await withSpinner(() =>
    runOnHub({
      send: connect,
      find: getConnectedNestHome,
      source: accounts,
      needsReply: true,
      patience: confirmationTime * 2,
      patienceAfterReply: confirmationTime,
      ended,
    }),
  );
  if (kind === "timeUp") tellNestErrorCode("TimerConnectionTimeout");
  return kind === "done" ? { hasThermostats } : undefined;
}

/**
 * Disconnects the hub. Resolves to whether the server accepted that; the polls show it a little
 * later.
 */
export async function disconnectFromNestAccount(): Promise<boolean> {
  void forgetToken();
  const outcome = await accounts.externalPartyDisconnect(
    { ExternalPartyDisconnectType: "Nest" },
    { spinner: true },
  );
  if (isAccepted(outcome)) return true;
  tellNestRefusal(outcome, ["ExternalServerUnavailable", "ExternalDeviceControlTooManyRequests"]);
  return false;
}
