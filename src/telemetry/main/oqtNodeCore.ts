import { createHash } from "node:crypto";
import dns from "node:dns";
import { networkInterfaces, release, type } from "node:os";

import { settings } from "#common/config/settings.ts";
import { OfflineQueue } from "#telemetry/tracker/offlineQueue.ts";
import { OqtCore } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

const LOG_KEY = "/oqt.1.1";
const RUNTIME = "node";
const NO_ADDRESS = "00:00:00:00:00:00";
/** A connection that never came to be: the payload surely did not arrive. */
const UNREACHED = ["ECONNREFUSED", "ENETUNREACH", "EHOSTUNREACH", "ENOTFOUND", "EAI_AGAIN"];

/** The experience tracker of a process without pages: it posts its payloads itself. */
export class OqtNodeCore extends OqtCore {
  readonly offlineQueue = new OfflineQueue();
  #isSending = false;

  constructor(options: Fields) {
    const { host, protocol } = new URL(settings.experienceTrackerAddress);
    super({
      os: type(),
      os_version: release(),
      app_name: RUNTIME,
      app_version: process.version,
      device_id: createHash("md5").update(firstHardwareAddress()).digest("hex"),
      platform: RUNTIME,
      ...options,
      endpoint: options["endpoint"] ?? host,
    });
    this.config["endpoint_url"] = `${protocol}//${String(this.config["endpoint"])}${LOG_KEY}`;
  }

  send(payload: string): void {
    this.offlineQueue.add(payload);
    void this.#sendWaiting();
  }

  /** One after the other, so that the service reads them in order. Without a network they wait. */
  async #sendWaiting(): Promise<void> {
    if (this.#isSending) return;
    this.#isSending = true;
    try {
      for (;;) {
        const payload = this.offlineQueue.first;
        if (payload === undefined || !(await this.#isOnline())) return;
        if (this.config["debug"]) console.log("[OQT] send", payload);
        const problem = await this.#post(payload);
        if (UNREACHED.includes(codeOf(problem))) return;
        if (problem) console.log("[OQT] send fail", problem);
        this.offlineQueue.remove(payload);
      }
    } finally {
      this.#isSending = false;
    }
  }

  async #isOnline(): Promise<boolean> {
    const name = String(this.config["endpoint"]).replace(/:\d+$/, "");
    return new Promise((resolve) => {
      dns.lookup(name, (error) => resolve(!error));
    });
  }

  async #post(payload: string): Promise<unknown> {
    const body = JSON.stringify({ gokey: encodeURIComponent(payload), gmkey: "EXP" });
    try {
      await fetch(String(this.config["endpoint_url"]), { method: "POST", body });
      return undefined;
    } catch (error) {
      return error;
    }
  }
}

function codeOf(error: unknown): string {
  const { cause } = (error ?? {}) as { cause?: { code?: string; errors?: { code?: string }[] } };
  return cause?.code ?? cause?.errors?.[0]?.code ?? "";
}

function firstHardwareAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  return addresses.find(({ mac }) => !/^0{1,2}([:-]0{1,2}){5}$/.test(mac))?.mac ?? NO_ADDRESS;
}
