import type { CallRecord } from "#common/linkmic.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import type { PeerInfo } from "#platform/media/programme/call.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { localStore } from "#renderer/base/stores.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** By which name other hosts know this one. */
export function getAnchorNick(): string {
  const { streaming, user } = rootStore();
  return textOf(streaming.currentLiveDetail?.userNick) || user.userNick;
}

/** Who this host is, for those who are in a call with him. */
export function ownRecord() {
  const { streaming, user } = rootStore();
  const nick = getAnchorNick();
  return {
    nick,
    nickName: nick,
    room_id: streaming.currentLiveDetail?.id,
    userId: user.userId,
    avatarURL: avatarAddress(user.userId),
  };
}

/** What goes with each invitation and answer. */
export function getOwnCallInfo() {
  const { streaming } = rootStore();
  const nick = getAnchorNick();
  const userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  const device = startedEngine().getYqdid();
  return {
    nick,
    nickName: nick,
    userId,
    avatarURL: avatarAddress(userId),
    room_id: streaming.currentLiveDetail?.id,
    deviceId: device.yqdid ?? "",
    appKey: settings.clientAppKey,
  };
}

/** Whoever has told that of himself. */
export function peerOf(ext: CallRecord, userId: string | undefined): PeerInfo {
  const id = textOf(userId) || textOf(ext["userId"]);
  return {
    avatar: avatarAddress(id),
    liveId: textOf(ext["room_id"]),
    roomNum: textOf(ext["room_id"]),
    userId: id,
    userNick: textOf(ext["nick"]),
  };
}
