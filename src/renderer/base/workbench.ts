import { once } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { ownWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import {
  type AnswerOf,
  type DataOf,
  type GivenOf,
  isNamed,
  type OpenedWith,
  readGiven,
  readRecord,
  type Row,
  type WindowContract,
} from "#windows/contract.ts";
import type { Arrival } from "#windows/messages/anyWindow.ts";

/** What a window says, asks and hears, typed by its contract. */
export interface Workbench<C extends WindowContract> {
  /** What the window was opened with, as far as it is what the contract says. */
  readonly opened: Promise<OpenedWith<C>>;
  /** This window's id, as messages between windows name it. */
  readonly ownId: number;
  say<Event extends keyof C["says"] & string>(event: Event, given: GivenOf<SaidBy<C>[Event]>): void;
  /** Fails with the workbench's own failure, and when no answer comes in time. */
  ask<Name extends keyof C["asks"] & string>(
    name: Name,
    ...data: DataOf<AskedBy<C>[Name]>
  ): Promise<AnswerOf<AskedBy<C>[Name]>>;
  /** Hears what other windows tell this one, and at once what it is to show. Returns what ends it. */
  on(listeners: Listeners<C>): () => void;
}

type SaidBy<C extends WindowContract> = NonNullable<C["says"]>;
type AskedBy<C extends WindowContract> = NonNullable<C["asks"]>;
type Listening<Rows> = { readonly [Event in keyof Rows]?: (given: GivenOf<Rows[Event]>) => void };
export type Listeners<C extends WindowContract> = Listening<C["hears"]> & Listening<C["shows"]>;

/** Contents id; 0 while the window's type must do. */
let workbenchId = 0;
/** Pages without a contract load this script too, and one of them is opened with a secret. */
const learnIds = once(async () => {
  const { pageData, webContentId } = await mountArguments;
  rendererLogger.info(
    IpcChannel.WINDOW_ONMOUNT_ARGS,
    withoutQueries(JSON.stringify({ pageData, webContentId })),
  );
  workbenchId = Number(pageData["parentWindowId"] ?? 0);
});

/** Counts what the host has changed in this window, and every other word to the workbench. */
let said = 0;

/** The host sees a change of which the workbench will hear in a moment: nothing older pushes it back. */
export function willSay(): void {
  said++;
}

/** For words that are in every window's contract; all others go through `workbenchOf`. */
export function sayToWorkbench(event: string, payload: unknown): void {
  const message = { fromId: ownWindow.id, event, payload, said: ++said };
  if (workbenchId) tellMain(IpcChannel.SEND_TO_WINDOW_BY_ID, { ...message, targetId: workbenchId });
  else
    tellMain(IpcChannel.SEND_TO_WINDOW_BY_TYPE, {
      ...message,
      targetType: WindowType.STREAMING,
    });
}

/** Import this in the page's first script. */
export function workbenchOf<C extends WindowContract>(contract: C): Workbench<C> {
  void learnIds();
  const messenger = windowMessenger(contract.type);
  const toWorkbench = { windowParams: [WindowType.STREAMING] as [string] };
  return {
    opened: mountArguments.then(({ pageData }) => openedWith(contract, pageData)),
    get ownId() {
      return ownWindow.id;
    },
    say(event, given) {
      const row = contract.says?.[event];
      if (row && isNamed(row))
        messenger.sendTo(event, { ...toWorkbench, data: given as readonly unknown[] });
      else sayToWorkbench(event, given);
    },
    ask: (name, ...data) => messenger.invokeTo(name, { ...toWorkbench, data }) as Promise<never>,
    on: (listeners) => listen(contract, listeners),
  };
}

/** Nobody who opens a window is sure to know it: what is missing or faulty is left out. */
export function openedWith<C extends WindowContract>(
  contract: C,
  pageData: Readonly<Record<string, unknown>>,
): OpenedWith<C> {
  return readRecord(contract.opened ?? {}, pageData).read as OpenedWith<C>;
}

function listen<C extends WindowContract>(contract: C, listeners: Listeners<C>): () => void {
  const acts = listeners as Readonly<Record<string, ((given: unknown) => void) | undefined>>;
  const hear = (event: string, row: Row, given: unknown) => {
    const read = readGiven(row, given, (missing) =>
      rendererLogger.error(`[${contract.type}]${event} came without`, missing.join(", ")),
    );
    if (read !== undefined) acts[event]?.(read);
  };
  const rows = Object.entries({ ...contract.hears, ...contract.shows });
  const events = Object.keys(contract.shows ?? {}).filter((event) => acts[event]);
  let isOver = false;
  const arrive = async () => {
    const { pageData } = await mountArguments;
    const arrival: Arrival = { pageName: contract.type, events, pageData };
    if (!isOver) sayToWorkbench(IpcChannel.EVENT_CHILD_WINDOW_MOUNTED, arrival);
  };
  if (events.length > 0) void arrive();
  const ends = [
    () => {
      isOver = true;
    },
    hearMain(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, ({ event, payload, heard = said }) => {
      const isBack = event === IpcChannel.EVENT_CHILD_WINDOW_MOUNTED && payload === undefined;
      if (isBack && events.length > 0) void arrive();
      // the host has changed something since: what is told after that is on its way
      if (heard < said) return;
      const row = rows.find(([name]) => name === event)?.[1];
      if (row && !isNamed(row)) hear(String(event), row, payload);
    }),
    ...rows
      .filter(([event, row]) => isNamed(row) && acts[event])
      .map(([event, row]) =>
        windowMessenger(contract.type).on(event, (_event, data) => hear(event, row, data)),
      ),
  ];
  return () => {
    for (const end of ends) end();
  };
}
