import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";

/** Rights that the service gives the host himself, not his main account. */
const ask = (...names: string[]) => liveConfigApi.queryPermissions(names, { queryMain: false });

export const queryPyxoSnapshotPermission = () => ask("openPyxoSnapshot");
export const queryPerformanceDetectPermission = () =>
  ask("openPerformanceDetect", "openMemryLimitDetect");
