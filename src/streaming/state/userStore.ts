import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { keysOf } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { deleteOwnCookies } from "#gateway/client/deleteOwnCookies.ts";
import { queryCurrentUser } from "#gateway/client/queryCurrentUser.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { GuideConfig } from "#renderer/ui/guide/guideConfig.ts";
import { type AnchorInfo, anchorItems } from "#streaming/state/anchorInfo.ts";
import { logStartFailure } from "#streaming/state/logStartFailure.ts";
import { mayLeave } from "#streaming/state/mayLeave.ts";
import { loadGuides } from "#streaming/state/pageGuides.ts";

/** What ends with a login: who it was, and what he was doing. */
const LOGIN_KEYS = [
  ...keysOf("config", { lives: "login" }),
  StoreKey.STEAMING_WIN_ID,
  StoreKey.LOGIN_SUCCESS,
  StoreKey.OVLIVESDK_URI,
  StoreKey.CURRENT_LIVE_ID,
  StoreKey.CURRENT_LIVE_DETAIL,
  StoreKey.CURRENT_LIVE_DETAIL_STR,
];

const LOGOUT_LIMIT = 3000;
const KNOWN_FOR = 10_000;

/** The signed-in host. */
export class UserStore {
  userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  userNick = "";
  userAvatar = "";
  mainUserId = "";
  anchorLevel = "1";
  guideConfigs: readonly GuideConfig[] = [];
  /** The title bar and the engine's start ask the same shortly after each other. */
  #anchorInfo: Promise<AnchorInfo | undefined> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Asks the service who he is; nothing when it does not tell. */
  getAnchorInfo(): Promise<AnchorInfo | undefined> {
    this.#anchorInfo ??= this.#askForAnchor().then((info) => {
      setTimeout(() => (this.#anchorInfo = undefined), info ? KNOWN_FOR : 0);
      return info;
    });
    return this.#anchorInfo;
  }

  async #askForAnchor(): Promise<AnchorInfo | undefined> {
    try {
      const [user, homepage, rules] = await Promise.all([
        queryCurrentUser(),
        liveRoomApi.fetchAnchorHomepage(),
        liveConfigApi.fetchPerformanceConfig(),
      ]);
      const card = homepage.data?.find(({ api }) => api === "anchorInfo")?.card?.data;
      if (user.userNumId) this.setUserInfo(user.userNumId, user.nick, card?.avatar);
      this.mainUserId = card?.mainUserId ?? "";
      this.anchorLevel = card?.growthInfo?.level ?? "1";
      rendererLogger.info("[UseStore]anchorLevel", this.anchorLevel);
      const { userId, mainUserId, anchorLevel } = this;
      const info = { userId, mainUserId, anchorLevel };
      const { updateZdvInfo } = globalThis as { updateZdvInfo?(info: object): void };
      updateZdvInfo?.({ mainAnchorId: mainUserId });
      localStore.setList(anchorItems(info, rules));
      return info;
    } catch (error) {
      logStartFailure("直播间信息获取失败，请稍后重试", error);
      return undefined;
    }
  }

  setUserInfo(userId: string, nick: string, avatar?: string): void {
    this.userId = userId;
    this.userNick = nick;
    this.userAvatar = avatar || avatarAddress(userId);
  }

  /** Refused while the host is on the air or records. */
  async logout(): Promise<void> {
    rendererLogger.info("user store logout start");
    if (!(await mayLeave())) return;
    await endSession(); // needs the cookies that go next
    this.userId = "";
    this.userNick = "";
    this.userAvatar = "";
    localStore.delete(StoreKey.LOGIN_ID); // first: main notes whose room is still open
    localStore.deleteList(LOGIN_KEYS);
    this.deleteAllCookies();
    tellMain(IpcChannel.LOGOUT);
    openWindow({ type: WindowType.LOGIN });
    rendererLogger.info("user store logout end");
  }

  deleteAllCookies(): void {
    deleteOwnCookies();
  }

  async getGuideConfig(): Promise<void> {
    this.guideConfigs = (await loadGuides()) ?? this.guideConfigs;
  }
}

/** At the marketplace. A host whose network is down leaves all the same. */
async function endSession(): Promise<void> {
  try {
    await fetch(`${settings.loginAddress}/member/logout.html`, {
      mode: "no-cors",
      credentials: "include",
      signal: AbortSignal.timeout(LOGOUT_LIMIT),
    });
  } catch (error) {
    rendererLogger.info("user store logout not told", error);
  }
}
