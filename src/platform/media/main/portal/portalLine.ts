import { once } from "node:events";

import type { MessageBus } from "@homebridge/dbus-native";

/**
 * A line to the desktop's portal, through which the host shares his screens where no program may look at them by
 * itself. What he shares is shared for as long as its line is open.
 */

const PORTAL = "org.freedesktop.portal.Desktop";
const PATH = "/org/freedesktop/portal/desktop";
const CAST = "org.freedesktop.portal.ScreenCast";
const REQUEST = "org.freedesktop.portal.Request";
const SESSION = "org.freedesktop.portal.Session";

const SourceKind = { SCREEN: 1, WINDOW: 2 } as const;
const Pointer = { HIDDEN: 1, IN_PICTURE: 2 } as const;
const UNTIL_REVOKED = 2;

export interface ScreenShare {
  /** Of PipeWire, where the pictures are. */
  readonly node: number;
  /** With it the same screen is shared again without a question, once; each share has a new one. */
  readonly token: string | undefined;
}

/** The host has refused, or his desktop's window has ended without an answer. */
export class Refused extends Error {}

/** The values of a dictionary as the package reads them: each with its own type. */
type Entries = readonly (readonly [name: string, value: readonly [type: unknown, [unknown]]])[];
type Options = Readonly<Record<string, string | number>>;

export class PortalLine {
  /** The host has stopped what he shares, or has refused it. */
  readonly stopped: Promise<void>;
  readonly #bus: MessageBus;
  /** There is no message bus any more, or nobody needs the line. */
  readonly #broken: Promise<never>;
  #stop = () => {};
  #requests = 0;

  /** Fails where the desktop has no message bus. */
  static async open(): Promise<PortalLine> {
    const { sessionBus } = await import("@homebridge/dbus-native");
    const line = new PortalLine(sessionBus());
    await line.#greeted();
    return line;
  }

  private constructor(bus: MessageBus) {
    this.#bus = bus;
    this.stopped = new Promise((resolve) => (this.#stop = resolve));
    this.#broken = new Promise((_, reject) => {
      bus.connection.on("error", reject);
      bus.connection.stream.on("close", () => reject(new Error("the line is closed")));
    });
    this.#broken.catch(() => {}); // who waits for an answer hears of it
  }

  /** The package's first call gives the line its name, and is answered before any of ours. */
  async #greeted(): Promise<void> {
    await Promise.race([once(this.#bus.connection, "connect"), this.#broken]);
    for (const member of [REQUEST, SESSION])
      await this.#answered((reply) =>
        this.#bus.addMatch(`type='signal',interface='${member}'`, reply),
      );
  }

  /** Whether its chooser knows windows, too. */
  async offersWindows(): Promise<boolean> {
    const call = { interface: "org.freedesktop.DBus.Properties", member: "Get" };
    const kinds = await this.#call(call, "ss", CAST, "AvailableSourceTypes");
    const [, [value]] = kinds as Entries[number][1];
    return (Number(value) & SourceKind.WINDOW) !== 0;
  }

  /** The host chooses a screen, unless `token` says which one he has chosen before. */
  async shareScreen(withPointer: boolean, token?: string): Promise<ScreenShare> {
    const created = await this.#request("CreateSession", "", [], { session_handle_token: "share" });
    const session = String(created["session_handle"]);
    this.#bus.signals.once(this.#bus.mangle(session, SESSION, "Closed"), this.#stop);
    await this.#request("SelectSources", "o", [session], {
      types: SourceKind.SCREEN,
      cursor_mode: withPointer ? Pointer.IN_PICTURE : Pointer.HIDDEN,
      persist_mode: UNTIL_REVOKED,
      ...(token && { restore_token: token }),
    });
    const shared = await this.#request("Start", "os", [session, ""], {});
    const [[node] = []] = shared["streams"] as [node: number][];
    if (node === undefined) throw new Error("the portal shares nothing");
    const next = shared["restore_token"];
    return { node, token: typeof next === "string" ? next : undefined };
  }

  end(): void {
    this.#bus.connection.stream.destroy();
  }

  /** What the host may have to answer comes as a signal, on a path that is known before. */
  async #request(
    member: string,
    signature: string,
    values: readonly string[],
    options: Options,
  ): Promise<Readonly<Record<string, unknown>>> {
    const token = `request${++this.#requests}`;
    const caller = this.#bus.name?.slice(1).replaceAll(".", "_");
    const path = `${PATH}/request/${caller}/${token}`;
    const answer = once(this.#bus.signals, this.#bus.mangle(path, REQUEST, "Response"));
    const given = Object.entries({ ...options, handle_token: token }).map(([name, value]) => [
      name,
      [typeof value === "string" ? "s" : "u", value],
    ]);
    await this.#call({ interface: CAST, member }, `${signature}a{sv}`, ...values, given);
    const refused = this.stopped.then(() => {
      throw new Refused("the host shares nothing");
    });
    const [[code, results]] = (await Promise.race([answer, this.#broken, refused])) as [
      [code: number, results: Entries],
    ];
    if (code !== 0) throw new Refused(`the portal ends ${member} with ${code}`);
    return Object.fromEntries(results.map(([name, [, [value]]]) => [name, value]));
  }

  #call(
    call: { interface: string; member: string },
    signature: string,
    ...body: unknown[]
  ): Promise<unknown> {
    const message = { ...call, destination: PORTAL, path: PATH, signature, body };
    return this.#answered((reply) => this.#bus.invoke(message, reply));
  }

  #answered(ask: (reply: (error: unknown, value?: unknown) => void) => void): Promise<unknown> {
    const answer = new Promise((resolve, reject) => {
      ask((error, value) => {
        if (error) reject(new Error(textOfError(error)));
        else resolve(value);
      });
    });
    return Promise.race([answer, this.#broken]);
  }
}

function textOfError(error: unknown): string {
  const { name, message } = error as { name?: string; message?: string };
  return `${name}: ${message}`;
}
