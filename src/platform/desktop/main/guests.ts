import { type Choice, serveFileFields } from "#platform/desktop/main/choosers.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type { CookieJar } from "#platform/desktop/main/cookieJar.ts";
import { watchFiles } from "#platform/desktop/main/frameFiles.ts";
import { watchKeys } from "#platform/desktop/main/frameKeys.ts";
import type { FrameOwner } from "#platform/desktop/main/requests.ts";
import type { Window } from "#platform/desktop/main/window.ts";
import type { PressedKey } from "#platform/desktop/protocol.ts";

/**
 * Foreign pages inside our windows. The page that made a guest's frame is asked before each
 * navigation and hears what happens in it; the guest has `guestBridge.sendMessageToHost` and no more.
 */
interface Guest extends FrameOwner {
  id: string;
  window: Window;
  session?: Session;
}

const BRIDGE = `(() => {
  const send = globalThis.__guestMessage;
  delete globalThis.__guestMessage;
  globalThis.guestBridge = Object.freeze({
    sendMessageToHost: (channel = "ping", data) => send(JSON.stringify([String(channel), data])),
  });
})()`;

export interface GuestSurroundings {
  cookies: CookieJar;
  chooseFiles(choice: Choice): Promise<readonly string[]>;
  /** A link in a frame that is no guest; a guest's page decides about its links. */
  onWindowAsked(window: Window, address: string): void;
}

export class Guests {
  readonly #around: GuestSurroundings;
  readonly #byFrame = new Map<string, Guest>();
  readonly #questions = new Map<number, (allowed: boolean) => void>();
  #lastQuestion = 0;

  constructor(around: GuestSurroundings) {
    this.#around = around;
  }

  ownerOf(frameId: string): FrameOwner | undefined {
    return this.#byFrame.get(frameId);
  }

  /** The page has put a frame without an address into its document. */
  async open(window: Window, id: string): Promise<void> {
    const session = await window.session();
    const { result } = await session.send("Runtime.evaluate", {
      expression: `document.querySelector(${JSON.stringify(`iframe[data-guest="${id}"]`)})`,
    });
    if (!result.objectId) throw new Error(`no frame for the guest ${id}`);
    const { node } = await session.send("DOM.describeNode", { objectId: result.objectId });
    if (!node.frameId) throw new Error(`${id} is no frame`);
    this.#byFrame.set(node.frameId, {
      id,
      window,
      guestMayLoad: (address) => this.#ask(window, id, address),
    });
  }

  answer(question: number, allowed: boolean): void {
    this.#questions.get(question)?.(allowed);
    this.#questions.delete(question);
  }

  async run(window: Window, id: string, script: string): Promise<unknown> {
    const guest = [...this.#byFrame.values()].find(
      (each) => each.window === window && each.id === id,
    );
    if (!guest?.session) throw new Error("the guest has no page yet");
    return guest.session.evaluate(script);
  }

  /** One of them, or all of a window whose document is gone. */
  close(window: Window, id?: string): void {
    for (const [frameId, guest] of this.#byFrame)
      if (guest.window === window && (id === undefined || guest.id === id))
        this.#byFrame.delete(frameId);
  }

  /** A frame or worker of a window got a process of its own and waits to be let go. */
  async attached(window: Window, session: Session): Promise<void> {
    const guest = this.#byFrame.get(session.targetId);
    if (guest && session.targetType !== "worker") {
      guest.session = session;
      await this.#prepare(window, guest, session);
    } else session.on("Page.windowOpen", ({ url }) => this.#around.onWindowAsked(window, url));
    await letGo(session, {
      chooseFiles: (choice) => this.#around.chooseFiles({ ...choice, over: window.systemId }),
      tellKey: (key) => window.send("desktop:frame-key", key),
      tellFiles: () => window.send("desktop:frame-files"),
    });
  }

  async #prepare(window: Window, { id }: Guest, session: Session): Promise<void> {
    const tell = (event: string, ...args: unknown[]) =>
      window.send("desktop:guest", id, event, ...args);
    session.on("Page.domContentEventFired", () => tell("ready"));
    session.on("Page.frameNavigated", ({ frame }) => {
      if (frame.id !== session.targetId) return;
      if (frame.unreachableUrl) tell("loadFailed", frame.unreachableUrl, "unreachable");
      else tell("navigated", frame.url);
    });
    session.on("Page.windowOpen", ({ url }) => tell("windowAsked", url));
    session.on("Runtime.bindingCalled", ({ name, payload }) => {
      if (name !== "__guestMessage") return;
      try {
        const [channel, data] = JSON.parse(payload) as [string, unknown];
        tell("message", channel, data);
      } catch {
        // the page has changed what its bridge writes with
      }
    });
    await Promise.all([
      session.send("Page.enable", {}),
      session.send("Runtime.enable"),
      session.send("Runtime.addBinding", { name: "__guestMessage" }),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source: BRIDGE }),
      this.#around.cookies.watch(session),
    ]);
  }

  /** A busy page answers late; who refused in its name would leave the guest's place empty for ever. */
  #ask(window: Window, id: string, address: string): Promise<boolean> {
    const question = ++this.#lastQuestion;
    return new Promise((resolve) => {
      this.#questions.set(question, resolve);
      window.send("desktop:guest", id, "willNavigate", address, question);
    });
  }
}

interface FrameSurroundings extends Pick<GuestSurroundings, "chooseFiles"> {
  tellKey(key: PressedKey): void;
  tellFiles(): void;
}

/** A frame's own frames wait in the same way. */
async function letGo(session: Session, around: FrameSurroundings): Promise<void> {
  if (session.targetType !== "worker") {
    session.on("Target.attachedToTarget", ({ sessionId }) => {
      letGo(session.chromium.session(sessionId), around).catch(() => {}); // gone again
    });
    await Promise.all([
      session.send("Page.enable", {}),
      serveFileFields(session, around.chooseFiles),
      watchKeys(session, around.tellKey),
      watchFiles(session, around.tellFiles),
      session.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: "iframe" }, { type: "worker" }, { exclude: true }],
      }),
    ]);
  }
  session.tell("Runtime.runIfWaitingForDebugger");
}
