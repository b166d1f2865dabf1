import type { Levels } from "#platform/media/protocol.ts";

/** In milliseconds; who shows levels says so every second. A port does not tell that its page has gone. */
const READS_WITHIN = 3000;

/** The pages that show levels, as long as somebody sees them there. */
export class LevelReaders {
  readonly #heard = new Map<MessagePort, number>();
  readonly #tell: (isAny: boolean) => void;
  #isAny = false;

  constructor(tell: (isAny: boolean) => void) {
    this.#tell = tell;
  }

  add(port: MessagePort): void {
    port.addEventListener("message", () => {
      this.#heard.set(port, performance.now());
      this.#note(true);
    });
    port.start();
  }

  send(levels: Levels): void {
    const since = performance.now() - READS_WITHIN;
    const reading = [...this.#heard].filter(([, heard]) => heard > since);
    for (const [port] of reading) port.postMessage(levels);
    this.#note(reading.length > 0);
  }

  #note(isAny: boolean): void {
    if (isAny === this.#isAny) return;
    this.#isAny = isAny;
    this.#tell(isAny);
  }
}
