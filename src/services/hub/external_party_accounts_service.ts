import { Vent } from "@/base/vent";
import { type PostOptions, post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { ExternalParties } from "@/wire/external_parties";
import type { Body, Path } from "@/wire/requests";

type ExternalPath = Extract<Path, `ExternalDevices/${string}`>;
type Account = ReturnType<typeof numericHubAccountFields>;

/** The fields that a request has beside those of the account. */
type Details<P extends ExternalPath> = Omit<Body<P>, keyof Account>;

/**
 * Creates a method that sends a request to this path. The method's argument is sent in the field
 * `wrapper`.
 */
function operation<P extends ExternalPath, W extends keyof Details<P>>(path: P, wrapper: W) {
  return (details: Details<P>[W], options?: PostOptions) =>
    post(path, { ...numericHubAccountFields(), [wrapper]: details } as Body<P>, options);
}

/**
 * The hub's accounts with outside services, which only the server talks to. If the user has logged
 * out or gone to another hub before an answer comes, the outcome is "outdated" and has no reply.
 */
class ExternalPartyAccountsService extends Vent {
  #parties: ExternalParties | undefined;
  /** The last record as JSON text, to notice whether a poll brings a change. */
  #mark: string | undefined;

  updateData(parties?: ExternalParties): void {
    const mark = JSON.stringify(parties);
    if (mark !== undefined && mark === this.#mark) return;
    this.#parties = parties;
    this.#mark = mark;
    this.trigger("polling:received:ExternalParties");
    this.trigger("change");
  }

  getExternalParties = () => this.#parties;

  clearData(): void {
    this.#parties = undefined;
    this.#mark = undefined;
  }

  getExternalPartySettings = operation("ExternalDevices/GetExternalPartySettings", "ExternalParty");
  externalPartyConnect = operation(
    "ExternalDevices/ExternalPartyConnect",
    "ExternalPartyConnectDetails",
  );
  externalPartyDisconnect = operation(
    "ExternalDevices/ExternalPartyDisconnect",
    "ExternalPartyDisconnectDetails",
  );
  externalPartyControl = operation(
    "ExternalDevices/ExternalPartyControl",
    "ExternalPartyControlDetails",
  );
  externalPartyDelete = operation(
    "ExternalDevices/ExternalPartyDelete",
    "ExternalPartyDeleteDetails",
  );
  externalPartyUpgradeFirmware = operation(
    "ExternalDevices/ExternalPartyUpgrade",
    "ExternalPartyUpgradeDetails",
  );
  externalPartyRefresh = operation(
    "ExternalDevices/ExternalPartyRefresh",
    "ExternalPartyRefreshDetails",
  );
  externalPartyGetRecordings = operation(
    "ExternalDevices/ExternalPartyGetRecordings",
    "ExternalPartyGetRecordingsDetails",
  );
}

export const externalPartyAccountsService = forHub(new ExternalPartyAccountsService());
