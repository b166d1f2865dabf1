/** One request as the service saw it. No query, no body and no cookie: they hold tokens. */
export interface LoggedCall {
  number: number;
  /** Milliseconds since 1970. */
  time: number;
  host: string;
  method: string;
  path: string;
  status: number;
  took: number;
  /** Of a gateway call. */
  call?: string;
  ret?: string;
  account?: string;
}

const KEPT = 1000;

/** The last requests, newest last. */
export class CallLog {
  readonly #calls: LoggedCall[] = [];
  /** Higher than that of an earlier run: a control page that is open asks for what is newer. */
  #number = Date.now();

  add(call: Omit<LoggedCall, "number">): void {
    this.#calls.push({ number: ++this.#number, ...call });
    if (this.#calls.length > KEPT) this.#calls.shift();
  }

  since(number: number): LoggedCall[] {
    return this.#calls.filter((call) => call.number > number);
  }
}
