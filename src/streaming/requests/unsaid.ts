/*
 * Maps messages from other windows straight onto calls for cards, stickers, one-off media, camera
 * diagnostics, fonts and native rendering. The handlers unpack the fields they need and pass them
 * on without checks or state of their own. serve.ts spreads the resulting rows into its table of
 * answers.
 */
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { installFonts } from "#streaming/direction/answers/textSources.ts";
import { startDiagnoseVideoRecord } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { showProductCard, showSticker } from "#streaming/direction/goods/pushedCards.ts";
import { playOnce } from "#streaming/direction/newSources/playOnce.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { unsaid } from "#windows/messages/anyWindow.ts";

export const unsaidAnswers = answersTo(unsaid, {
  says: {
    [IpcChannel.EVENT_INFOCARD_DATA]: ({ info }) => showProductCard(info),
    [IpcChannel.EVENT_PASTER_REAL]: ({ info }) => showSticker(info),
    [IpcChannel.CREATE_DISPOSABLE_MEDIA_SOURCE]: ({ url, name }) => playOnce(url, name),
    [WindowEvent.EVENT_CAMERA_RECORD_UPLOAD]: ({ taskId, taskParams }) =>
      startDiagnoseVideoRecord(taskId, taskParams),
    // The engine is looked up when the message arrives, not when this table is built, so the
    // module can load before there is an engine.
    [IpcChannel.EVENT_UPDATE_NATIVE_STREAM_SETTING]: (settings) =>
      startedEngine().setStreamSettings(settings),
    [IpcChannel.EVENT_START_NATIVE_RENDER]: ({ windowHandle, type, params, dpi }) =>
      startedEngine().startNativeRender(windowHandle, type, params, dpi),
    [IpcChannel.EVENT_UPDATE_NATIVE_RENDER]: ({ windowHandle, type, params, dpi }) =>
      startedEngine().updateNativeRender(windowHandle, type, params, dpi),
    // Ending takes just windowHandle and type; params and dpi matter only to starting and
    // updating.
    [IpcChannel.EVENT_END_NATIVE_RENDER]: ({ windowHandle, type }) =>
      startedEngine().endNativeRender(windowHandle, type),
  },
  asks: { INSTALL_TEXT_FONT: installFonts },
  meanwhile: { [IpcChannel.EVENT_INFOCARD_DATA]: "kept", [IpcChannel.EVENT_PASTER_REAL]: "kept" },
});
