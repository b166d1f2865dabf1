import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { ownWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import {
  type AnswerOf,
  type DataOf,
  type GivenOf,
  isNamed,
  isRelayed,
  readGiven,
  type Row,
  type WindowContract,
} from "#windows/contract.ts";

/**
 * The workbench's end of the contracts with other windows. Each room keeps the answers that it owns in a
 * table of its own; `requests/serve.ts` collects them.
 */
export interface Answer {
  /** How the message travels: in an envelope, under its own name, through main, or as a question. */
  readonly way: "envelope" | "name" | "relay" | "question";
  readonly event: string;
  readonly meanwhile: Meanwhile;
  act(given: unknown, from: Sender): unknown;
}

/**
 * Other windows stay open while the workbench's page or its engine comes back. What becomes then of what they say:
 * it is done all the same, for it needs no picture; it is kept for the next picture; or it is refused, and the
 * host reads why.
 */
type Meanwhile = "done" | "kept" | "refused";

/** Contents id of the window that speaks. */
export interface Sender {
  readonly fromId: number;
}

/** Contracts share rows, so a table can serve several windows. */
export type Spoken = Pick<WindowContract, "says" | "asks" | "hears">;
type SaidIn<S extends Spoken> = NonNullable<S["says"]>;
type AskedIn<S extends Spoken> = NonNullable<S["asks"]>;
type HeardIn<S extends Spoken> = NonNullable<S["hears"]>;

/** The window that has spoken. */
export interface Asker<S extends Spoken = Spoken> {
  readonly id: number;
  tell<Event extends keyof HeardIn<S> & string>(
    event: Event,
    given: GivenOf<HeardIn<S>[Event]>,
  ): void;
}

export interface AnswerTable<S extends Spoken> {
  readonly says?: {
    readonly [Event in keyof SaidIn<S>]?: (
      given: GivenOf<SaidIn<S>[Event]>,
      asker: Asker<S>,
    ) => unknown;
  };
  readonly asks?: {
    readonly [Name in keyof AskedIn<S>]?: (
      ...data: DataOf<AskedIn<S>[Name]>
    ) => AnswerOf<AskedIn<S>[Name]> | Promise<AnswerOf<AskedIn<S>[Name]>>;
  };
  /** Else who asks waits, and who says something is refused. */
  readonly meanwhile?: { readonly [Word in keyof SaidIn<S> | keyof AskedIn<S>]?: Meanwhile };
}

export function answersTo<const S extends Spoken>(spoken: S, table: AnswerTable<S>): Answer[] {
  type Act = (given: unknown, asker: Asker<S>) => unknown;
  const says = Object.entries((table.says ?? {}) as Record<string, Act>);
  const asks = Object.entries(
    (table.asks ?? {}) as Record<string, (...data: unknown[]) => unknown>,
  );
  const meanwhile: Partial<Record<string, Meanwhile>> = { ...table.meanwhile };
  return [
    ...says.map(([event, act]): Answer => {
      const row = spoken.says?.[event] as Row;
      return {
        way: wayOf(row),
        event,
        meanwhile: meanwhile[event] ?? "refused",
        act(given, from) {
          const read = readGiven(row, given, (missing) =>
            rendererLogger.error(`[router]${event} came without`, missing.join(", ")),
          );
          return read === undefined ? undefined : act(read, askerOf(spoken, from));
        },
      };
    }),
    ...asks.map(([event, act]): Answer => ({
      way: "question",
      event,
      meanwhile: meanwhile[event] ?? "kept",
      act: (data) => act(...(data as readonly unknown[])),
    })),
  ];
}

function wayOf(row: Row): Answer["way"] {
  if (isNamed(row)) return "name";
  return isRelayed(row) ? "relay" : "envelope";
}

/** Of a window that has spoken before. */
export function askerOf<S extends Spoken>(spoken: S, { fromId }: Sender): Asker<S> {
  return {
    id: fromId,
    tell(event, given) {
      const row = spoken.hears?.[event];
      if (row && isNamed(row))
        messenger.sendTo(event, { webContentsId: fromId, data: given as readonly unknown[] });
      else
        tellMain(IpcChannel.SEND_TO_WINDOW_BY_ID, {
          targetId: fromId,
          fromId: ownWindow.id,
          event,
          payload: given,
        });
    },
  };
}

const messenger = windowMessenger(WindowType.STREAMING);
