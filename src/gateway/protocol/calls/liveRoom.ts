import type { LiveRoomStatus, LiveStatus, StreamStatus } from "#common/live.ts";
import { call } from "#gateway/protocol/call.ts";

interface OfLive {
  liveId: string;
}
interface Done {
  result?: boolean;
}

export interface LiveCheckInfo {
  liveStatus?: LiveStatus;
  moreHotStreamUrl?: string;
  trans1080P?: boolean;
  transcodeImportant?: boolean;
  isMixedLive?: boolean;
  pushStreamType?: string | number;
  /** Of a push that this machine must not check or analyse. */
  notCheck1080?: boolean;
  notDuva?: boolean;
  notPureLive?: boolean;
  liveBizType?: string;
  liveUseRtmpPush?: boolean;
  liveLimitTypeList?: readonly string[];
  /** The viewers see a cover for so long. */
  blackPunishInfo?: { punishTime?: number; [field: string]: unknown } | null;
  /** The host may not be live at all. */
  punishInfo?: { isBlack?: boolean; reason?: string; startDate?: string; endDate?: string };
  plinqFunction?: unknown;
  needRtmp?: boolean;
  darenTags?: unknown;
  globalAtmosphereConfig?: unknown;
  /** Where the live's stream goes; only there for the live's own host. */
  pushAddress?: string;
}

export interface LiveComment {
  commentId: string;
  jwNick?: string;
  publisherNick?: string;
  publisherId?: string;
  content: string;
  timestamp?: number;
}

export interface MaterialCategory {
  categoryId: string;
  materialGroupId?: string;
  materialType: string;
  templateId?: string;
  name?: string;
}
export interface Material {
  resourceUrl: string;
  [field: string]: unknown;
}

/** The live session, its streams, comments, materials and reports. */
export const liveRoomCalls = {
  fetchAnchorHomepage: call<
    object,
    {
      data?: {
        api: string;
        card?: {
          data?: { avatar?: string; mainUserId?: string; growthInfo?: { level?: string } };
        };
      }[];
    }
  >("vgate.orvessa.lumaweb.anchor.homepage.async.get", "1.0", {
    fixed: { platform: "web", version: 1, api: "anchorInfo" },
    needLogin: false,
  }),

  // the session
  startLive: call<OfLive, Done>("vgate.mediaplatform.live.start", "5.0", {
    needs: ["liveId"],
    urgent: true,
    fixed: { addressType: 100 },
  }),
  endLive: call<OfLive, Done>("vgate.mediaplatform.live.endlive", "1.0", {
    needs: ["liveId"],
    urgent: true,
  }),
  /** `liveInfoDOString` is JSON text: `id`, `title`, `topic`, `startTime`, `roomStatus` and more. */
  fetchLiveDetail: call<
    OfLive,
    { liveInfoDOString?: string; pcgEnabled?: boolean; contributionEverEnabled?: boolean }
  >("vgate.orvessa.lumaweb.live.detail", "2.0", { needs: ["liveId"], urgent: true }),
  queryLiveCheckInfo: call<OfLive, LiveCheckInfo>("vgate.mediaplatform.live.check.info", "2.0", {
    needs: ["liveId"],
    urgent: true,
  }),
  querySimpleLive: call<
    { liveIds: unknown },
    { result?: { liveId: string; streamStatus: StreamStatus }[] }
  >("vgate.roomstudio.live.simple.query", "1.0", {
    needs: ["liveIds"],
    fixed: { scene: "streamStatusReportScene" },
  }),
  listRooms: call<object, { rooms?: { roomNum: string }[] }>(
    "vgate.orvessa.lumaweb.room.list",
    "1.0",
    { urgent: true }, // his next button waits for it
  ),
  queryLiveList: call<
    { roomNum: string; pageNum: number; pageSize: number; roomStatus: LiveRoomStatus },
    {
      data?: {
        id: string;
        streamStatus: StreamStatus;
        roomStatus: LiveRoomStatus;
        appointmentTime?: number;
      }[];
    }
  >("vgate.orvessa.lumaweb.live.list.query", "1.0", { needs: ["roomNum"], urgent: true }),
  fetchAccountInfo: call<object, { hasPublishLiveRight?: boolean; accountId?: string }>(
    "vgate.mediaplatform.duke.account.info",
    "1.0",
    { urgent: true }, // the engine waits for it
  ),
  queryLiveConfig: call<object, { linkCallInStatus?: number; hideNickStatus?: number }>(
    "vgate.orvessa.lumaweb.anchor.live.config.query",
    "1.0",
  ),
  queryClientConfig: call<
    object,
    { userCustomizedConfig?: { pushFps?: number; resolution?: unknown } }
  >("vgate.orvessa.ovlive.portal.zdv.config.query", "1.0"),
  querySettingCenter: call<
    object,
    {
      singleTypeSettingList?: {
        singleSettingList?: { settingValue?: unknown; chosenOptionValue?: unknown }[];
      }[];
    }
  >("vgate.orvessa.lumaweb.anchor.setting.center.query", "1.0", { fixed: { version: 3 } }),
  queryPunishInfo: call<{ type: string }, { type?: string; status?: number; desc?: string }>(
    "vgate.orvessa.ovlive.portal.punish.biz.info.query",
    "1.0",
    { needs: ["type"] },
  ),

  // its streams
  pushMultiRoomStream: call<OfLive, { success?: boolean; errorCode?: string; errorInfo?: string }>(
    "vgate.orvessa.lumaweb.multi.room.push.stream",
    "1.0",
    { needs: ["liveId"], urgent: true },
  ),
  updatePushFeature: call<OfLive & { pushFeature?: unknown; streamDelaySec?: unknown }>(
    "vgate.mediaplatform.live.updatePushFeature",
    "1.0",
    { needs: ["liveId"] },
  ),
  queryHotStreamStatus: call<OfLive, Record<string, unknown>>(
    "vgate.orvessa.mediaplatform.morehot.stream.status.query",
    "2.0",
    { needs: ["liveId"], fixed: { version: 1 } },
  ),
  /** `feature` is JSON text; the answer's `result` is the degrade's id. */
  reportHotStreamDegradeStart: call<
    OfLive & { errorType: unknown; degradeType: unknown; feature: string },
    { result?: string }
  >("vgate.orvessa.mediaplatform.morehot.degrade.start.report", "1.0", { needs: ["liveId"] }),
  reportHotStreamDegradeResult: call<
    OfLive & { degradeId: string; pushSuccess: boolean; feature: string }
  >("vgate.orvessa.mediaplatform.morehot.degrade.result.report", "1.0", {
    needs: ["liveId", "degradeId"],
  }),
  /** `result` true: this device's stream is the main one. */
  queryHotSubstreamInUse: call<OfLive & { unit: unknown; subUnitType: unknown }, Done>(
    "vgate.orvessa.mediaplatform.substream.isusing.query",
    "1.0",
    { needs: ["liveId"] },
  ),
  switchToNormalMixedLive: call<OfLive>(
    "vgate.mediaplatform.mixedlive.switchToNormalMixedLive",
    "1.0",
    { needs: ["liveId"] },
  ),

  // the audience
  /** `conversationIds` is JSON text of a list. */
  listConversationIds: call<
    { accessKey: string; accessToken: string; conversationIds: string },
    { result?: { body?: { typeData?: { sessionData?: { nonReadNumber?: number } } } }[] }
  >("vgate.orvessa.wireless.amp.imba.session.conversationids.list", "1.0", {
    needs: ["accessKey", "accessToken", "conversationIds"],
  }),
  fetchLatestComments: call<
    {
      topic: string;
      tab?: unknown;
      paginationContext: unknown;
      excludeTypes?: unknown;
    },
    { comments?: LiveComment[]; paginationContext?: unknown }
  >("vgate.orvessa.odrin.comment.query.anchorlatest", "2.0", {
    needs: ["topic"],
    fixed: { limit: 200, order: "asc", from: "zhongkong" },
  }),
  fetchUserList: call<
    OfLive & { topic: string; orderMode: string; filterMode: string },
    {
      baseOnlineUserDataList?: {
        userNickname?: string;
        simpleUserEventData?: { id?: string; type?: string; text?: string; time?: number };
      }[];
    }
  >("vgate.orvessa.odrin.dynamic.user.list.get", "1.0", { needs: ["liveId", "topic"] }),
  /** `pollInterval` in milliseconds. */
  fetchStatsBoard: call<OfLive, { statistics?: unknown; pollInterval?: number }>(
    "vgate.orvessa.odrin.live.user.statsboard.get",
    "2.0",
    { needs: ["liveId"], fixed: { showType: 1 } },
  ),
  pullInteractFaces: call<object, { list?: unknown[] }>("vgate.odrin.interact.face.pull", "1.0"),

  // what is shown beside the picture
  /** `nextTime`: seconds until the next fetch. */
  fetchGlobalAtmosphere: call<
    object,
    {
      nextTime?: number;
      /** Seconds: clips that are due within them are waited for. */
      filterTime?: number;
      globalAtmosphereConfig?: { tag?: string }[];
      darenTags?: unknown;
    }
  >("vgate.mediaplatform.atmosphere.anchorGlobal", "1.0"),
  pollAiCard: call<
    OfLive,
    {
      cardInfo?: { effectiveTime?: number } | undefined;
      /** All three in milliseconds. */
      useSmallPollThreshold?: number;
      smallPollFrequency?: number;
      bigPollFrequency?: number;
    }
  >("vgate.orvessa.lumaweb.ai.info.card.poll", "1.0", { needs: ["liveId"] }),
  reportAiCardPlayStatus: call<OfLive & { itemId: string; templateId: unknown; playStatus: 2 | 3 }>(
    "vgate.orvessa.lumaweb.ai.info.card.item.play.status.report",
    "1.0",
    {
      needs: ["liveId", "itemId"],
      fixed: { platform: 2, cardType: 0 },
    },
  ),
  queryCurrentSpeaking: call<
    OfLive,
    {
      itemId?: string;
      videoUrl?: string;
      materialId?: string;
      pollInterval?: number;
      stopPoll?: boolean;
    }
  >("vgate.orvessa.ovlive.portal.current.speaking", "1.0", { needs: ["liveId"] }),

  // materials: always the first hundred
  listMaterialCategories: call<
    { materialGroupId: string; materialType: string; bizLine?: string; bizScene?: string },
    { categoryList?: MaterialCategory[] }
  >("vgate.quistal.qrmeditor.material.extend.category.list", "1.0", {
    needs: ["materialGroupId", "materialType"],
  }),
  listMaterials: call<
    {
      materialGroupId: string;
      materialType: string;
      materialCategoryId: string;
      bizLine?: string;
      bizScene?: string;
    },
    { materialList?: Material[] }
  >("vgate.quistal.qrmeditor.material.extend.material.list", "1.0", {
    needs: ["materialGroupId", "materialType"],
    fixed: { pageSize: 100, page: 1 },
  }),
  listOrvpaiCategories: call<
    { templateId: string; materialType: string; bizLine?: string },
    { model?: MaterialCategory[] }
  >("vgate.acp.orvpai.material.category.list", "1.0", { needs: ["templateId", "materialType"] }),
  /** The page's number travels as `currentPage` or as `page`. */
  listOrvpaiMaterials: call<
    {
      templateId: string;
      materialType: string;
      categoryId: string;
      version?: string;
      currentPage?: number;
      page?: number;
    },
    { model?: Material[] }
  >("vgate.acp.orvpai.template.material.list", "1.0", {
    needs: ["templateId", "materialType"],
    fixed: { pageSize: 100 },
  }),

  // reports
  /** Every 60 s while live. */
  reportTaskTiming: call<OfLive & { interval: number }>(
    "vgate.mediaplatform.anchor.task.timing.reportAndGet",
    "1.0",
    { needs: ["liveId"] },
  ),
  sendTimemovingPics: call<OfLive & Record<string, unknown>>(
    "vgate.mediaplatform.live.timemoving.send.pics",
    "1.0",
    { needs: ["liveId"] },
  ),
  /** `videoParam` is JSON text. */
  reportAudioSettings: call<{ videoParam: string }>(
    "vgate.orvessa.tolvar.live.video.report",
    "1.0",
    {
      type: "post",
      needs: ["videoParam"],
    },
  ),
  /** `msg` is JSON text. */
  reportLiveClientInfo: call<OfLive & { msg: string }>(
    "vgate.orvessa.lumaweb.anchor.client.msg.report",
    "1.0",
    { needs: ["liveId", "msg"], fixed: { type: "item" } },
  ),
  reportItemNoBeauty: call<OfLive & { stage: unknown; itemNoBeauty: "1" | "0" }>(
    "vgate.orvessa.lumaweb.item.no.beauty.report",
    "1.0",
    { needs: ["liveId"], fixed: { platformId: 2 } },
  ),
  replySecurityCheck: call<OfLive & { type: string; traceId: string }>(
    "vgate.orvessa.tolvar.anchor.security.check.reply",
    "1.0",
    { needs: ["liveId", "traceId"], fixed: { isReply: true } },
  ),
  remindErrorCorrection: call<OfLive & Record<string, unknown>>(
    "vgate.orvessa.lumaweb.anchor.error.correction.remind",
    "1.0",
  ),
  reportErrorCorrectionResult: call<OfLive & Record<string, unknown>>(
    "vgate.orvessa.lumaweb.anchor.error.correction.result",
    "1.0",
  ),
  reportLogUpload: call<{
    taskId?: unknown;
    deviceId?: unknown;
    ip?: unknown;
    loginUserId: string;
    liveId: string;
    ossUrl: string;
    status: 1;
    extendInfo: string;
  }>("vgate.orvessa.lumaweb.log.upload.report", "1.0"),
  /** `screenInfo` is JSON text. */
  uploadWatermark: call<OfLive & { audioUrl: string; screenInfo: string }>(
    "vgate.orvessa.tolvar.live.watermark.upload",
    "1.0",
    { needs: ["liveId"] },
  ),
  reportCamera: call<{ isObsCamera: boolean; cameraFrame: unknown; liveId: number }>(
    "vgate.orvessa.ovlive.portal.live.camera.report",
    "1.0",
    { needs: ["liveId"] },
  ),
  reportVideoPlayChange: call<OfLive & { videoTitle: string }>(
    "vgate.orvessa.ovlive.portal.live.video.play.change",
    "1.0",
    { needs: ["liveId"] },
  ),
};
