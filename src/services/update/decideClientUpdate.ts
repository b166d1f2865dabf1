import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { versionGreater } from "#common/version.ts";
import { fetchRemoteDocument } from "#services/remoteConfig.ts";
import { type LatestVersion, loadLatestVersion } from "#services/update/updateFeed.ts";

export interface ClientUpdate {
  forceUpdate: boolean;
  latestVersionInfo: LatestVersion;
}

interface UserRule {
  uidList: readonly string[];
  updateVersion: string;
}

/** Who must update, who need not: a remote document. */
export interface ForceUpdateRules {
  forceUpdateByUid?: readonly { uid: string; updateVersion: string }[];
  forceUpdateByTopAnchor?: UserRule;
  forceUpdateByNotTopAnchor?: UserRule;
  notForceUpdateVersions?: readonly string[];
  notForceUpdateIds?: readonly string[];
  disableVersions?: readonly string[];
}

/** Nothing when no update is due or nobody can tell. */
export async function showClientUpdate(
  localStore: LocalStore,
  log: Logger,
): Promise<ClientUpdate | undefined> {
  const text = (key: SettingKey) => textOf(localStore.get(key));
  const loginId = text(StoreKey.LOGIN_ID);
  const userId = text(StoreKey.MAIN_USER_ID) || loginId;
  const version = text(StoreKey.APP_VERSION);
  const isPre = isPreEnvironment(localStore);
  const id = isPre ? settings.forceUpdatePreConfigId : settings.forceUpdateConfigId;
  try {
    const [latest, rules] = await Promise.all([
      loadLatestVersion({ uid: loginId, version }),
      id ? fetchRemoteDocument({ id, isPre, isQv3: true }, log) : {},
    ]);
    // they may say that this host is never forced
    if (!rules) throw new Error("nobody can say who must update");
    const update = decideClientUpdate(latest, rules, { userId, version });
    log.info("showClientUpdate", userId, version, latest.version, update?.forceUpdate);
    return update;
  } catch (error) {
    log.error("showClientUpdate fail", error);
    return undefined;
  }
}

export function decideClientUpdate(
  latestVersionInfo: LatestVersion,
  rules: ForceUpdateRules,
  { userId, version }: { userId: string; version: string },
): ClientUpdate | undefined {
  const offered = { forceUpdate: false, latestVersionInfo };
  const own = rules.forceUpdateByUid?.find(({ uid }) => textOf(uid) === userId);
  if (own) return own.updateVersion === version ? undefined : offered;
  for (const rule of [rules.forceUpdateByTopAnchor, rules.forceUpdateByNotTopAnchor])
    if (rule?.uidList.includes(userId))
      return versionGreater(rule.updateVersion, version) ? offered : undefined;

  if (rules.notForceUpdateVersions?.includes(version)) return undefined;
  if (!versionGreater(latestVersionInfo.version, version)) return undefined;
  const isTooOld =
    rules.disableVersions?.includes(version) === true ||
    versionGreater(latestVersionInfo.minVersion ?? "", version);
  const forceUpdate = isTooOld && !rules.notForceUpdateIds?.includes(userId);
  return { forceUpdate, latestVersionInfo };
}
