/*
 * Turns the service's text about a live into a place for this device, asks or tells the host about
 * it, and records the outcome in the store, in local storage and in the stream SDK. A live that
 * goes on first tries to keep the place it has. Otherwise a free place is sought, and nothing is
 * recorded until the host has agreed to any takeover.
 */
import { DialogResult } from "#common/dialogResult.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import {
  findHotStreamPlace,
  type HotStreamInfo,
  type HotStreamStatus,
  keepsPlace,
} from "#streaming/state/hotStream.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const AS_MAIN = "当前为 主路 推流，观看端将观看到该设备的直播画面！";
const IN_RESERVE = "当前为 备路 推流，在主路异常时，该直播将自动切换为主路，用户将看到该直播画面！";

/**
 * Takes a place in a guaranteed live, by the service's text about it. Completes with the place as JSON
 * text, or with nothing for a live that has none; fails with false when the host cannot or will not.
 * With `goesOn` his live runs by this device already: it does not wait until he has read where.
 */
export async function joinHotStream(
  store: StreamingStore,
  text: string | undefined,
  goesOn = false,
): Promise<string | undefined> {
  const status = safeJsonParse(text) as HotStreamStatus | undefined;
  if (!status) {
    // Without a status the device counts as main, and what an earlier live left in the store and
    // in local storage is cleared.
    store.setHotStreamIsMain(true);
    store.setHotStreamPlace(undefined);
    localStore.deleteList([StoreKey.HOT_STREAM_IS_MAIN_STR, StoreKey.HOT_STREAM_URL]);
    return undefined;
  }
  const userId = textOf(status.loginUserId);
  const binding = (info: HotStreamInfo) =>
    JSON.stringify({ liveId: status.liveId, userId, ...info });
  const own = store.hotStreamInfo;
  // Returns before any dialog or write, so the role and place recorded earlier stay as they are.
  if (goesOn && own && keepsPlace(status, own)) return binding(own);
  const place = findHotStreamPlace(status, {
    loginId: appInfo.loginId,
    usesNewCheck: localStore.isOn(StoreKey.ENABLE_NEW_HOTSTREAM_CHECK),
  });
  if (!place) {
    void confirm({
      closable: false,
      content: "重保推流设备已满",
      subContent:
        "请确认关闭其他推流设备（Android/IOS/PC）后重试！如有疑问请点击右上角客服寻求帮助！",
      okText: "我知道了",
    });
    // The dialog is not awaited: the caller gets the failure while the notice is still open.
    throw false;
  }
  // A device that is already main is not asked again whether it takes over, though
  // fixedStreamStatus is true.
  const stays = goesOn && store.hotStreamIsMain;
  if (place.takesOver && !stays && !(await agreesToTakeOver())) throw false;
  const { isMain, info } = place;
  const isRead = confirm({
    closable: false,
    content: "该直播具备重保能力",
    subContent: isMain ? AS_MAIN : IN_RESERVE,
    okText: "我知道了",
  });
  // At a first start the role is recorded only after the host has closed the notice; a running
  // live goes straight on.
  if (!goesOn) await isRead;

  const name = isMain ? "main" : "sub";
  store.setHotStreamIsMain(isMain);
  store.setHotStreamPlace(place);
  localStore.setList([
    { key: StoreKey.HOT_STREAM_IS_MAIN_STR, value: name },
    { key: StoreKey.HOT_STREAM_URL, value: text },
  ]);
  // The reserve stream gets an id of its own: user 7 is "7" as main and "7_sub" in reserve.
  store.streamSdk?.setAppInfo(JSON.stringify({ yq_user_id: isMain ? userId : `${userId}_sub` }));
  return binding(info);
}

async function agreesToTakeOver(): Promise<boolean> {
  const answer = await confirm({
    title: "重保链路异常",
    content: "当前可能有其他设备正在推流，是否需要将该路变为主路，用户将看到该设备推流的直播画面!",
    okText: "是",
    cancelText: "否",
    showCancel: true,
    order: 999,
  });
  monitorHolder.monitor?.sendEvent("HotStreamStatus", { et: TrackEventType.CLK, answer });
  // Any answer but confirm counts as a refusal, which makes joinHotStream fail with false.
  return answer === DialogResult.confirm;
}
