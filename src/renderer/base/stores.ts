import { openStores } from "#common/stores/openStores.ts";
import { host } from "#platform/desktop/page/host.ts";

/** The program's stores, mirrored in this page: a read costs nothing. */
export const {
  localStore,
  downloaderStore,
  tempFileStore,
  shortcutStore,
  featureSwitchStore,
  beforeLiveDetectStore,
  duringLiveDetectStore,
  afterLiveReviewStore,
  commodityStore,
  userGuideStore,
  liveCopilotStore,
  configLocalStore,
  oqmConfigStore,
  rapidModeStore,
  sdkConfigStore,
  stateMarkStore,
  sourceEditStore,
} = openStores(host.openStore);
