import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { initAntiBotGuard } from "#gateway/client/antiBotGuard.ts";
import { verifyLogin } from "#gateway/client/verifyLogin.ts";
import { installVgateGlobal } from "#gateway/client/vgateGlobal.ts";
import { getJson } from "#renderer/base/getJson.ts";
import { NATIVE_SDK_DATA_DIR, writeInfoToLocalPath } from "#renderer/base/jsonFiles.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { pageLoaded } from "#renderer/base/pageLoaded.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { subscribeGlobalAnchorTopic } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { followSounds } from "#streaming/audio/followSounds.ts";
import { followLyrics } from "#streaming/audio/lyricHelper.ts";
import { keepMusicVolume } from "#streaming/audio/musicVolume.ts";
import { takeRoomStatusBack } from "#streaming/diagnostics/roomStatusAnswers.ts";
import { followViolations } from "#streaming/diagnostics/violations.ts";
import { followCards } from "#streaming/direction/goods/materialCards.ts";
import { followProductCards } from "#streaming/direction/goods/pushedCards.ts";
import { followTimepoint } from "#streaming/direction/goods/timepoint.ts";
import { followProjections } from "#streaming/direction/projections.ts";
import { followPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import { followMicrophone } from "#streaming/linkmic/ownVoice.ts";
import { openFooterSurveys } from "#streaming/live/footerSurveys.ts";
import { takeGamesBack } from "#streaming/live/games/runningGames.ts";
import { playGifts } from "#streaming/live/gifts/giftPlayer.ts";
import { takePanelsBack } from "#streaming/live/panelAnswers.ts";
import { messagesToAll } from "#streaming/live/pushMessages.ts";
import { followChoiceLinks } from "#streaming/live/schemaChoice.ts";
import { routeChildWindowMessages } from "#streaming/requests/serve.ts";
import { playAtmosphere } from "#streaming/start/atmosphere.ts";
import { serveCacheManager } from "#streaming/start/cacheManager.ts";
import { guardWorkbench } from "#streaming/start/closing.ts";
import { registerEngineRecovery } from "#streaming/start/engineRecovery.ts";
import { askForEngineStart, frontAddress } from "#streaming/start/engineRequests.ts";
import { followEngine } from "#streaming/start/engineWork.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import { enterLive, followLiveChanges } from "#streaming/start/liveChanges.ts";
import { checkHasLiveList } from "#streaming/start/liveList.ts";
import { followCurrentLive } from "#streaming/start/liveWork.ts";
import { prefetchMaterialLists } from "#streaming/start/materialDownloads.ts";
import { reportRendererMemoryInfo } from "#streaming/start/memoryReport.ts";
import { followLogin } from "#streaming/start/otherAccount.ts";
import { queryClockGap, watchClockGap } from "#streaming/start/serviceClock.ts";
import { loadLiveSelector, loadModules } from "#streaming/start/serviceModules.ts";
import { awaitPublishRight } from "#streaming/start/settleIn.ts";
import { reportToSupport } from "#streaming/start/supportProcess.ts";
import { reportVideoSlides } from "#streaming/start/videoSlides.ts";
import { countDownDelay } from "#streaming/state/delayStream.ts";
import { leaveForLogin } from "#streaming/state/ownWindow.ts";
import { pageState } from "#streaming/state/pageState.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";
import { runTimerGroups } from "#streaming/timer/timerGroups.ts";

/** Begins its work and waits for nothing; may return what ends it with the page. */
type Step = (store: RootStore) => (() => void) | void;

/** In this order; each writes fields of its own, whenever its answers arrive. */
const steps: readonly Step[] = [
  guardAgainstBots,
  () => installVgateGlobal(),
  followSounds,
  startEngine,
  keepFrontConfig,
  countAllGifts,
  findLives,
  warnWhenOffline,
  followLogin,
  takeMountArguments,
  ({ streaming }) => followLiveChanges(streaming),
  routeChildWindowMessages,
  followEngine,
  playGifts,
  takeGamesBack,
  takePanelsBack,
  takeRoomStatusBack,
  followViolations,
  followCards,
  followProductCards,
  followLyrics,
  followProjections,
  followMicrophone,
  keepMusicVolume,
  followPureStream,
  followTimepoint,
  openFooterSurveys,
  ({ user }) => void pageLoaded.then(() => loadModules(user.userId)),
  () => void pageLoaded.then(loadLiveSelector),
  loadWhenIdle,
  () => subscribeGlobalAnchorTopic(messagesToAll),
  registerEngineRecovery,
  followCurrentLive,
  countDownDelay,
  reportVideoSlides,
  playAtmosphere,
  ({ streaming }) => runTimerGroups(() => streaming.streamSdk),
  prefetchLater,
  reportToSupport,
  serveCacheManager,
  () => reportRendererMemoryInfo("Streaming"),
];

/** From the login window just now, or from the last run; whether it still holds is another question. */
const hasLogin = () =>
  localStore.isOn(StoreKey.LOGIN_SUCCESS) ||
  (localStore.has(StoreKey.LOGIN_ID) && !localStore.isOn(StoreKey.IS_LOGOUT_WHEN_APP_EXIT));

/**
 * Everything that the workbench begins with: at once for a host who has a login, after it has been found
 * for any other.
 */
export function runStartup(store: RootStore): void {
  let ends: (() => void)[] = [];
  let isOver = false;
  const begin = () => {
    ends = steps.flatMap((step) => step(store) ?? []);
  };
  const end = () => {
    isOver = true;
    for (const each of ends.splice(0)) each();
  };
  const beginsAtOnce = hasLogin();
  if (beginsAtOnce) begin();
  void checkLogin(store).then((isSignedIn) => {
    if (!isSignedIn || isOver) return;
    if (!beginsAtOnce) begin();
    ends.push(followChoiceLinks()); // without a login the live of a link would be refused, and the link lost
  });
  guardWorkbench(store, end);
}

/** Whether the last login still holds; a host whose login has ended signs in again. */
async function checkLogin({ user }: RootStore): Promise<boolean> {
  const found = await verifyLogin();
  if (found) {
    user.setUserInfo(found.userNumId, found.nick, user.userAvatar);
    return true;
  }
  await leaveForLogin();
  return false;
}

/**
 * A page that has crashed comes back to a running engine, which needs nothing of the service. Else that is asked
 * for beside the account's right.
 */
export function startEngine(): (() => void) | void {
  const keys = [StoreKey.MAIN_CRASH_RELOAD_START_TIME, StoreKey.OVLIVESDK_URI];
  if (keys.every((key) => localStore.has(key))) {
    void initSdk();
    return undefined;
  }
  const asked = askForEngineStart();
  asked.catch(() => {}); // told where it is needed
  return awaitPublishRight((isNew) => void initSdk(isNew ? {} : { asked }));
}

/** Signs the calls that need it, unless the service has switched that off. */
const beginGuard = () =>
  featureSwitchStore.isOn("disableOverrideKorrinEnv") ? () => {} : initAntiBotGuard();

function guardAgainstBots(): () => void {
  let end = beginGuard();
  const stopWatching = featureSwitchStore.onDidChange("disableOverrideKorrinEnv", (value) => {
    rendererLogger.info("[App] disableOverrideKorrinEnv change: ", value);
    end();
    end = beginGuard();
  });
  return () => {
    stopWatching();
    end();
  };
}

function keepFrontConfig(): void {
  getJson<{ model?: unknown }>(`${frontAddress()}/getGlimmonConfig`).then(
    ({ model }) => {
      rendererLogger.info("[streaming]getGlimmonConfig succ");
      if (model) writeInfoToLocalPath(`${NATIVE_SDK_DATA_DIR}/version.json`, JSON.stringify(model));
    },
    (error: unknown) => rendererLogger.info("[streaming]getGlimmonConfig fail", error),
  );
}

/** Where the service's pages of gifts begin: with gifts of every value. */
function countAllGifts(): void {
  localStorage.setItem("giftScoreUnit", "全部");
}

/** In milliseconds: without a live and without a button a host could do nothing. */
const BUTTON_WITHIN = 3000;

function offerLives(): void {
  pageState.areLivesKnown = true;
}

/** Lives are told by the service's clock. */
export function findLives({ streaming }: Pick<RootStore, "streaming">): () => void {
  const takeGap = (gap: number) => {
    streaming.cdnTimeGap = gap;
    streaming.streamSdk?.setServerLocalTimeMsGap(gap); // one that starts later asks for it itself
    Object.assign(globalThis, { cdnTimeGap: gap }); // modules of the service read it
  };
  const find = async () => {
    const gap = await queryClockGap();
    if (gap === undefined) return;
    takeGap(gap);
    await checkHasLiveList(streaming);
  };
  const latest = setTimeout(offerLives, BUTTON_WITHIN);
  void find().finally(offerLives);
  const endWatch = watchClockGap(takeGap);
  return () => {
    clearTimeout(latest);
    endWatch();
  };
}

function warnWhenOffline(): () => void {
  addEventListener("offline", tellOffline);
  return () => removeEventListener("offline", tellOffline);
}

function tellOffline(): void {
  void confirm({
    content: "当前网络不可用，请检查本地网络状态",
    okText: "好的",
    canOverride: true,
    countdowntime: 5,
    autoCloseWhenCountdownEnd: true,
  });
}

/** A window that is opened for a live shows it at once. */
function takeMountArguments({ streaming }: RootStore): void {
  void mountArguments.then(({ webContentId, pageData }) => {
    rendererLogger.info(IpcChannel.WINDOW_ONMOUNT_ARGS, webContentId);
    if (pageData["title"] && pageData["id"])
      void enterLive(streaming, { ...pageData, id: textOf(pageData["id"]) });
  });
}

const PREFETCH_AFTER = 10_000;

function prefetchLater(): () => void {
  const timer = setTimeout(() => void prefetchMaterialLists(), PREFETCH_AFTER);
  return () => clearTimeout(timer);
}

const IDLE_LIMIT = 2000;

function loadWhenIdle({ user, exceptionDetect }: RootStore): () => void {
  const load = () => {
    void user.getGuideConfig();
    void exceptionDetect.updateExceptionDetectConfig();
  };
  const request = requestIdleCallback(load, { timeout: IDLE_LIMIT });
  return () => cancelIdleCallback(request);
}
