import { reportError } from "@/base/report_error";
import { wait } from "@/lib/wait";
import { loadSecret, removeSecret, saveSecret } from "@/platform/secrets";
import type { SessionRecord } from "./data_model";
import { persistence } from "./persistence";

type Session = Partial<SessionRecord>;

const recordName = "sessionState";
const passwordName = "session.password";
/** How long the phone gets before the password is looked for again, in milliseconds. */
const retryDelay = 300;

/**
 * Stores the session, so that it survives a restart. The password is stored apart from the rest,
 * and all tabs of a browser share both. A mark in each shows that they belong to the same login.
 */
class KeptSession {
  #mark: string | undefined;

  /**
   * Whether a user seems to be logged in. Only `load` finds out whether the password can still be
   * read, which takes longer.
   */
  isThere(): boolean {
    persistence.read();
    return this.#stored().logged === true;
  }

  async load(): Promise<Session> {
    persistence.read();
    const { mark, password: oldPassword, ...record } = this.#stored();
    if (!record.logged) return record;
    const password = oldPassword ?? readPassword(await loadPassword(), mark);
    // Without its password a session can't send anything: it has ended. The next user must not find
    // the last one's name or hub.
    if (!password) return { logged: false };
    this.#mark = mark;
    if (!mark) {
      // Older versions wrote the password into the record, or had no marks.
      await this.#keepPassword(password);
      this.#write(record);
    }
    return { ...record, password };
  }

  /** Stores a new login. It replaces any stored session, even one of another tab. */
  begin(session: Session): void {
    void this.#keepPassword(session.password);
    this.#write(session);
  }

  /**
   * Called when a logout begins, which may have to wait for the server. If the app is closed
   * meanwhile, the next start finds no session.
   */
  dropPassword(session: Session): void {
    if (!this.isReplaced(session)) removeSecret(passwordName).catch(reportError);
  }

  /** Called when a logout was cancelled. The mark stays, so other tabs go on with the session. */
  takeBackPassword(session: Session): void {
    if (session.logged && !this.isReplaced(session)) void this.#savePassword(session.password);
  }

  #keepPassword(password: string | undefined): Promise<void> {
    this.#mark = `${Date.now()}.${Math.random()}`;
    return this.#savePassword(password);
  }

  #savePassword(password: string | undefined): Promise<void> {
    const secret = JSON.stringify({ mark: this.#mark, password });
    return saveSecret(passwordName, secret).catch(reportError);
  }

  /** Stores any other change, unless another tab has replaced the session since. */
  update(session: Session): void {
    if (!this.isReplaced(session)) this.#write(session);
  }

  end(session: Session): void {
    if (this.isReplaced(session)) return;
    removeSecret(passwordName).catch(reportError);
    persistence.erase();
    this.#mark = undefined;
    this.#write(session);
  }

  /** Whether another tab has logged out or in since. */
  isReplaced({ logged }: Session): boolean {
    persistence.read();
    const stored = this.#stored();
    return stored.mark !== this.#mark && Boolean(logged || stored.logged);
  }

  #stored(): Session & { mark?: string } {
    return persistence.load(recordName);
  }

  #write({ password: _kept, ...record }: Session): void {
    persistence.persist(recordName, { ...record, mark: this.#mark });
  }
}

/**
 * A phone's secure store may fail for a moment, and some phones then say that it holds nothing. So
 * a missing password is looked for twice.
 */
async function loadPassword(): Promise<string | undefined> {
  const secret = await loadSecret(passwordName);
  if (secret) return secret;
  await wait(retryDelay);
  return loadSecret(passwordName);
}

function readPassword(secret: string | undefined, mark: string | undefined): string | undefined {
  if (!mark || !secret) return secret;
  try {
    const kept: { mark: string; password: string } = JSON.parse(secret);
    return kept.mark === mark ? kept.password : undefined;
  } catch {
    return undefined;
  }
}

export const keptSession = new KeptSession();
