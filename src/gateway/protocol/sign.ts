import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

export interface SignedPart {
  /** Empty before the gateway has given one. */
  token: string;
  /** The query's `t`: milliseconds since 1970. */
  time: number | string;
  appKey: string;
  /** The very text that travels as `data`. */
  data: string;
}

/** The query's `sign`. The gateway computes it again and refuses a call whose digest differs. */
export function signCall({ token, time, appKey, data }: SignedPart): string {
  return bytesToHex(sha256(utf8ToBytes(`${token}&${time}&${appKey}&${data}`)));
}
