import { existsSync } from "node:fs";
import { mkdir, readdir, rm } from "node:fs/promises";
import { join } from "node:path";

import { versionGreater } from "#common/version.ts";
import { isVersion } from "#platform/system/installedVersions.ts";
import { diskSpace } from "#platform/system/load.ts";
import { downloadFile } from "#platform/system/resumedDownload.ts";
import {
  type Asker,
  checkPackage,
  type LatestVersion,
  loadLatestVersion,
  packageOf,
} from "#services/update/updateFeed.ts";

export interface FetchedUpdate {
  latest: LatestVersion;
  /** The checked package. */
  archive: string;
}

export interface UpdateSearch {
  asker: Asker;
  /** Packages, and what has come of them. */
  folder: string;
  signal?: AbortSignal;
  onFound?(latest: LatestVersion): void;
  onProgress?(received: number, total: number): void;
}

/**
 * So many times its size must be free for a package: for itself, for what it unpacks to, and for what the host
 * records meanwhile.
 */
const ROOM = 4;

/** Brings the package of a newer version, checked; nothing when there is none. */
export async function fetchUpdate(search: UpdateSearch): Promise<FetchedUpdate | undefined> {
  const { asker, folder, signal, onFound, onProgress } = search;
  const latest = await loadLatestVersion(asker);
  if (!isVersion(latest.version) || !versionGreater(latest.version, asker.version))
    return undefined;
  onFound?.(latest);
  const expected = packageOf(latest);
  await mkdir(folder, { recursive: true });
  const name = `${latest.version}.zip`;
  for (const other of await readdir(folder))
    if (!other.startsWith(name)) await rm(join(folder, other), { recursive: true, force: true });

  const archive = join(folder, name);
  if (existsSync(archive)) {
    // an earlier run has brought it; the same number may have been published anew since
    const isRight = await checkPackage(archive, expected).then(
      () => true,
      () => false,
    );
    if (isRight) return { latest, archive };
    await rm(archive);
  }
  if ((await diskSpace(folder)) < ROOM * expected.size) {
    await rm(folder, { recursive: true }); // with what an earlier try has left
    throw new Error("the disk has no room for the update");
  }
  await downloadFile({
    address: expected.address,
    path: archive,
    headers: { ...asker },
    ...(signal && { signal }),
    ...(onProgress && { onProgress }),
    check: (part) => checkPackage(part, expected),
  });
  return { latest, archive };
}
