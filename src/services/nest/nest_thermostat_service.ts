import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { untilLeft } from "@/platform/app_life";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { type Wish, wishFor } from "@/services/hub/wish";
import { takeBackExplanation } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import type { NestCommand } from "@/wire/external_parties";
import type { Reply } from "@/wire/reply";
import { getConnectedNestHome } from "./nest_account_service";
import { tellNest, tellNestRefusal } from "./nest_messages";

const { errors, unknownErrorCodes } = codes;

/** How long polls may take to report whether somebody is at home, in milliseconds. */
const patience = 16_000;

/**
 * Sends commands in one request. Shows the message for a refusal itself, and then resolves to
 * "outdated", so that the caller doesn't show another one.
 */
export async function sendNestCommands(Commands: NestCommand[]): Promise<Outcome<Reply>> {
  const left = untilLeft();
  const outcome = await accounts.externalPartyControl({
    ExternalPartyControlType: "Nest",
    Commands,
  });
  // The next polls show whether commands arrived that were sent as the phone was put away.
  const isLost = outcome.kind === "failure" && !outcome.failure.status;
  if (isLost && left.aborted) takeBackExplanation(outcome);
  if (outcome.kind !== "reply" || outcome.reply.Response === errors.OK) return outcome;
  const { Response, Value } = outcome.reply;
  if (Response === errors.ExternalDeviceBadRequest && Value && typeof Value === "string") {
    tellNest(Value, outcome);
  } else {
    tellNestRefusal(outcome, [
      "ExternalServerUnavailable",
      "ExternalAuthTokenExpired",
      "ExternalAuthTokenInvalid",
      "ExternalDeviceControlRequestNotValid",
      "ExternalDeviceControlTooManyRequests",
      "ExternalDeviceBadRequest",
    ]);
  }
  return { kind: "outdated" };
}

type HomeState = Extract<NestCommand, { CommandType: "HomeState" }>["HomeState"];

/** The requested state of the home, "Home" or "Away", which all of its thermostats share. */
export const homeStateWish = (): Wish<HomeState> =>
  wishFor<HomeState>("thermostats' home", {
    report: () => (getConnectedNestHome()?.AwayState === "Home" ? "Home" : "Away"),
    news: () => getConnectedNestHome()?.AwayState,
    source: accounts,
    send: (state) => sendNestCommands([{ CommandType: "HomeState", HomeState: state }]),
    patience,
    tellOfSilence: () =>
      showMessage({
        title: texts.Error,
        message: getText(["errors", "UnkownError"], {
          errorId: unknownErrorCodes.AwayHomeStatusChange,
        }),
      }),
  });
