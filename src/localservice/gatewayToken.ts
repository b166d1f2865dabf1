import { randomBytes } from "node:crypto";

import { tokenIn } from "#gateway/protocol/cookies.ts";
import type { Seals } from "#localservice/seals.ts";

const LIFETIME = 2 * 3_600_000;

export type TokenState = "missing" | "expired" | "foreign" | "good";

/**
 * The tokens that sign gateway calls. One is `token_issued` with a seal beside it, so that none has to be
 * remembered. Calls that cross domains carry both in one value: `token_issued;seal`.
 */
export class GatewayTokens {
  /** Tokens issued before count as expired. */
  #oldest = 0;
  readonly #seals: Seals;

  constructor(seals: Seals) {
    this.#seals = seals;
  }

  issue(): { value: string; seal: string } {
    const value = `${randomBytes(16).toString("hex")}_${Date.now()}`;
    return { value, seal: this.#seals.of("gateway", value) };
  }

  check(value = "", seal = ""): TokenState {
    if (!tokenIn(value)) return "missing";
    if (!this.#seals.holds(seal, "gateway", value)) return "foreign";
    const issued = Number(value.split("_")[1]);
    return issued < Math.max(this.#oldest, Date.now() - LIFETIME) ? "expired" : "good";
  }

  expireAll(): void {
    this.#oldest = Date.now() + 1;
  }
}
