import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { onPause, onResume } from "@/platform/app_life";
import { biometricsKey } from "@/platform/biometrics";
import { storage, tabStorage } from "@/platform/storage";
import type { Id, NumericHubAccount } from "@/wire/reply";
import { keptSession } from "./kept_session";
import { endWork, forSession, whenHubEnds } from "./lifetime";
import { persistence } from "./persistence";

declare module "@/base/bus" {
  interface Topics {
    "data.sessionData": Partial<SessionRecord>;
    "data.old_username": string;
    "session:logout": { username?: string; password?: string; panelId?: Id };
    hubSwitched: { showSpinner?: boolean };
  }
}

/** Who is logged in, and to which hub. */
export interface SessionRecord {
  username: string;
  password: string;
  panelId: Id;
  panelName: string;
  logged: boolean;
  /** Kept while an expired password is being changed. */
  old_username: string;
}

/** Flags that services set for each other. */
interface GeneralRecord {
  isBLReadyForPushNotificationFromAnotherHub: boolean;
  lastPageLogin: boolean;
  check3rdPartyBillingParamsAfterFTR: boolean;
}

/** Storage key for the name of the user who is changing an expired password in this tab. */
const expiredKey = "expiredUsername";

const credentialFields = ["username", "password", "panelId", "logged", "panelName"] as const;

class Session extends Backbone.Model<Partial<SessionRecord>> {
  #currentPanelId = "";

  /** Sets the hub in use, if it isn't the one of the login. An empty text clears it. */
  setCurrentPanelId(id: string): void {
    this.#currentPanelId = id;
  }

  override get<Field extends keyof SessionRecord & string>(
    field: Field,
  ): Partial<SessionRecord>[Field] {
    if (field === "panelId" && this.#currentPanelId) {
      return this.#currentPanelId as Partial<SessionRecord>[Field];
    }
    return super.get(field);
  }
}

/** Holds the session's data. */
class DataModel {
  readonly session = new Session({ logged: false });
  readonly general = new Backbone.Model<Partial<GeneralRecord>>();

  constructor() {
    // On the way to the next hub, the app can still take messages about any other.
    whenHubEnds(() => {
      const kept = this.general.pick("isBLReadyForPushNotificationFromAnotherHub");
      this.general.clear().set(kept);
    });
  }

  /** Restores the session of the last run, and stores its changes from then on. */
  async start(): Promise<void> {
    const kept = await keptSession.load();
    // All tabs share the stored record. Without a session, its user name may come from another tab.
    const name = kept.logged ? undefined : tabStorage.get(expiredKey);
    const own = name && { username: name, old_username: name };
    this.session.set({ logged: false, ...kept, ...own });
    this.session.on("change", () => this.#keepSession());
    for (const event of ["storage", "pageshow"]) {
      window.addEventListener(event, () => this.#followOtherTabs());
    }
    PubSubService.subscribe("data.sessionData", (fields) => this.setCredentials(fields));
    PubSubService.subscribe("data.old_username", (name) => this.setOldUsername(name));
    onPause(() => persistence.write());
    onResume(() => persistence.read());
  }

  /** Takes the fields that have a value; nothing can be cleared this way. */
  setCredentials(fields: Partial<SessionRecord>): void {
    const given = credentialFields.filter((field) => fields[field]);
    this.session.set(Object.fromEntries(given.map((field) => [field, fields[field]])));
  }

  setOldUsername(name: string): void {
    this.session.set({ old_username: name });
    tabStorage.set(expiredKey, name);
  }

  setGeneralData(flags: Partial<GeneralRecord>): void {
    const given = Object.entries(flags).filter(([, flag]) => flag || flag === false);
    this.general.set(Object.fromEntries(given), { silent: true });
  }

  /** Deletes the session, in memory and on the phone. */
  clearData(): void {
    // Without a session, the choice still belongs to the one that the next start may find again.
    if (this.session.get("logged")) storage.remove(biometricsKey);
    this.session.setCurrentPanelId("");
    this.session.clear();
    this.general.clear();
    tabStorage.remove(expiredKey);
  }

  #keepSession(): void {
    const { attributes } = this.session;
    const isOther = this.session.hasChanged("logged") || this.session.hasChanged("password");
    if (!isOther) keptSession.update(attributes);
    else if (attributes.logged) {
      // The app may have been closed in the middle of the last logout. That user's finger must not
      // open the next one's house.
      if (this.session.hasChanged("logged")) storage.remove(biometricsKey);
      keptSession.begin(attributes);
    } else keptSession.end(attributes);
  }

  /**
   * Ends this session if another tab has logged out or in since. The page is then loaded again,
   * with the session that is stored now.
   */
  #followOtherTabs(): void {
    const { attributes } = this.session;
    if (!attributes.logged || !keptSession.isReplaced(attributes)) return;
    endWork();
    history.replaceState(null, "", "#");
    location.reload();
  }
}

export const dataModel = forSession(new DataModel());

/** The id of the hub in use. */
export const currentHub = (): Id => dataModel.session.get("panelId") ?? "";

/** The account fields that most request bodies begin with. */
export interface Account {
  userName: string;
  password: string;
}

export function accountFields(): Account {
  const { session } = dataModel;
  return { userName: session.get("username") ?? "", password: session.get("password") ?? "" };
}

/** The same with the hub that the request is about. */
export function hubAccountFields(): { userName: string; password: string; panelId: Id } {
  return { ...accountFields(), panelId: currentHub() };
}

/** The same for the requests that send the hub's id as a number. */
export function numericHubAccountFields(): NumericHubAccount {
  return { ...accountFields(), panelId: Number(dataModel.session.get("panelId")) };
}
