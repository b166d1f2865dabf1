/*
 * Answers requests to open a window, add a source or show a dialog, after checking what the
 * current state allows. The handlers read the root store, the local store and the engine at the
 * moment of the request, then either refuse with a toast or go ahead. Some also leave a flag or
 * mark in the local store, which changes what the next request does.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { seenSystem } from "#common/seenSystem.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, isSameString, textOf } from "#common/text.ts";
import { versionGreater } from "#common/version.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm, type ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { restoreAudioPlayoutSettings } from "#streaming/audio/audioPlayoutControl.ts";
import { addLyrics, hasLyrics } from "#streaming/audio/lyricHelper.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { filtersOf } from "#streaming/direction/answers/cameraEffects.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { publishPreviewSnapshot } from "#streaming/direction/goods/lightPublish.ts";
import { openCreateSourceWindow } from "#streaming/direction/newSources/addSources.ts";
import { openLinkmicList } from "#streaming/linkmic/openList.ts";
import { showToast } from "#streaming/requests/notices.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";
import { hostedPage } from "#windows/hostedPage.ts";
import { wishes } from "#windows/messages/anyWindow.ts";
import { effectMaterial, interactMaterial } from "#windows/props.ts";
import { recorder } from "#windows/recorder.ts";
import { voiceBroadcast } from "#windows/voiceBroadcast.ts";

/** Whether the host may have these now is known here only. */
export const wishAnswers = answersTo(wishes, {
  says: {
    [IpcChannel.SHOW_TOAST]: showToast,
    // The handler returns at once, and the answer follows as a separate HIDE_CONFIRM message when
    // the dialog settles. The timestamp goes back unchanged so that the asker can tell which
    // question was answered; without confirmData it is undefined.
    [IpcChannel.SHOW_CONFIRM]({ confirmData }, { tell }) {
      const question: ConfirmOptions = confirmData ?? {};
      rendererLogger.info("[DialogModal]", IpcChannel.SHOW_CONFIRM, question);
      void confirm(question).then((answer) =>
        tell(IpcChannel.HIDE_CONFIRM, { confirm: answer, timestamp: question.timestamp }),
      );
    },
    [IpcChannel.EVENT_CREATE_SOURCE]: openCreateSourceWindow,
    [IpcChannel.EVENT_OPEN_VOLCONTROL_DETAIL_PAGE]: openMixer,
    [IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN]: addLyricHelper,
    [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN]: openVoiceBroadcast,
    // The window opens even when there is no streamSdk; info is then undefined.
    [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE]() {
      const info = rootStore().streaming.streamSdk?.getLiveRecorderInfo();
      openWindow(recorder, { info });
    },
    [IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN]: openLightPublish,
    [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE]: openCameraEffects,
    [IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN]: openLinkmicList,
  },
  meanwhile: {
    [IpcChannel.SHOW_TOAST]: "done",
    [IpcChannel.SHOW_CONFIRM]: "done",
    [IpcChannel.EVENT_CREATE_SOURCE]: "done",
    [IpcChannel.EVENT_OPEN_VOLCONTROL_DETAIL_PAGE]: "done",
    [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN]: "done",
    [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE]: "done",
  },
});

function addLyricHelper(): void {
  const { streaming, user } = rootStore();
  const streamSdk = startedEngine();
  // Sent before the check for an existing helper, so a click that ends in a refusal is reported
  // too.
  sendTrace(streamSdk, "mlLyricAssistCLK", {
    account_id: localStore.get(StoreKey.LOGIN_ID),
    live_id: streaming.currentLiveDetail?.id,
    user_id: user.userId,
  });
  const key = "lyric-helper";
  // Allows one lyric helper at a time: a source of this type that is already there ends the
  // request with an error toast.
  if (streamSdk.getSourcesByType(SourceType.LYRIC_HELPER).length > 0) {
    toast.error("当前场景已有歌词助手，不可重复添加", { key });
    return;
  }
  addLyrics(streamSdk);
  const needs = "，播放音乐时显示歌曲旁同名.lrc文件里的歌词";
  if (hasLyrics()) toast.success("歌词助手添加成功", { key });
  else toast.success(`歌词助手添加成功${needs}`, { key, seconds: 10 });
}

function openVoiceBroadcast(): void {
  const { streaming, user, audioPlayout } = rootStore();
  const limit = audioPlayout.getMaxAnchorLevel();
  // Any one of the three conditions refuses. A limit of 0 or less switches the level check off,
  // while a limit of 30 has the anchor level compared with "30". The release must start with
  // "10.0", so "10.0.19045" passes and "6.1.7601" does not.
  const isRefused =
    (limit > 0 && versionGreater(user.anchorLevel, String(limit))) ||
    !localStore.isOn(StoreKey.ENABLE_AUDIO_PLAYOUT) ||
    !seenSystem.release.startsWith("10.0");
  if (isRefused) {
    toast.error("暂不支持语音播报");
    return;
  }
  openWindow(voiceBroadcast);
  // The settings are restored once, on the first opening that has a streamSdk. The flag is set
  // only after the restore, so an opening without the SDK leaves the work for a later one.
  if (!streaming.streamSdk || localStore.isOn(StoreKey.AUDIO_PLAYOUT_UPDATE)) return;
  restoreAudioPlayoutSettings(streaming.streamSdk);
  localStore.set(StoreKey.AUDIO_PLAYOUT_UPDATE, true);
}

/** The first time the host reads what it is. */
function openLightPublish({ mountData }: Fields): void {
  const entry = fieldsOf(fieldsOf(mountData)["data"]);
  localStore.set(StoreKey.LIGHT_PUBLISH_DATA, entry);
  // A type of "shop" gives fast_release_clk in the analytics path; any other type, or none, gives
  // lightning_release_clk.
  const speed = entry["type"] === "shop" ? "fast" : "lightning";
  const click = { account_id: localStore.get(StoreKey.LOGIN_ID) };
  recordAnalytics(`/orvessabrivo.release_goods.${speed}_release_clk`, click);
  const key = textOf(entry["storageKey"]);
  // The mark is kept per storageKey: the first request for a key opens the hosted page, and later
  // ones publish the preview snapshot directly.
  if (localStore.hasMark(key)) {
    publishPreviewSnapshot(entry);
    return;
  }
  // Marked before the window opens, so the next request publishes whatever the host did with the
  // page.
  localStore.mark(key);
  openWindow(hostedPage, {
    width: Number(entry["width"]),
    height: Number(entry["height"]),
    url: textOf(entry["entryUrl"]),
    innerInfo: { title: textOf(entry["title"]) },
  });
}

function openCameraEffects({ mountData }: Fields): void {
  const camera = meantCamera();
  if (!camera) {
    toast.error("当前场景未检测到摄像头，请先添加摄像头元素");
    return;
  }
  const { isEnableEffect } = fieldsOf(localStore.get(StoreKey.EFFECT_CONFIG));
  // Both the local switch and isEnableEffect in the stored effect config must be on; otherwise the
  // interactMaterial window opens.
  const isNew =
    localStore.isOn(StoreKey.ENABLE_NEW_EFFECT_MATERIAL) && isSameString(isEnableEffect, true);
  // filters comes after the spread, so the camera's own filters replace any that mountData
  // carries.
  openWindow(isNew ? effectMaterial : interactMaterial, {
    ...fieldsOf(fieldsOf(mountData)["data"]),
    filters: filtersOf(camera),
  });
}
