import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";

import { SavedState } from "#localservice/savedState.ts";

/** What tickets say, by what they are for. */
interface Tickets {
  /** The first step of a login that has two. */
  login: { accountId: string; hours: number; next: string };
  /** A visitor has proved to be human. */
  verified: object;
  /** A link that opens the program. */
  link: { accountId: string };
  push: { accountId: string };
  /** A line to the rooms for a page without a session. */
  room: { accountId: string };
  storage: { bucket: string; accountId: string };
  upload: { path: string };
}

/**
 * Marks by which the service knows again what it has handed out (tokens, credentials, links) without
 * keeping a list of it.
 */
export class Seals {
  readonly #secret: Buffer;

  constructor(folder: string) {
    const saved = new SavedState(folder, "secret", () => "");
    if (!saved.value)
      saved.change(() => {
        saved.value = randomBytes(32).toString("hex");
      });
    this.#secret = Buffer.from(saved.value, "hex");
  }

  /** `purpose` keeps a seal made for one thing from opening another. */
  of(purpose: string, content: string): string {
    return createHmac("sha256", this.#secret).update(`${purpose}\n${content}`).digest("hex");
  }

  holds(seal: string | undefined, purpose: string, content: string): boolean {
    const right = Buffer.from(this.of(purpose, content));
    const given = Buffer.from(seal ?? "");
    return given.length === right.length && timingSafeEqual(given, right);
  }

  /** A text that carries `content` and its end, to be opened by `open`. */
  ticket<Purpose extends keyof Tickets>(
    purpose: Purpose,
    content: Tickets[Purpose],
    seconds: number,
  ): string {
    const until = Date.now() + seconds * 1000;
    const body = Buffer.from(JSON.stringify({ ...content, until })).toString("base64url");
    return `${body}.${this.of(purpose, body)}`;
  }

  /** Nothing for a ticket that is not ours or too old. */
  open<Purpose extends keyof Tickets>(
    purpose: Purpose,
    ticket: string | undefined,
  ): Tickets[Purpose] | undefined {
    const [body = "", seal] = ticket?.split(".") ?? [];
    if (!this.holds(seal, purpose, body)) return undefined;
    const content = JSON.parse(Buffer.from(body, "base64url").toString()) as Tickets[Purpose] & {
      until: number;
    };
    return content.until > Date.now() ? content : undefined;
  }
}
