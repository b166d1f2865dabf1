import type { FromPageModule, ToPageModule } from "#gateway/protocol/pageModule.ts";

/** Milliseconds within which a page module answers. */
const PATIENCE = 5000;

type Answer = Extract<FromPageModule, { type: "answer" }>;

/** Asks a page module of the service by name, wherever in this window it is shown. */
export class ModuleClient {
  readonly #open = new Map<number, (answer: Omit<Answer, "type" | "number">) => void>();
  #send: ((message: ToPageModule) => void) | undefined;
  #last = 0;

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

  /** For the frame that shows the page: where requests go from now on. Returns what ends that. */
  attach(send: (message: ToPageModule) => void): () => void {
    this.#send = send;
    return () => {
      if (this.#send === send) this.#send = undefined;
    };
  }

  take({ number, ...answer }: Answer): void {
    this.#open.get(number)?.(answer);
  }
}
