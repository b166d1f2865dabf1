import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";

const MARK = "sealed:";
const CIPHER = "aes-256-gcm";
const IV_LENGTH = 12;
const TAG_LENGTH = 16;

/**
 * Protects single values in the store files. The key lies in a file that the user alone can read, so
 * a copy of the store files, such as an uploaded log package, shows nothing.
 */
export class SealedValues {
  readonly #keyFile: string;
  #key: Buffer | undefined;

  constructor(keyFile: string) {
    this.#keyFile = keyFile;
  }

  readonly seal = (value: unknown): string => {
    const iv = randomBytes(IV_LENGTH);
    const cipher = createCipheriv(CIPHER, this.#readKey(), iv);
    const text = Buffer.concat([cipher.update(JSON.stringify(value)), cipher.final()]);
    return MARK + Buffer.concat([iv, cipher.getAuthTag(), text]).toString("base64");
  };

  /** A value that was never sealed is answered as it is; one that this key does not open, by nothing. */
  readonly unseal = (stored: unknown): unknown => {
    if (typeof stored !== "string" || !stored.startsWith(MARK)) return stored;
    const bytes = Buffer.from(stored.slice(MARK.length), "base64");
    try {
      const decipher = createDecipheriv(CIPHER, this.#readKey(), bytes.subarray(0, IV_LENGTH));
      decipher.setAuthTag(bytes.subarray(IV_LENGTH, IV_LENGTH + TAG_LENGTH));
      const text = decipher.update(bytes.subarray(IV_LENGTH + TAG_LENGTH));
      return JSON.parse(Buffer.concat([text, decipher.final()]).toString());
    } catch (error) {
      console.error("[SealedValues]a stored value cannot be opened and counts as absent", error);
      return undefined;
    }
  };

  #readKey(): Buffer {
    this.#key ??= existingKey(this.#keyFile) ?? newKey(this.#keyFile);
    return this.#key;
  }
}

function existingKey(file: string): Buffer | undefined {
  try {
    const key = readFileSync(file);
    return key.length === 32 ? key : undefined;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}

function newKey(file: string): Buffer {
  const key = randomBytes(32);
  writeFileSync(file, key, { mode: 0o600 });
  return key;
}
