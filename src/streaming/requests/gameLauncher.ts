import { IsvEntityStatus } from "#common/live/isvEntityStatus.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { answer, type ChildMessage, type Fields } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Games that viewers play by their comments. None can be started yet, and the window that asks hears why. */
export function launchInteractionGame({ entityId }: Fields, message: ChildMessage): void {
  const isStreaming = rootStore().streaming.streamSdk?.checkIsStreaming();
  const msg = isStreaming ? "互动游戏将在后续版本提供" : "请先推流再开启游戏";
  const status = IsvEntityStatus.DOWNLOADED;
  answer(message, { entityId, status, msg }, IpcChannel.UPDATE_ISV_ENTITY_STATUS);
}
