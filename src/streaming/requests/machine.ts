import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { type Fields, textOf } from "#common/text.ts";
import { startDiagnoseVideoRecord } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const engine = () => rootStore().streaming.streamSdk;
const meters = ({ windowHandle, type, params, dpi }: Fields) =>
  [windowHandle, Number(type), textOf(params), Number(dpi)] as const;

/** What the engine does for other windows: it draws level meters into them. */
export const machine: Handlers = {
  [WindowEvent.EVENT_CAMERA_RECORD_UPLOAD]({ taskId, taskParams }) {
    if (taskId) startDiagnoseVideoRecord(textOf(taskId), taskParams);
  },
  [IpcChannel.EVENT_START_NATIVE_RENDER]: (area) => engine()?.startNativeRender(...meters(area)),
  [IpcChannel.EVENT_UPDATE_NATIVE_RENDER]: (area) => engine()?.updateNativeRender(...meters(area)),
  [IpcChannel.EVENT_END_NATIVE_RENDER]: ({ windowHandle, type }) =>
    engine()?.endNativeRender(windowHandle, Number(type)),
};
