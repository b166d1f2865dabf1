import { mapValues } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";

/** Messages that main passes on unchanged to the one window that acts on them. */
const forwards = {
  [IpcChannel.LIVE_DETAIL_CHANGED]: WindowType.STREAMING,
  [IpcChannel.SHOW_TOAST]: WindowType.STREAMING,
  [IpcChannel.HIDE_CONFIRM]: WindowType.STREAMING,
  [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: WindowType.MATTING_EDIT,
  // the workbench decides whether these may open now, and opens them itself
  [IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN]: WindowType.STREAMING,
  [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN]: WindowType.STREAMING,
  [IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN]: WindowType.STREAMING,
  [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE]: WindowType.STREAMING,
  [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE]: WindowType.STREAMING,
  [IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN]: WindowType.STREAMING,
} as const;

export function forwardAnswers({ windows, log }: HandlerSurroundings) {
  const forward = (channel: string, type: WindowType, payload: object | undefined) => {
    log.info("[ipc main handler]", channel, withoutQueries(JSON.stringify(payload) ?? ""));
    windows.getWinByType(type)?.send(channel, payload);
  };
  return {
    ...mapValues(
      forwards,
      (type, channel) =>
        ([payload]: readonly [payload: object | undefined]) =>
          forward(channel, type, payload),
    ),
    // the workbench shows everybody's questions and answers who asked
    [IpcChannel.SHOW_CONFIRM]: ([payload], { id }) =>
      forward(IpcChannel.SHOW_CONFIRM, WindowType.STREAMING, { ...payload, fromId: id }),
  } satisfies MainAnswers;
}
