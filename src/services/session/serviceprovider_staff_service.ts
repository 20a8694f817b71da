import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { B64decode } from "@/lib/util";
import { loadSecret, removeSecret, saveSecret } from "@/platform/secrets";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import type { StaffReply } from "@/wire/account";
import type { Body } from "@/wire/requests";
import { dataModel } from "./data_model";
import { forHub } from "./lifetime";

interface StaffCredentials {
  username: string;
  password: string;
}

interface StaffLogin extends StaffCredentials {
  /** The hub's id. */
  accountId: string;
}

/** Who is logged in for the service provider, kept for the logout. */
const recordName = "staff";

const noState = { ifStaffMode: false, ifResetPanelMode: false };

/** Logins of the service provider's people, who work with a customer's hub. */
class StaffService {
  #state = noState;

  async start(): Promise<void> {
    PubSubService.subscribe("session:logout", ({ panelId }) => {
      this.logout(panelId).catch(reportError);
    });
    await this.#moveOldRecord();
  }

  getIfStaffMode = () => this.#state.ifStaffMode;
  getIfResetPanelMode = () => this.#state.ifResetPanelMode;

  setIfStaffMode(ifStaffMode: boolean): void {
    this.#state = { ...this.#state, ifStaffMode };
  }

  setIfResetPanelMode(ifResetPanelMode: boolean): void {
    this.#state = { ...this.#state, ifResetPanelMode };
  }

  clearData(): void {
    this.#state = noState;
  }

  /** Once the server has accepted the login, its credentials are kept for the logout. */
  async validateUser(login: StaffLogin): Promise<Outcome<StaffReply>> {
    const outcome = await post("VendorStaff/ValidateUser", staffBody(login, login.accountId), {
      spinner: true,
    });
    if (isAccepted(outcome)) {
      saveSecret(recordName, JSON.stringify(login)).catch(reportError);
    }
    return outcome;
  }

  /**
   * Ends the login on the server, if there is one. On the phone it has ended in any case. Who leaves
   * before there is a session has only said which hub it would be for. Tells whether there was one, and
   * doesn't wait for the server.
   */
  async logout(panelId = dataModel.session.get("panelId")): Promise<boolean> {
    // Both in turn, and at once: the record of a login that follows must stay.
    const kept = loadSecret(recordName);
    removeSecret(recordName).catch(reportError);
    const record = await kept;
    if (!record) return false;
    const login: StaffLogin = JSON.parse(record);
    const body = staffBody(login, String(panelId ?? login.accountId ?? ""));
    void post("VendorStaff/Logout", body, {
      outlivesSession: true,
      doNotThrowError: true,
    });
    return true;
  }

  sendResetEmail(body: Body<"VendorStaff/SendResetEmail">) {
    return post("VendorStaff/SendResetEmail", body, { spinner: true });
  }

  resetPanelToFactory(login: StaffCredentials & { hubSerialNumber: string }) {
    const body = {
      Email: login.username,
      Password: login.password,
      SerialNumber: login.hubSerialNumber,
      MobileGroupToken: mobileGroupToken(),
    };
    return post("VendorStaff/ResetPanelToFactory", body, { spinner: true });
  }

  /** Older versions kept the record, password included, in plain storage. */
  async #moveOldRecord(): Promise<void> {
    const old = storage.get(recordName);
    if (old === undefined) return;
    try {
      const { staffMode, username, password } = JSON.parse(B64decode(old));
      if (staffMode) await saveSecret(recordName, JSON.stringify({ username, password }));
    } catch {
      // What can't be read is no login.
    }
    storage.remove(recordName);
  }
}

function mobileGroupToken(): string {
  return runtimeService.get("serviceProviderType") ?? "";
}

function staffBody({ username, password }: StaffCredentials, PanelId: string) {
  return { Email: username, Password: password, PanelId, MobileGroupToken: mobileGroupToken() };
}

export const staffService = forHub(new StaffService());
