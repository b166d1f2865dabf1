import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { WindowType } from "#common/windowType.ts";
import { askMainNow, tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { localStore } from "#renderer/base/stores.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import {
  type Fields,
  type GivenOf,
  isNamed,
  type RecordOf,
  type WindowContract,
} from "#windows/contract.ts";

/** How any page opens a window and tells it something. What windows say to the workbench: `workbench.ts`. */

/** This page's own contents id; -1 until main has told it. */
export const ownWindow = { id: -1 };
void mountArguments.then(({ webContentId }) => {
  ownWindow.id = webContentId;
});

type Opened<C extends WindowContract> = C["opened"] extends Fields ? RecordOf<C["opened"]> : object;
type MountData<C extends WindowContract> =
  Partial<Opened<C>> extends Opened<C> ? [mountData?: Opened<C>] : [mountData: Opened<C>];

/**
 * Opens the window, or brings the open one to the front with what it is given now. One that has no
 * contract is named by its type alone.
 */
export function openWindow<const C extends WindowContract>(
  window: C,
  ...[mountData]: MountData<C>
): void {
  tellMain(IpcChannel.OPEN_WINDOW, windowRequest(window.type, mountData));
}

type Named = Pick<WindowContract, "type" | "opened">;

/** Of windows that can be open several times, the one that was opened with this. */
export function closeWindow<C extends Named>({ type }: C, openedWith?: Partial<Opened<C>>): void {
  tellMain(IpcChannel.CLOSE_WINDOW, { type, args: openedWith });
}

/** The window that this page stands in. */
export const closeThis = (): void => tellMain(IpcChannel.CLOSE_WINDOW, {});

/** The page waits for it; nothing when no such window is open. Pictures are drawn into windows by it. */
export const idOf = <C extends Named>(
  { type }: C,
  openedWith?: Partial<Opened<C>>,
): number | undefined => askMainNow(IpcChannel.GET_WINDOW_HANDLE, { type, mapData: openedWith });

/** Whoever opens a window, it speaks to the workbench. */
export const windowRequest = (type: WindowType, mountData?: object) => ({
  type,
  mountData: { parentWindowId: localStore.get(StoreKey.STEAMING_WIN_ID), ...mountData },
});

type Heard<C extends Hearing> = NonNullable<C["hears"]>;
type Hearing = Pick<WindowContract, "type" | "hears">;

export interface Receivers {
  /** Of windows that can be open several times: the one that was opened with this. */
  readonly openedWith?: Readonly<Record<string, unknown>>;
}

/** Tells every open window of that type. */
export function tellWindow<C extends Hearing, Event extends keyof Heard<C> & string>(
  { type, hears }: C,
  event: Event,
  given: GivenOf<Heard<C>[Event]>,
  { openedWith }: Receivers = {},
): void {
  const row = hears?.[event];
  if (row && isNamed(row))
    windowMessenger(type).sendTo(event, {
      windowParams: openedWith ? [type, openedWith] : [type],
      data: given as readonly unknown[],
    });
  else
    tellMain(IpcChannel.SEND_TO_WINDOW_BY_TYPE, {
      ...(openedWith ? { targetType: type, targetWinArgs: openedWith } : { targetTypes: [type] }),
      fromId: ownWindow.id,
      event,
      payload: given,
    });
}
