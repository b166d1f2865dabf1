import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** One JSON file of the data folder: read at start, written whole after each change. */
export class SavedState<Value> {
  value: Value;
  readonly #file: string;

  constructor(folder: string, name: string, first: () => Value) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.#file = join(folder, `${name}.json`);
    this.value = this.#read() ?? first();
  }

  change<Result>(step: (value: Value) => Result): Result {
    const result = step(this.value);
    const written = `${this.#file}.new`;
    writeFileSync(written, JSON.stringify(this.value, null, 2), { mode: 0o600 });
    renameSync(written, this.#file);
    return result;
  }

  #read(): Value | undefined {
    let text: string;
    try {
      text = readFileSync(this.#file, "utf8");
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
      throw error;
    }
    try {
      return JSON.parse(text) as Value;
    } catch (error) {
      // a service that does not start is worse than one that forgot; the file stays for whoever asks
      console.error(`${this.#file} cannot be read and is put aside:`, error);
      renameSync(this.#file, `${this.#file}.broken`);
      return undefined;
    }
  }
}
