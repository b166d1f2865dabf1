import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { subject } from "#localservice/subject.ts";

const LOW_QUALITY_NOTICE = PushMessageType.LOW_QUALITY_NOTICE_V2;

/** How troubles are explained to hosts. `{PLACE_HOLDER}` stands for the name of what is concerned. */
const everyVersion = { enable: true, minVersion: "1.0.0", maxVersion: "", regex: "" };

/** What a host can do about a finding; the numbers are those of `DiagnosisSolutionAction`. */
const Fix = {
  NONE: 0,
  LOW_POWER: 1,
  TASKS: 2,
  BATTERY: 3,
  SLEEP: 4,
  FILES: 5,
  PROXY: 6,
  CAMERA: 7,
  SOURCE: 9,
  SOUND: 10,
  MUTE: 11,
  DRIVER: 13,
  BITRATE: 14,
  LINK: 15,
} as const;
const tag = (label: string, type: "error" | "warn" = "warn") => [{ label, type }];

/** Of `DiagnosisTipType`: what is found before a live, by a check that is asked for or a silent one. */
const beforeLiveTips = [
  [1, "电脑性能不足", "当前电脑性能较低，建议使用720P直播", Fix.LOW_POWER, "性能"],
  [2, "显卡驱动版本过低", "请更新显卡驱动，避免画面异常", Fix.DRIVER, "驱动"],
  [3, "未使用高性能模式", "请将电源模式设置为高性能", Fix.BATTERY, "电源"],
  [4, "未连接电源", "请连接电源后直播", Fix.BATTERY, "电源"],
  [5, "电脑会自动休眠", "直播中电脑休眠会导致断播，请关闭自动休眠", Fix.SLEEP, "休眠"],
  [6, "显卡占用过高", "请关闭其他占用显卡的程序", Fix.TASKS, "性能"],
  [7, "CPU占用过高", "“{PLACE_HOLDER}”占用较高，请关闭", Fix.TASKS, "性能"],
  [8, "内存占用过高", "请关闭其他占用内存的程序", Fix.TASKS, "性能"],
  [9, "磁盘空间不足", "请清理磁盘空间", Fix.FILES, "磁盘"],
  [10, "处理器存在崩溃风险", "请联系电脑厂商更新主板BIOS", Fix.NONE, "风险"],
  [11, "摄像头分辨率过低", "“{PLACE_HOLDER}”的分辨率过低，请调整", Fix.CAMERA, "清晰度"],
  [12, "摄像头未使用USB 3.0", "请将“{PLACE_HOLDER}”插入USB 3.0接口", Fix.NONE, "设备"],
  [13, "摄像头可以更清晰", "“{PLACE_HOLDER}”支持更高的分辨率", Fix.CAMERA, "清晰度"],
  [14, "摄像头帧率过低", "请补充光线或调整“{PLACE_HOLDER}”的帧率", Fix.CAMERA, "流畅度"],
  [15, "摄像头画面全黑", "请检查“{PLACE_HOLDER}”是否被遮挡", Fix.CAMERA, "画面"],
  [16, "摄像头画面模糊", "请擦拭镜头并检查“{PLACE_HOLDER}”的对焦", Fix.CAMERA, "清晰度"],
  [17, "摄像头画面过曝", "请降低光线或“{PLACE_HOLDER}”的曝光", Fix.CAMERA, "画面"],
  [18, "摄像头重复添加", "“{PLACE_HOLDER}”添加了多次，会增加性能消耗", Fix.NONE, "性能"],
  [19, "在线视频分辨率过高", "“{PLACE_HOLDER}”的分辨率过高，建议更换", Fix.SOURCE, "性能"],
  [20, "在线图片分辨率过高", "“{PLACE_HOLDER}”的分辨率过高，建议更换", Fix.SOURCE, "性能"],
  [21, "在线视频码率过高", "“{PLACE_HOLDER}”的码率过高，建议更换", Fix.SOURCE, "性能"],
  [22, "在线视频帧率过高", "“{PLACE_HOLDER}”的帧率过高，建议更换", Fix.SOURCE, "性能"],
  [23, "视频分辨率过高", "“{PLACE_HOLDER}”的分辨率过高，建议压缩", Fix.BITRATE, "性能"],
  [24, "图片分辨率过高", "“{PLACE_HOLDER}”的分辨率过高，建议更换", Fix.SOURCE, "性能"],
  [25, "视频码率过高", "“{PLACE_HOLDER}”的码率过高，建议压缩", Fix.BITRATE, "性能"],
  [26, "视频帧率过高", "“{PLACE_HOLDER}”的帧率过高，建议压缩", Fix.BITRATE, "性能"],
  [27, "没有声音", "请检查“{PLACE_HOLDER}”是否静音", Fix.SOUND, "声音"],
  [28, "环境噪音过大", "请开启“{PLACE_HOLDER}”的降噪", Fix.SOUND, "声音"],
  [29, "多个麦克风同时收音", "同时开启多个麦克风会产生回声", Fix.SOUND, "声音"],
  [30, "网络丢包", "请使用有线网络，并暂停其他上传和下载", Fix.LINK, "网络"],
  [31, "网络延迟过高", "请使用有线网络，并暂停其他上传和下载", Fix.LINK, "网络"],
  [32, "上行带宽不足", "请使用有线网络，并暂停其他上传和下载", Fix.LINK, "网络"],
  [33, "使用了网络代理", "代理会影响推流，请关闭", Fix.PROXY, "网络"],
  [34, "网络不可用", "请检查网络连接", Fix.LINK, "网络"],
] as const;
/** These are worth a word although nobody has asked. */
const toldUnasked = new Set<number>([5, 10, 11, 18]);

const beforeLiveActions = [
  { type: Fix.NONE, tipType: "MESSAGE" },
  { type: Fix.LOW_POWER, tipType: "MESSAGE", actionTip: "已切换至低功耗模式" },
  { type: Fix.TASKS, tipType: "MESSAGE", actionTip: "已打开任务管理器" },
  { type: Fix.BATTERY, tipType: "MESSAGE", actionTip: "已打开电源设置" },
  { type: Fix.SLEEP, tipType: "ASYNC_MESSAGE", actionTip: "已关闭自动休眠" },
  { type: Fix.FILES, tipType: "MESSAGE", actionTip: "已打开文件管理器" },
  { type: Fix.PROXY, tipType: "MESSAGE", actionTip: "已打开代理设置" },
  { type: Fix.CAMERA, tipType: "MESSAGE" },
  { type: 8, tipType: "MESSAGE", actionTip: "已打开文件所在位置" },
  { type: Fix.SOURCE, tipType: "MESSAGE" },
  { type: Fix.SOUND, tipType: "MESSAGE" },
  { type: Fix.MUTE, tipType: "MESSAGE", actionTip: "已为您调整静音状态" },
  { type: 12, tipType: "MESSAGE", actionTip: "已优化声音设置" },
  { type: Fix.DRIVER, tipType: "MESSAGE" },
  { type: Fix.BITRATE, tipType: "ASYNC_MESSAGE", actionTip: "视频压缩成功" },
  { type: Fix.LINK, tipType: "MESSAGE" },
];

/** Buttons of `ExceptionActionType`. */
const Button = { NONE: 0, TASKS: 1, SOUND: 2, OPTIMIZE: 3 } as const;
const programs = { suggestionType: "programs", text: "关闭其他占用较高的程序" };
const quality = { suggestionType: "quality", text: "在直播设置中降低分辨率或帧率" };
const cable = { suggestionType: "cable", text: "使用有线网络，并暂停其他上传和下载" };
const microphone = { suggestionType: "microphone", text: "开播前在音频控制中检查麦克风" };
const reviews = {
  picture: [programs, quality],
  network: [cable],
  machine: [programs, quality],
  sound: [microphone],
};

const reviewTags = { picture: "画面", network: "网络", machine: "电脑", sound: "声音" };

/** Of `ExceptionTipType`: what the engine reports while a live runs. */
const duringLiveTips = [
  [5, "帧率过低", "直播画面帧率过低，观众会感到卡顿", Button.TASKS, "picture"],
  [6, "视频码率过高", "“{PLACE_HOLDER}”的码率过高，影响直播流畅度", Button.OPTIMIZE, "picture"],
  [
    29,
    "视频分辨率过高",
    "“{PLACE_HOLDER}”的分辨率过高，影响直播流畅度",
    Button.OPTIMIZE,
    "picture",
  ],
  [8, "元素渲染过慢", "“{PLACE_HOLDER}”消耗性能过高", Button.TASKS, "picture"],
  [9, "美颜消耗过高", "美颜消耗性能过高，建议关闭部分效果", Button.TASKS, "picture"],
  [12, "网络异常", "推流网络异常，请检查网络连接", Button.NONE, "network"],
  [13, "其他程序占用CPU过高", "其他程序占用CPU过高，请关闭", Button.TASKS, "machine"],
  [14, "其他程序占用显卡过高", "其他程序占用显卡过高，请关闭", Button.TASKS, "machine"],
  [15, "内存不足", "电脑内存不足，请关闭其他程序", Button.TASKS, "machine"],
  [30, "麦克风已静音", "“{PLACE_HOLDER}”处于静音状态，观众听不到", Button.OPTIMIZE, "sound"],
  [16, "观众听不到您的声音", "请检查麦克风和音量", Button.SOUND, "sound"],
  [17, "声音过小", "直播声音过小，请调大音量", Button.SOUND, "sound"],
  [18, "声音过大", "直播声音过大，请调小音量", Button.SOUND, "sound"],
  [19, "环境噪音过大", "请开启麦克风的降噪", Button.OPTIMIZE, "sound"],
  [20, "多个麦克风同时收音", "同时开启多个麦克风会产生回声", Button.SOUND, "sound"],
  [21, "已降低目标帧率", "电脑性能不足，已降低画面帧率", Button.TASKS, "picture"],
  [23, "推流异常", "推流中断，正在重新连接", Button.NONE, "network"],
  [26, "摄像头画面全黑", "请检查“{PLACE_HOLDER}”是否被遮挡", Button.OPTIMIZE, "picture"],
  [27, "摄像头画面静止", "“{PLACE_HOLDER}”的画面没有变化，请检查", Button.OPTIMIZE, "picture"],
] as const;

const exceptionDetectConfig = {
  beforeLiveDetect: [
    {
      ...everyVersion,
      detectTipConfig: beforeLiveTips.map(([type, title, desc, actionType, kind]) => ({
        type,
        title,
        desc,
        tags: tag(kind),
        actionType,
        ...(actionType === Fix.LINK && {
          actionParams: JSON.stringify({ link: `${settings.helpAddress}/network` }),
        }),
        ...(toldUnasked.has(type) && {
          dialogConfig: {
            type: "toast",
            level: "warn",
            title,
            content: desc.replace("{PLACE_HOLDER}", "摄像头"),
            actionText: "一键优化",
            enableAction: actionType !== Fix.NONE,
          },
        }),
      })),
      detectActionConfig: beforeLiveActions,
    },
  ],
  duringLiveDetect: [
    {
      ...everyVersion,
      options: { isAllowShowExceptionDialog: true },
      detectTipConfig: duringLiveTips.map(([type, title, desc, actionType, reviewType]) => ({
        type,
        title,
        desc,
        tags: tag(reviewTags[reviewType], "error"),
        actionType,
        dialogConfig: {
          type: "toast",
          level: "warn",
          title,
          content: title,
          enableAction: actionType !== Button.NONE,
        },
        showInStatusBar: true,
        statusBarDesc: title,
        tipLevel: "warn",
        reviewType,
        reviewData: reviews[reviewType],
      })),
    },
  ],
  afterLiveReview: [
    {
      ...everyVersion,
      reviewConfig: [
        { type: "picture", desc: "画面出现过卡顿", needMerge: true, mergeSeparator: "；" },
        { type: "network", desc: "推流网络出现过异常", needMerge: true, mergeSeparator: "；" },
        { type: "machine", desc: "电脑负载过高", needMerge: true, mergeSeparator: "；" },
        { type: "sound", desc: "声音出现过异常", needMerge: true, mergeSeparator: "；" },
      ],
    },
  ],
};

/** What is given up, one after another, on a machine that cannot keep up. */
const performanceControlSetting = {
  closeExternalApp: {
    enable: true,
    level: 1,
    tooltip: "其他程序占用过高，请关闭不需要的程序",
    duration: 5,
    perf: { currentCpu: 50 },
  },
  lowCameraFpsTips: {
    enable: true,
    level: 2,
    tooltip: "摄像头帧率过低，建议更换摄像头",
    duration: 5,
    perf: { minFpsForCamera: 15 },
  },
  closeCurrentAppFeature: {
    enable: true,
    level: 3,
    tooltip: "电脑性能不足，建议关闭美妆和AI磨皮",
    duration: 5,
    perf: { fpsLimit: 0.7, closeMeizhuang: true, closeBlurAI: true },
  },
  lowerFrameRate: {
    enable: true,
    level: 4,
    tooltip: "电脑性能不足，已为您降低直播帧率",
    duration: 5,
    perf: { minFpsFor1080p: 20, minFpsFor720p: 20 },
  },
  lowerResolution_V1: {
    enable: true,
    level: 5,
    tooltip: "电脑性能不足，已为您切换至720P",
    duration: 5,
    perf: {},
    blackUidList: [],
  },
};

const diagnosisSubject = subject({
  title: "Diagnosis",
  documents: {
    EXCEPTION_DETECT_CONFIG: {
      ids: ["b044774446ae455da53529ac8ca0a679", "f7097e141fff4d8b91bae6f3d6fb2a4b"],
      content: exceptionDetectConfig,
    },
    performance: {
      ids: ["52db5ac1457247b59601c7fdd05bbcf3"],
      content: {
        openCollectPerformance: false,
        performanceControlSetting,
        detectMemoryAvailableExitLimit: 100,
        detectSwapMemoryAvailableExitLimit: 100,
        detectMemoryLimit: 500,
        oomAlertThreshold: 90,
        blackListDeviceidForHardwareCodec: [],
        whiteListUidForHardwareCodec: [],
        anchorLevelForHardwareCodec_V1: 99,
        anchorLevelGreaterOrEqualV4ForHardwareCodecConfig: {
          anchorLevel: { min: 99, max: 99 },
          cpuPower: { min: 0, max: 0 },
        },
        softwareSwitchHardwareCodecConfig: { cpuPower: { min: -1, max: -1 } },
        gpuListForHardwareCodec: [],
      },
    },
  },
  permissions: [
    "enableHotStreamExceptionAndDegrade",
    "LiveDiagnosis",
    "openPerformanceDetect",
    "openMemryLimitDetect",
  ],
  open: ({ tell, live }) => ({
    switches: {
      noticeLowQuality: ({ liveId, title }: { liveId: string; title: string }) => {
        const item = {
          title,
          desc: `${title}，请检查直播画面`,
          tips: "画质",
          actionTitle: "查看攻略",
          actionUrl: `${settings.helpAddress}/devices`,
          messageTime: Date.now(),
        };
        const msgHeader = { subType: LOW_QUALITY_NOTICE };
        tell(live(liveId).id, { msgHeader, msgData: { messageItemList: [item] } });
      },
    },
    buttons: [
      {
        text: "Viewers see a poor picture",
        switch: "noticeLowQuality",
        fields: {
          liveId: { label: "Live", type: "live" },
          title: { label: "What is wrong", value: "直播画面模糊", required: true },
        },
      },
    ],
  }),
});
export default diagnosisSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    diagnosis: typeof diagnosisSubject;
  }
}
