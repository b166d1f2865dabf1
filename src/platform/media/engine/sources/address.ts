import { fileAddress } from "#platform/desktop/page/files.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** Where a picture's or video's settings say it lies; empty while they name nothing. */
export function addressIn(settings: Settings): string {
  const isLocal = settings["is_local_file"];
  const [file, local, input] = ["file", "local_file", "input"].map((name) =>
    textOf(settings[name]),
  );
  if (isOn(isLocal)) return local || file || input || "";
  if (isLocal === undefined) return file || input || local || "";
  return input || file || "";
}

/** The same as an address that a page can load. */
export function loadable(address: string): string {
  if (/^(https?|data|blob):/i.test(address)) return address;
  return fileAddress(address.replace(/^file:\/\//i, ""));
}

/** Stored flags come as true and as "true". */
export function isOn(value: unknown): boolean {
  return value === true || value === "true";
}

export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

export function numberOf(value: unknown, otherwise: number): number {
  const number = typeof value === "string" && value !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : otherwise;
}
