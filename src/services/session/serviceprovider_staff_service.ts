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

/** Name of the secret with a staff member's credentials, which are needed for the logout. */
const recordName = "staff";

const noState = { ifStaffMode: false, ifResetPanelMode: false };

/** Logs in the service provider's staff, who work with a customer's hub. */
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
   * Deletes the stored login and, if there was one, ends it on the server without waiting for the
   * answer. Resolves to whether there was one. Before there is a session, the hub's id comes from
   * what was entered to log in.
   */
  async logout(panelId = dataModel.session.get("panelId")): Promise<boolean> {
    // Both are queued at once, so that the removal can't delete the record of a later login.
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
      // A record that can't be read is dropped.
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
