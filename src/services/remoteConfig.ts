import type { Logger } from "#common/logger.ts";
import {
  type QvConfigKey,
  qvConfigAddress,
  type QvConfigRecord,
  qvConfigRecord,
} from "#common/qvConfig.ts";

/** A document that a run begins with. */
export interface RemoteConfigEntry {
  key: QvConfigKey;
  description: string;
  /** Gets nothing when the document could not be had. */
  processor: (document: Readonly<Record<string, unknown>> | undefined) => void;
}

/** So long is a service waited for that takes the request and does not answer. */
const PATIENCE = 10_000;

export async function fetchRemoteDocument(
  record: QvConfigRecord,
  log: Logger,
): Promise<Readonly<Record<string, unknown>> | undefined> {
  try {
    const signal = AbortSignal.timeout(PATIENCE);
    const response = await fetch(qvConfigAddress(record), { signal });
    const document: unknown = await response.json();
    if (!response.ok || typeof document !== "object" || document === null)
      throw new Error(`answered with ${response.status}`);
    return document as Record<string, unknown>;
  } catch (error) {
    log.info("[App]load qv config fail", record.id, error);
    return undefined;
  }
}

/** Completes when every entry is done; a failing one keeps no other back. */
export async function loadRemoteConfigs(
  entries: readonly RemoteConfigEntry[],
  isPre: boolean,
  log: Logger,
): Promise<void> {
  await Promise.all(
    entries.map(async ({ key, description, processor }) => {
      try {
        processor(await fetchRemoteDocument(qvConfigRecord(key, isPre), log));
        log.info(`[App] ${description} 配置获取成功`);
      } catch (error) {
        log.error(`[App] ${description} 配置获取失败:`, error);
      }
    }),
  );
}
