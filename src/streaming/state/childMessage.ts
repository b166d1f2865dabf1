import { IpcChannel } from "#common/ipcChannel.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { Answer } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** What another window asks of the workbench; every field is that window's own word. */
export interface ChildMessage {
  event: string;
  payload: unknown;
  /** Contents ids of the window that asks, and of this one. */
  fromId: unknown;
  targetId: unknown;
}

/** The payload of a message that holds a record; empty when it holds anything else. */
export type Handlers = Readonly<Record<string, (fields: Fields, message: ChildMessage) => unknown>>;

/** For windows that have no contract yet. */
export const looseAnswers = (handlers: Handlers): Answer[] =>
  Object.entries(handlers).map(([event, act]) => ({
    way: "envelope",
    event,
    act: (payload, from) => act(fieldsOf(payload), { event, payload, ...from }),
  }));

/** To the window that asked. */
export function answer(message: ChildMessage, payload: object, event = message.event): void {
  const { fromId, targetId } = message;
  shell.post(IpcChannel.SEND_TO_WINDOW_BY_ID, {
    targetId: fromId,
    fromId: targetId,
    event,
    payload,
  });
}

/** The source that a message is about: its editor stays open while the host looks at another scene. */
export const sourceOf = ({ sourceId }: Fields): Source | undefined =>
  rootStore().streaming.streamSdk?.getSourceById(textOf(sourceId), true);
