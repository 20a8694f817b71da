import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { waitUnless } from "@/lib/wait";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { runPlugin } from "@/services/phone/plugin_call";
import { runtimeService } from "@/services/phone/runtime_service";
import { isAccepted } from "@/services/requests/sync";
import { forHub, untilSessionEnds } from "@/services/session/lifetime";
import type { CloudCameraSession, ConnectDetails, ConnectReply } from "@/wire/external_parties";

const { unknownErrorCodes } = codes;
const pingTime = 60_000;

interface Credentials {
  Email: string;
  Password: string;
}

/**
 * The hub's login at the cloud cameras' service. It begins when polling starts, and is kept alive
 * until polling stops.
 */
class CloudSessionService extends Vent {
  /** Undefined while the hub isn't logged in. */
  login: CloudCameraSession | undefined;
  #credentials: Credentials | undefined;
  #opening: Promise<boolean> | undefined;
  /**
   * The id for the pings. `login` may be missing, since the plugin can refuse a login that the
   * service accepts.
   */
  #sessionId = "";
  #pinging = new AbortController();

  start(): void {
    // The hub may get its account later.
    this.listenTo(accounts, "change", () => {
      if (!this.login) void this.open();
    });
  }

  getPolledAccount(): Credentials | undefined {
    const { Email, Password } = accounts.getExternalParties()?.Cameramanager?.Account ?? {};
    return Email && Password ? { Email, Password } : undefined;
  }

  /**
   * Logs in if the hub has an account: the one from the polls, or a new one that is given here.
   * Shows no message after a failure, since the next use of a camera tries again.
   */
  async open(given?: Credentials): Promise<boolean> {
    this.#credentials = this.getPolledAccount() ?? given ?? this.#credentials;
    if (!this.#credentials) return false;
    // The login may be under way already.
    this.#opening ??= this.#open();
    return this.#opening;
  }

  async #open(): Promise<boolean> {
    const session = untilSessionEnds();
    const isIn = await this.#connect({ ExternalPartyConnectType: "CameramanagerLogin" });
    if (session.aborted) return false;
    this.#opening = undefined;
    if (isIn) void this.#keepAlive();
    return isIn;
  }

  async #connect(details: ConnectDetails): Promise<boolean> {
    const { login } = this;
    const isPing = details.ExternalPartyConnectType === "CameramanagerPing";
    const outcome = await accounts.externalPartyConnect(details, { doNotThrowError: true });
    // A newer login has replaced the one that the ping was about.
    if (isPing && this.login && this.login !== login) return false;
    const isRefused = outcome.kind === "reply" && !isAccepted(outcome);
    // The cameras' cloud may have received a lost login, and ended the one before.
    const isLost = outcome.kind === "failure" && !isPing;
    if (isRefused || isLost) this.login = undefined;
    const { UserId, SessionId, ServerIp, HttpsPort, HttpPort } = readAccount(outcome) ?? {};
    if (!UserId || !SessionId || !ServerIp) return false;
    this.#sessionId = SessionId;
    this.login = {
      UserId,
      SessionId,
      ServerIp,
      HttpsPort: HttpsPort ?? 443,
      HttpPort: HttpPort ?? 80,
    };
    void this.#handToPlugin(this.login);
    return true;
  }

  async #handToPlugin(login: CloudCameraSession): Promise<void> {
    const { Email = "", Password = "" } = this.#credentials ?? {};
    const outcome = await runPlugin(
      "CameramanagerPlugin",
      "setData",
      {
        accountUserName: Email,
        accountPassword: Password,
        cameraUserName: "admin",
        cameraPassword: Password,
        cameraDefaultPassword: runtimeService.get("cameramanagerCameraDefaultPassword") ?? "",
        serverHttpsPort: login.HttpsPort,
        serverIp: login.ServerIp,
        sessionId: login.SessionId,
        userId: login.UserId,
      },
      { isQuiet: true },
    );
    if (outcome.kind === "failed" && this.login === login) this.login = undefined;
  }

  /** Sends a ping every minute. A new login stops the pings of the one before. */
  async #keepAlive(): Promise<void> {
    this.stopPinging();
    const { signal } = this.#pinging;
    await waitUnless(signal, pingTime);
    while (!signal.aborted) {
      const SessionId = this.#sessionId;
      await this.#connect({ ExternalPartyConnectType: "CameramanagerPing", SessionId });
      await waitUnless(signal, pingTime);
    }
  }

  stopPinging(): void {
    this.#pinging.abort();
    this.#pinging = new AbortController();
  }

  clearData(): void {
    this.stopPinging();
    this.login = undefined;
    this.#credentials = undefined;
    this.#opening = undefined;
  }
}

/** Returns the account data from the reply to a connection request, if it succeeded. */
export function readAccount(
  outcome: Awaited<ReturnType<typeof accounts.externalPartyConnect>>,
): NonNullable<ConnectReply["ExternalPartyConnectDetails"]>["Account"] {
  if (!isAccepted(outcome)) return undefined;
  return outcome.reply.ExternalPartyConnectDetails?.Account;
}

export const cloudSession = forHub(new CloudSessionService());

/** Shows an error, since the cameras can't be reached without the login. */
export function tellNotLoggedIn(): void {
  const errorId = unknownErrorCodes.CameramanagerPluginUnknownError;
  showMessage({
    title: texts.popupArmFailedTitle,
    message: getText(["errors", "UnkownError"], { errorId }),
  });
}

/**
 * Whether the hub is logged in. Waits for a login that is under way, and shows an error if there is
 * none in the end.
 */
export async function isLoggedIn(): Promise<boolean> {
  if (cloudSession.login) return true;
  const session = untilSessionEnds();
  const isIn = await cloudSession.open();
  if (!isIn && !session.aborted) tellNotLoggedIn();
  return isIn;
}
