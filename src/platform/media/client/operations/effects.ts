import { DiagnosisSolutionAction as Action } from "#common/diagnosis.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";
import type { GiftPlace } from "#platform/media/programme/running.ts";

/** Gift effects over windows, and what mends a finding. */
export function effectOperations({ callbacks, mirror }: Connection) {
  const places = new Map<number, GiftPlace>();

  /** Each says whether it could be done. */
  const fixes: Partial<Record<number, (source: string) => Promise<boolean>>> = {
    [Action.OPEN_TASK_MGR]: () => mirror.request("openTaskManager").then(() => true),
    [Action.OPEN_BATTERY_SETTING]: () => mirror.request("openSystemSetting", "power"),
    [Action.OPEN_SLEEP_SETTING]: () => mirror.request("openSystemSetting", "power"),
    [Action.OPEN_PROXY_SETTING]: () => mirror.request("openSystemSetting", "proxy"),
    [Action.OPEN_FILE_MGR]: () => mirror.request("openSystemSetting", "files"),
    [Action.OPEN_FILE_MRG_WITH_PATH]: () => mirror.request("openSystemSetting", "files"),
    [Action.REDUCE_VIDEO_BITRATE]: (source) => mirror.request("reduceFilm", source),
  };

  return {
    /** Of the places that are given next. Without any a running effect ends. */
    SetGiftShowWindowNum(count: number): void {
      for (const index of places.keys()) if (index >= count) places.delete(index);
      if (count === 0) mirror.tell("placeGift", []);
    },
    /** A rectangle of a window's page. A running effect moves there. */
    SetGiftPos(
      index: number,
      window: number,
      _kind: number,
      _isInPage: boolean,
      ...[x, y, width, height]: readonly [x: number, y: number, width: number, height: number]
    ): void {
      places.set(index, { window, x, y, width, height });
      mirror.tell("placeGift", [...places.values()]);
    },
    /** Callers wait for the end of one effect before they begin the next. The browser keeps its film. */
    StartShowGift: (film: string, _folder: string) =>
      mirror.tell("playGift", film, [...places.values()]),
    /** `owner`: tells the answer from those to other actions. */
    CallLiveAction(json: string, _: unknown, key?: string, owner = "") {
      const type = NativeCallbackType.BEFORE_LIVE_DETECT_ACTION;
      if (key !== undefined) callbacks.register(type, owner, key);
      const { actionType, uuid = "" } = JSON.parse(json) as { actionType?: unknown; uuid?: string };
      const end = (result: boolean) => {
        callbacks.deliver({ type, owner, info: { result } });
        if (key !== undefined) queueMicrotask(() => callbacks.remove(key));
      };
      const done = fixes[Number(actionType)]?.(uuid) ?? Promise.resolve(false);
      done.then(end, () => end(false));
    },
  };
}
