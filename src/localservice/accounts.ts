import { createHash, randomBytes, randomInt, scryptSync, timingSafeEqual } from "node:crypto";

import { settings } from "#common/settings.ts";
import { SavedState } from "#localservice/savedState.ts";

export interface Account {
  /** Decimal digits, as the whole program compares them. */
  id: string;
  /** What is typed to sign in; `nick` does as well. */
  name: string;
  nick: string;
  /** `salt:digest` */
  password: string;
  /** The host's level, 0 to 6. */
  level: number;
  /** The account that a sub-account works for. */
  mainAccountId?: string;
  /** Asks for a code on a second page. */
  secondStep?: boolean;
  /** False until the account has settled in as a host. */
  mayPublish: boolean;
  /** The right "LiveManage" of a sub-account. */
  mayManageLives: boolean;
}
export type NewAccount = Pick<Account, "name"> & Partial<Omit<Account, "id" | "name">>;

interface Session {
  accountId: string;
  since: number;
  until: number;
}
const HOUR = 3_600_000;

/** Who may sign in, and who is signed in. */
export class Accounts {
  readonly #accounts: SavedState<Account[]>;
  /** By the digest of the session's id: the file opens no session. */
  readonly #sessions: SavedState<Record<string, Session>>;

  constructor(folder: string) {
    this.#accounts = new SavedState<Account[]>(folder, "accounts", () => []);
    this.#sessions = new SavedState(folder, "sessions", () => ({}));
  }

  get all(): readonly Account[] {
    return this.#accounts.value;
  }

  byId(id: string): Account | undefined {
    return this.all.find((account) => account.id === id);
  }

  byName(name: string): Account | undefined {
    return this.all.find((account) => account.name === name || account.nick === name);
  }

  /** The account of that name, changed or new. */
  put({ password, ...fields }: NewAccount): Account {
    return this.#accounts.change((accounts) => {
      let account = accounts.find(({ name }) => name === fields.name);
      if (!account) {
        account = {
          id: String(randomInt(1_000_000_000, 9_999_999_999)),
          nick: fields.name,
          password: "",
          level: 3,
          mayPublish: true,
          mayManageLives: true,
          ...fields,
        };
        accounts.push(account);
      }
      Object.assign(account, fields);
      if (password) account.password = hashPassword(password);
      return account;
    });
  }

  /** The account, when name and password belong together. */
  check(name: string, password: string): Account | undefined {
    const account = this.byName(name);
    // an unknown name takes as long as a wrong password
    const right = passwordFits(password, account?.password || hashPassword(""));
    return right && account?.password ? account : undefined;
  }

  /** The id of a new session. */
  signIn(account: Account, hours: number): string {
    const id = randomBytes(24).toString("base64url");
    const since = Date.now();
    this.#sessions.change((sessions) => {
      for (const [key, session] of Object.entries(sessions))
        if (session.until < since) delete sessions[key];
      sessions[digest(id)] = { accountId: account.id, since, until: since + hours * HOUR };
    });
    return id;
  }

  signedIn(sessionId: string | undefined): Account | undefined {
    const session = sessionId && this.#sessions.value[digest(sessionId)];
    return session && session.until > Date.now() ? this.byId(session.accountId) : undefined;
  }

  signOut(sessionId: string): void {
    this.#sessions.change((sessions) => {
      delete sessions[digest(sessionId)];
    });
  }

  /** Ends every session of the account, as the service does when it doubts one. */
  revoke(accountId: string): void {
    this.#sessions.change((sessions) => {
      for (const [key, session] of Object.entries(sessions))
        if (session.accountId === accountId) delete sessions[key];
    });
  }

  sessionsOf(accountId: string): number {
    return Object.values(this.#sessions.value).filter(
      (session) => session.accountId === accountId && session.until > Date.now(),
    ).length;
  }
}

function digest(sessionId: string): string {
  return createHash("sha256").update(sessionId).digest("hex");
}

function hashPassword(password: string, salt = randomBytes(16).toString("hex")): string {
  return `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;
}

function passwordFits(password: string, stored: string): boolean {
  const salt = stored.split(":", 1)[0] ?? "";
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(stored));
}

export function avatarOf(accountId: string): string {
  return `${settings.avatarAddress}/avatar/getAvatar.do?userId=${accountId}&width=128&height=128&type=sns`;
}
