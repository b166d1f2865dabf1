import { createHash } from "node:crypto";
import { networkInterfaces, release, type } from "node:os";

import { settings } from "#common/settings.ts";
import { PatientSender } from "#telemetry/main/patientSender.ts";
import { OqtCore } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

const LOG_KEY = "/oqt.1.1";
const RUNTIME = "node";
const NO_ADDRESS = "00:00:00:00:00:00";

/** The experience tracker of a process without pages: it posts its payloads itself. */
export class OqtNodeCore extends OqtCore {
  readonly #sender = new PatientSender((error) => console.log("[OQT] send fail", error));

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
    if (this.config["debug"]) console.log("[OQT] send", payload);
    const body = JSON.stringify({ gokey: encodeURIComponent(payload), gmkey: "EXP" });
    this.#sender.send(String(this.config["endpoint_url"]), body);
  }
}

function firstHardwareAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  return addresses.find(({ mac }) => !/^0{1,2}([:-]0{1,2}){5}$/.test(mac))?.mac ?? NO_ADDRESS;
}
