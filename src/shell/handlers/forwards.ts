import { IpcChannel } from "#common/ipcChannel.ts";
import { fieldsOf, withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";

/** Messages that main passes on unchanged to the one window that acts on them. */
const forwards: readonly [IpcChannel, WindowType][] = [
  [IpcChannel.LIVE_DETAIL_CHANGED, WindowType.STREAMING],
  [IpcChannel.SHOW_TOAST, WindowType.STREAMING],
  [IpcChannel.HIDE_CONFIRM, WindowType.STREAMING],
  [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE, WindowType.MATTING_EDIT],
  // the workbench decides whether these may open now, and opens them itself
  [IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN, WindowType.STREAMING],
  [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN, WindowType.STREAMING],
  [IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN, WindowType.STREAMING],
  [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE, WindowType.STREAMING],
  [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE, WindowType.STREAMING],
  [IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN, WindowType.STREAMING],
];

export function forwardMessages({ desktop, windows, log }: HandlerSurroundings): void {
  const forward = (channel: IpcChannel, type: WindowType, payload: unknown) => {
    log.info("[ipc main handler]", channel, withoutQueries(JSON.stringify(payload) ?? ""));
    windows.getWinByType(type)?.send(channel, payload);
  };
  for (const [channel, type] of forwards)
    desktop.messages.on(channel, (_sender, payload) => forward(channel, type, payload));
  // the workbench shows everybody's questions and answers who asked
  desktop.messages.on(IpcChannel.SHOW_CONFIRM, ({ id }, payload) =>
    forward(IpcChannel.SHOW_CONFIRM, WindowType.STREAMING, { ...fieldsOf(payload), fromId: id }),
  );
}
