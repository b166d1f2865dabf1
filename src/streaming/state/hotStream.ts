import { isSameString, textOf } from "#common/text.ts";

/**
 * A guaranteed live arrives by several devices at once: in units, each with sub-units that a device
 * can take. The rules of which one this device takes; pure.
 */

export interface HotStreamStatus {
  liveId?: unknown;
  loginUserId?: unknown;
  unitHotStreamInfoList?: readonly HotStreamUnit[];
}

interface HotStreamUnit {
  unit: unknown;
  /** Somebody pushes it as the main stream. */
  fixedStreamStatus?: unknown;
  subUnitHotStreamInfoList?: readonly SubUnit[];
}

interface SubUnit {
  /** Somebody pushes it. */
  subStreamStatus?: unknown;
  subUnitType: unknown;
  subUnitLiveIdStr?: string;
  subUnitQvrtIdStr?: string;
  curInputStreamUrl?: string;
}

export interface HotStreamInfo {
  unit: unknown;
  subUnitType: unknown;
}

/** What the engine tells the service of its part. */
export interface HotStreamMainSupportInfo {
  /** 0 the main stream, 1 the one in reserve. */
  type: 0 | 1;
  sub_unit_qvrt_id: string;
  sub_unit_live_id: string;
  cur_input_stream_url: string;
}

export interface HotStreamPlace {
  isMain: boolean;
  /** The main stream comes from elsewhere: the host decides whether this device takes over. */
  takesOver: boolean;
  info: HotStreamInfo;
  support: HotStreamMainSupportInfo;
}

const isTaken = ({ subStreamStatus }: SubUnit) => isSameString(subStreamStatus, true);

/** The first free place; nothing when all are taken. */
export function findHotStreamPlace(
  status: HotStreamStatus,
  { loginId, usesNewCheck }: { loginId: string; usesNewCheck: boolean },
): HotStreamPlace | undefined {
  for (const unit of status.unitHotStreamInfoList ?? []) {
    const places = unit.subUnitHotStreamInfoList ?? [];
    const place = places.find((each) => !isTaken(each));
    if (!place) continue;
    const isMain = usesNewCheck
      ? !places.some(isTaken)
      : isSameString(unit.fixedStreamStatus, false);
    const reserve = [...textOf(place.subUnitQvrtIdStr).split("_").slice(0, -1), loginId];
    return {
      isMain,
      takesOver: isMain && isSameString(unit.fixedStreamStatus, true),
      info: { unit: unit.unit, subUnitType: place.subUnitType },
      support: {
        type: isMain ? 0 : 1,
        sub_unit_qvrt_id: isMain ? loginId : reserve.join("_"),
        sub_unit_live_id: textOf(place.subUnitLiveIdStr),
        cur_input_stream_url: textOf(place.curInputStreamUrl),
      },
    };
  }
  return undefined;
}

/** The unit that has places to give is the device's own: it stays in the one that it has taken itself. */
export function keepsPlace(status: HotStreamStatus, own: HotStreamInfo): boolean {
  const isOwn = ({ unit }: HotStreamUnit, { subUnitType }: SubUnit) =>
    isSameString(unit, own.unit) && isSameString(subUnitType, own.subUnitType);
  for (const unit of status.unitHotStreamInfoList ?? []) {
    const places = unit.subUnitHotStreamInfoList ?? [];
    if (places.some((place) => isOwn(unit, place))) return true;
    if (!places.every(isTaken)) return false;
  }
  return false;
}
