import { pick } from "lodash-es";
import { compareStructural, observable, reaction, runInAction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import type { WindowType } from "#common/windowType.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { openedWith } from "#renderer/base/workbench.ts";
import {
  type GivenOf,
  type OpenedWith,
  readGiven,
  type WindowContract,
} from "#windows/contract.ts";
import { type Arrival, arrival } from "#windows/messages/anyWindow.ts";

/**
 * What other windows show follows the record. The room that owns a matter says in a table, as functions, how
 * its window's contents are read; `requests/serve.ts` collects the tables. An open window is told when its page
 * listens, after each change of what was read, and again when the workbench's page has come back.
 */
export interface Shown {
  readonly contract: WindowContract;
  readonly event: string;
  read(opened: object): unknown;
  /** Milliseconds: what changes sixty times a second is told less often. */
  readonly delay: number;
}

/** What the window was opened for no longer exists: the window closes. */
export const GONE = Symbol("gone");

type Showing = WindowContract & Required<Pick<WindowContract, "shows">>;

/** Each function reads only what can be observed. It gives nothing while nothing is known yet. */
export type ShownTable<C extends Showing> = {
  readonly [Event in keyof C["shows"]]: (
    opened: OpenedWith<C>,
  ) => GivenOf<C["shows"][Event]> | typeof GONE | undefined;
};

const TOLD_EVERY = 50;

/** `delay`: 0 where the window must not miss a change that is over at once. */
export const shownIn = <const C extends Showing>(
  contract: C,
  table: ShownTable<C>,
  delay = TOLD_EVERY,
): Shown[] =>
  Object.entries(table as Readonly<Record<string, Shown["read"]>>).map(([event, read]) => ({
    contract,
    event,
    read,
    delay,
  }));

const complain = (missing: readonly string[]) =>
  rendererLogger.error("[router]a window came without", missing.join(", "));

/** Returns what ends it. Windows that are closed cost nothing. */
export function followRecord(shown: readonly Shown[]): () => void {
  /** What ends the telling, by window and event. */
  const told = new Map<number, Map<string, () => void>>();
  /**
   * How many of a window's messages have been heard, by its id. It goes along with what the window is told:
   * what is older than the host's last change there would push his slider back.
   */
  const heard = observable.map<number, number>();

  const forget = (id: number) => {
    for (const end of told.get(id)?.values() ?? []) end();
    told.delete(id);
    runInAction(() => heard.delete(id));
  };
  const follow = (id: number, { contract, event, read, delay }: Shown, opened: object) =>
    reaction(
      () => ({ payload: read(opened), heard: heard.get(id) }),
      ({ payload, ...count }) => {
        if (payload === GONE) closeWindow(contract, pick(opened, "sourceId"));
        else if (payload !== undefined)
          tellMain(IpcChannel.SEND_TO_WINDOW_BY_ID, { targetId: id, event, payload, ...count });
      },
      { fireImmediately: true, equals: compareStructural, delay },
    );
  const begin = (id: number, { pageName, events, pageData }: Arrival) => {
    const ends = told.get(id) ?? new Map<string, () => void>();
    told.set(id, ends);
    for (const each of shown) {
      if (each.contract.type !== pageName || !events.includes(each.event)) continue;
      ends.get(each.event)?.();
      ends.set(each.event, follow(id, each, openedWith(each.contract, pageData)));
    }
  };

  const ends = [
    hearMain(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, ({ fromId, event, payload, said }) => {
      const id = Number(fromId);
      const isArrival = event === IpcChannel.EVENT_CHILD_WINDOW_MOUNTED;
      if (isArrival || told.has(id)) runInAction(() => heard.set(id, Number(said)));
      const come = isArrival && readGiven(arrival, payload, complain);
      if (come) begin(id, come as Arrival);
    }),
    hearMain(IpcChannel.CLOSE_WINDOW, ({ id }) => forget(id)),
  ];
  // those that were open before this page answer as if they had just come
  const targetTypes: WindowType[] = [...new Set(shown.map(({ contract }) => contract.type))];
  const event = IpcChannel.EVENT_CHILD_WINDOW_MOUNTED;
  tellMain(IpcChannel.SEND_TO_WINDOW_BY_TYPE, { targetTypes, event });
  return () => {
    for (const end of ends) end();
    for (const id of told.keys()) forget(id);
  };
}
