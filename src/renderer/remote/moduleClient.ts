import type { PageModuleTalk, ToPageModule } from "#gateway/protocol/pageModule.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** Milliseconds within which a page module answers. */
const PATIENCE = 5000;

type Answer = Extract<PageModuleTalk, { type: "answer" }>;
type Act = (...args: readonly unknown[]) => unknown;

/** What the program does for a page module that asks, and what it hears from it, by name. */
export interface ModuleServices {
  readonly answers?: Readonly<Record<string, Act>>;
  readonly hears?: Readonly<Record<string, Act>>;
}

/** Talks with a page module of the service, wherever in this window it is shown. */
export class ModuleClient {
  readonly #services: ModuleServices;
  readonly #open = new Map<number, (answer: Omit<Answer, "type" | "number">) => void>();
  #send: ((message: ToPageModule) => void) | undefined;
  #last = 0;

  constructor(services: ModuleServices = {}) {
    this.#services = services;
  }

  /** Fails when the page is not there, does not answer in time, or says so. */
  async request(name: string, ...args: readonly unknown[]): Promise<unknown> {
    const send = this.#send;
    if (!send) throw new Error(`nobody is there to answer ${name}`);
    const number = ++this.#last;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const { value, failure } = await new Promise<{ value?: unknown; failure?: string }>(
      (resolve) => {
        this.#open.set(number, resolve);
        timer = setTimeout(() => resolve({ failure: `${name} was not answered` }), PATIENCE);
        send({ type: "request", number, name, args });
      },
    );
    clearTimeout(timer);
    this.#open.delete(number);
    if (failure !== undefined) throw new Error(failure);
    return value;
  }

  /** A page that is not there hears nothing. */
  tell(name: string, ...args: readonly unknown[]): void {
    this.#send?.({ type: "event", name, args });
  }

  /** For the frame that shows the page: where messages go from now on. Returns what ends that. */
  attach(send: (message: ToPageModule) => void): () => void {
    this.#send = send;
    return () => {
      if (this.#send === send) this.#send = undefined;
    };
  }

  take(message: PageModuleTalk): void {
    const { answers = {}, hears = {} } = this.#services;
    if (message.type === "answer") this.#open.get(message.number)?.(message);
    else if (message.type === "request") void this.#answer(message, actOf(answers, message.name));
    else
      try {
        actOf(hears, message.name)?.(...message.args);
      } catch (error) {
        rendererLogger.error("[page-module]", message.name, error);
      }
  }

  async #answer(
    { number, name, args }: Extract<PageModuleTalk, { type: "request" }>,
    act: Act | undefined,
  ): Promise<void> {
    try {
      if (!act) throw new Error(`no request ${name}`);
      this.#send?.({ type: "answer", number, value: await act(...args) });
    } catch (error) {
      rendererLogger.error("[page-module]", name, error);
      this.#send?.({ type: "answer", number, failure: String(error) });
    }
  }
}

/** The name is the page's own word. */
const actOf = (acts: Readonly<Record<string, Act>>, name: string): Act | undefined =>
  Object.hasOwn(acts, name) ? acts[name] : undefined;
