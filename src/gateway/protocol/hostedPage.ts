/**
 * How a page of the service in a window of its own talks with the window around it. It posts a
 * `BridgeMessage`; answers and news come back as `{ type: REPLY_PREFIX + name, data }`.
 */
export const BRIDGE_EVENT = "zdv-bridge";
export const REPLY_PREFIX = "zdv-bridge-reply:";

export interface BridgeMessage {
  event: typeof BRIDGE_EVENT;
  /** One of these names the method, one of those is its argument. */
  data: {
    signal?: string;
    method?: string;
    payload?: unknown;
    data?: unknown;
    result?: unknown;
  };
}

/** What is answered; the name of the reply. */
export const AnsweredMethod = {
  GetClientInfoForFeedback: "onGetClientInfoForFeedback",
  GetDeviceIdForISV: "onGetDeviceIdForISV",
} as const;

export const ReplyName = {
  DOWNLOAD_PROGRESS: "onDownloadFileProgress",
  ON_UPDATE_ISV_ENTITY_STATUS: "onUpdateISVEntityStatus",
} as const;

/** How the selector of goods speaks to the list of goods, in whichever windows they are. */
export interface PlatformRequest {
  key: "live-platform";
  type: "request";
  name: string;
}
