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

/** The hub's login at the cloud cameras' service: begun with polling, and kept alive as long. */
class CloudSessionService extends Vent {
  /** Undefined while nobody is logged in. */
  login: CloudCameraSession | undefined;
  #credentials: Credentials | undefined;
  #opening: Promise<boolean> | undefined;
  /** The plugin may refuse a login that the service still knows. */
  #sessionId = "";
  #pinging = new AbortController();

  start(): void {
    // The first poll may have been there before us, and an account may be made later.
    this.listenTo(accounts, "change", () => {
      if (!this.login) void this.open();
    });
  }

  getPolledAccount(): Credentials | undefined {
    const { Email, Password } = accounts.getExternalParties()?.Cameramanager?.Account ?? {};
    return Email && Password ? { Email, Password } : undefined;
  }

  /**
   * Logs in, if the hub has an account: the polled one, or one that it has just been given. Failures
   * are nobody's business: the next poll tries again.
   */
  async open(given?: Credentials): Promise<boolean> {
    this.#credentials = this.getPolledAccount() ?? given ?? this.#credentials;
    if (!this.#credentials) return false;
    // A poll may have begun it already.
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
    const outcome = await accounts.externalPartyConnect(details, { doNotThrowError: true });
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

  /** One chain at a time: a new login ends the one before. */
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

/** What a connection gave, if it was made. */
export function readAccount(
  outcome: Awaited<ReturnType<typeof accounts.externalPartyConnect>>,
): NonNullable<ConnectReply["ExternalPartyConnectDetails"]>["Account"] {
  if (!isAccepted(outcome)) return undefined;
  return outcome.reply.ExternalPartyConnectDetails?.Account;
}

export const cloudSession = forHub(new CloudSessionService());

/** The cameras can't be reached without the login. */
export function tellNotLoggedIn(): void {
  const errorId = unknownErrorCodes.CameramanagerPluginUnknownError;
  showMessage({
    title: texts.popupArmFailedTitle,
    message: getText(["errors", "UnkownError"], { errorId }),
  });
}

/** Without the login nothing can be done, and the user is told so. Who is quick waits for it. */
export async function isLoggedIn(): Promise<boolean> {
  if (cloudSession.login) return true;
  const session = untilSessionEnds();
  const isIn = await cloudSession.open();
  if (!isIn && !session.aborted) tellNotLoggedIn();
  return isIn;
}
