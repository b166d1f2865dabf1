import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { giftDocument } from "#gateway/client/api/documentIds.ts";
import { fetchDocument } from "#gateway/client/api/fetchDocument.ts";
import { send, wrap } from "#gateway/client/api/wrappers.ts";
import type { RequestOf } from "#gateway/protocol/call.ts";
import { liveRoomCalls } from "#gateway/protocol/calls/liveRoom.ts";
import { localStore } from "#renderer/base/stores.ts";

export interface GiftConfig {
  giftEffectConfig?: { giftQueueLength?: number; giftMaxValidTime?: number };
}

const currentLiveId = () => localStore.get(StoreKey.CURRENT_LIVE_ID) ?? "";

/** The camera's own filters, one template among the service's materials. */
const CAMERA_FILTERS = { materialType: "1", templateId: "318001" };

type CommentRequest = RequestOf<typeof liveRoomCalls.fetchLatestComments>;

/** The live session, its streams, comments, materials and reports. */
export const liveRoomApi = {
  ...wrap(liveRoomCalls),

  getGiftConfig: () => fetchDocument<GiftConfig>(giftDocument),

  /** Messages that the user has not read. */
  listConversationIds: (userId: string) =>
    send(liveRoomCalls.listConversationIds, {
      accessKey: settings.accountMessageAccessKey,
      accessToken: settings.accountMessageAccessToken,
      conversationIds: JSON.stringify([`1005_PU_1512629677266_${userId}#3_${userId}#3`]),
    }),

  fetchLatestComments: ({
    type,
    paginationContext = null,
    ...request
  }: Omit<CommentRequest, "tab" | "paginationContext"> & {
    type?: unknown;
    paginationContext?: unknown;
  }) => send(liveRoomCalls.fetchLatestComments, { ...request, tab: type, paginationContext }),

  replySecurityCheck: ({
    type = "hangUp",
    ...request
  }: {
    type?: string;
    liveId: string;
    traceId: string;
  }) => send(liveRoomCalls.replySecurityCheck, { type, ...request }),

  listOrvpaiMaterials: (
    request: Omit<RequestOf<typeof liveRoomCalls.listOrvpaiMaterials>, "page" | "currentPage">,
  ) => send(liveRoomCalls.listOrvpaiMaterials, { ...request, currentPage: 1 }),
  listCameraFilterCategories: () => send(liveRoomCalls.listOrvpaiCategories, CAMERA_FILTERS),
  listCameraFilterMaterials: (request: { categoryId: string }) =>
    send(liveRoomCalls.listOrvpaiMaterials, { ...request, ...CAMERA_FILTERS, page: 1 }),

  // the caller's live session takes the place of the current one
  remindErrorCorrection: (request: Record<string, unknown> = {}) =>
    send(liveRoomCalls.remindErrorCorrection, { liveId: currentLiveId(), ...request }),
  reportErrorCorrectionResult: (request: Record<string, unknown> = {}) =>
    send(liveRoomCalls.reportErrorCorrectionResult, { liveId: currentLiveId(), ...request }),
};
