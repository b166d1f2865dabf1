import { openStores } from "#common/openStores.ts";
import { shell } from "#platform/desktop/page/shell.ts";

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
  lastAnswersStore,
  commodityStore,
  userGuideStore,
  liveCopilotStore,
  configLocalStore,
  oqmConfigStore,
  rapidModeStore,
  sdkConfigStore,
  stateMarkStore,
  sourceEditStore,
} = openStores(shell.openStore);
