import {
  type QvConfigKey,
  qvConfigAddress,
  QvConfigIds,
  qvConfigRecord,
} from "#common/qvConfig.ts";
import { isPreAtLoad } from "#renderer/base/appInfo.ts";
import { getJson } from "#renderer/base/getJson.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** The document as it stands; its readers know its fields. */
export type QvDocument = Readonly<Record<string, unknown>>;

/** A remote configuration document by name; nothing when it cannot be had. Fails for an unknown name. */
export async function queryQvConfigByKey(key: QvConfigKey): Promise<QvDocument | undefined> {
  if (!Object.hasOwn(QvConfigIds, key)) {
    const error = new Error(`QV 配置不存在: ${key}`);
    rendererLogger.error("[QV] queryQvConfigByKey error: ", error);
    throw error;
  }
  const { id, isPre, isQv3 } = qvConfigRecord(key, isPreAtLoad);
  return loadQvConfig(id, { usePre: isPre, useQv3: isQv3 });
}

/** The engine's start waits for some of them, and there is a way on without each. */
const PATIENCE = 10_000;

/** A document by its record's id. Never fails. */
export async function loadQvConfig(
  id: string,
  { usePre = false, useQv3 = false } = {},
): Promise<QvDocument | undefined> {
  try {
    return await getJson<QvDocument>(
      qvConfigAddress({ id, isPre: usePre, isQv3: useQv3 }),
      PATIENCE,
    );
  } catch (error) {
    rendererLogger.info("[App]load qv config fail", id, error);
    return undefined;
  }
}

/** What the workbench watches for while it streams. */
export const queryExceptionDetectConfig = () => queryQvConfigByKey("EXCEPTION_DETECT_CONFIG");
