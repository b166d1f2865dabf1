import { createHash, createPublicKey, verify } from "node:crypto";
import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import { pipeline } from "node:stream/promises";

import { parse } from "yaml";

import { settings } from "#common/settings.ts";

/** The newest version, as the update service describes it. */
export interface LatestVersion {
  version: string;
  /** Older ones may not run on. */
  minVersion?: string;
  /** Where the host can fetch it by hand. */
  path?: string;
  changeLog?: string;
  files?: readonly PackageFile[];
}

export interface PackageFile {
  url: string;
  /** Bytes. */
  size: number;
  /** Base64. */
  sha512: string;
  /** Of the digest, by the maker's key; base64. */
  signature?: string;
}

const APP_CODE = "com.quistal.orvessa.liveconsole";
const PATIENCE = 5000;
const feedAddress = () => `${settings.updateAddress}/api/open/latest.yml`;

/** Who asks; the service may answer each host differently. */
export interface Asker {
  uid: string;
  version: string;
}

export async function loadLatestVersion(asker: Asker, patience = PATIENCE): Promise<LatestVersion> {
  const query = new URLSearchParams({ ...asker, appCode: APP_CODE, platform: "win32" });
  const response = await fetch(`${feedAddress()}?${query.toString()}`, {
    headers: { ...asker, appCode: APP_CODE },
    signal: AbortSignal.timeout(patience),
  });
  const latest = parse(await response.text()) as Partial<LatestVersion> | null;
  if (!response.ok || typeof latest?.version !== "string")
    throw new Error(`the update service answered with ${response.status}`);
  return { ...latest, version: latest.version };
}

/** The package that the feed names, or why it is not to be trusted. */
export function packageOf({ files }: LatestVersion): PackageFile & { address: string } {
  // the digest is worth as much as the way by which it came
  const { protocol, hostname } = new URL(feedAddress());
  if (protocol !== "https:" && !/(^|\.)localhost$/.test(hostname))
    throw new Error("the update service must be reached over https");
  const file = files?.[0];
  if (!file?.url || !(file.size > 0) || !file.sha512)
    throw new Error("the feed names no package with size and digest");
  return { ...file, address: new URL(file.url, feedAddress()).href };
}

/** Throws unless the file on the disk is the very one that the feed describes. */
export async function checkPackage(path: string, expected: PackageFile): Promise<void> {
  const { size } = await stat(path);
  if (size !== expected.size)
    throw new Error(`the package has ${size} bytes instead of ${expected.size}`);
  const hash = createHash("sha512");
  await pipeline(createReadStream(path), hash);
  const digest = hash.digest();
  if (digest.toString("base64") !== expected.sha512)
    throw new Error("the package is not the one that was published: its digest differs");
  if (!settings.updateKey) return;
  const key = createPublicKey({
    key: Buffer.from(settings.updateKey, "base64"),
    format: "der",
    type: "spki",
  });
  if (!verify(null, digest, key, Buffer.from(expected.signature ?? "", "base64")))
    throw new Error("the package is not signed by its maker");
}
