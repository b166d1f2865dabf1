import type { LiveRoomStatus } from "#common/live.ts";
import { safeJsonParse } from "#renderer/base/json.ts";

/** A live as the service describes it and other windows hand it over. */
export interface LiveDetail {
  id: string;
  title?: string;
  /** The host's own. */
  userNick?: string;
  /** Addresses and words that viewers see beside the title. */
  coverImg?: string;
  location?: string;
  /** Names its push messages and comments. */
  topic?: string;
  /** Milliseconds since 1970. */
  startTime?: number;
  roomStatus?: LiveRoomStatus;
  landscape?: boolean;
  accountId?: string;
  /** Only the host's own people see it. */
  onlyPrivacy?: boolean;
}

/** From the service's text; nothing when it names no live. */
export function parseLiveDetail(text: string | undefined): LiveDetail | undefined {
  const live = safeJsonParse(text) as LiveDetail | undefined;
  return live?.id ? live : undefined;
}
