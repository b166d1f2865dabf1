import { Button, FileButton, Text } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { LiveRoomStatus } from "#common/liveRoomStatus.ts";
import { IMAGE_ACCEPT, MEDIA_ACCEPT } from "#common/mediaExtensions.ts";
import { SourceType } from "#common/sourceType.ts";
import { StopStreamReason } from "#common/stopStreamReason.ts";
import { isLive, labelOfState, type StreamingState } from "#common/streamState.ts";
import { WindowType } from "#common/windowType.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { addSource } from "#pages/streaming/addSource.ts";
import { Preview } from "#pages/streaming/Preview.tsx";
import { pathOf } from "#platform/desktop/page/files.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { parseLiveDetail } from "#streaming/app/liveDetail.ts";
import { useStore } from "#streaming/app/rootStore.tsx";
import { useWorkbenchStart } from "#streaming/app/start/useWorkbenchStart.ts";
import type { StreamingStore } from "#streaming/app/stores/streamingStore.ts";

import css from "#pages/streaming/Workbench.module.css";

/** The engine's preview with the few buttons that a first live needs. */
export const Workbench = observer(function Workbench() {
  useWorkbenchStart();
  const { streaming, user } = useStore();
  const engine = streaming.streamSdk;
  const [status, setStatus] = useState<StreamingState>();
  useEffect(() => {
    engine?.onStreamingStatusChange(setStatus);
  }, [engine]);

  return (
    <div className="window">
      <CommonHeader type={WindowType.STREAMING} user={user} />
      <div className={css["room"]}>
        {engine ? <Preview engine={engine} /> : <div className={css["preview"]} />}
        {engine && <Desk engine={engine} status={status ?? engine.streamingStatus} />}
      </div>
    </div>
  );
});

function Desk({ engine, status }: { engine: StreamSdk; status: StreamingState | undefined }) {
  const { streaming, user } = useStore();
  const onAir = isLive(status);
  const addFile = async (type: SourceType, name: string, file: File | null) => {
    if (file) addSource(engine, type, name, { is_local_file: true, file: await pathOf(file) });
  };
  return (
    <div className={css["desk"]}>
      <Button onClick={() => addCamera(engine)}>添加摄像头</Button>
      <FileButton
        accept={IMAGE_ACCEPT}
        onChange={(file) => void addFile(SourceType.IMAGE, "图片", file)}
      >
        {(props) => <Button {...props}>添加图片</Button>}
      </FileButton>
      <FileButton
        accept={MEDIA_ACCEPT}
        onChange={(file) => void addFile(SourceType.MEDIA, "视频", file)}
      >
        {(props) => <Button {...props}>添加视频</Button>}
      </FileButton>
      <Button
        onClick={() => addSource(engine, SourceType.TEXT, "文本", { text: "欢迎来到直播间" })}
      >
        添加文本
      </Button>
      {onAir ? (
        <Button
          onClick={() => streaming.stopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL)}
        >
          结束直播
        </Button>
      ) : (
        <Button variant="filled" onClick={() => void startPush(streaming, user.anchorLevel)}>
          开始直播
        </Button>
      )}
      <Text className="label" role="status">
        {labelOfState(status)}
      </Text>
    </div>
  );
}

/** The first camera that can be had. */
function addCamera(engine: StreamSdk): void {
  const camera = addSource(engine, SourceType.CAMERA, "摄像头", {});
  const properties = (safeJsonParse(camera.getSourceProperty()) ?? []) as {
    name: string;
    combo_list?: { value: unknown }[];
  }[];
  const [device] = properties.find(({ name }) => name === "video_device_id")?.combo_list ?? [];
  if (device) camera.setSettings(JSON.stringify({ video_device_id: device.value }));
  else toast.error("未检测到摄像头");
}

async function startPush(streaming: StreamingStore, anchorLevel: string): Promise<void> {
  try {
    const wanted = { roomNum: streaming.roomNum, pageNum: 1, pageSize: 1 };
    const statuses = [LiveRoomStatus.LIVING, LiveRoomStatus.READY];
    const lists = await Promise.all(
      statuses.map((roomStatus) => liveRoomApi.queryLiveList({ ...wanted, roomStatus })),
    );
    const entry = lists.flatMap(({ data = [] }) => data)[0];
    if (!entry) throw new Error("no live to push");
    const { liveInfoDOString } = await liveRoomApi.fetchLiveDetail({ liveId: entry.id });
    streaming.setCurrentLiveDetail(parseLiveDetail(liveInfoDOString));
    await liveRoomApi.startLive({ liveId: entry.id });
    await streaming.startStream({ anchorLevel });
  } catch (error) {
    rendererLogger.error("[streaming]push not started", error);
    toast.error("推流失败");
  }
}
