import { Button, Loader, SegmentedControl } from "@mantine/core";
import { EraserIcon } from "@phosphor-icons/react";
import { debounce } from "lodash-es";
import { useEffect, useRef, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { MattingStage } from "#pages/mattingEdit/mattingStage.ts";
import { fileAddress } from "#platform/desktop/page/fileAddress.ts";
import { files } from "#platform/desktop/page/files.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { showSourcePicture } from "#platform/media/client/livePictures.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import {
  MatteRegionShape,
  PREVIEW_REFERENCE_WIDTH as WIDTH,
} from "#renderer/base/tables/material.ts";
import { recordProjectionClick } from "#renderer/base/usageRecords.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { MainSwitch } from "#renderer/ui/MainSwitch.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { mattingEdit } from "#windows/mattingEdit.ts";
import type { UnmaskRegion } from "#windows/messages/green.ts";

import css from "#pages/mattingEdit/MattingEdit.module.css";

const workbench = workbenchOf(mattingEdit);

const record = (name: string, details: object = {}) =>
  sendUsage(name, details, { page_name: "Page_MATTING_EDIT" });

interface Zone {
  readonly sourceId: string;
  readonly unmaskRegions: readonly UnmaskRegion[];
  readonly isOpenUnmask: boolean;
}

/** The newest of what a drag brings forth. */
const sendZone = debounce((zone: Zone) => workbench.say(IpcChannel.EVENT_GREEN_ZONE, zone), 200);
addEventListener("pagehide", () => sendZone.flush()); // drawn right before the host closes the window

const ASKED_EVERY = 2000;

const tools = [
  { value: String(MatteRegionShape.RECTANGLE), label: "正方选区", event: "RECT" },
  { value: String(MatteRegionShape.CIRCLE), label: "圆形选区", event: "CIR" },
];

const tellToOpen = () => toast.info("请先开启免扣区域", { seconds: 0.5 });

/** Over his live camera the host draws what its green screen leaves alone. */
export function MattingEdit() {
  const [camera, setCamera] = useState<{ sourceId: string; sourceUuid: string }>();
  const [isOpen, setOpen] = useState(false);
  /** They survive while the switch is off. */
  const [regions, setRegions] = useState<readonly UnmaskRegion[]>([]);
  const [tool, setTool] = useState<MatteRegionShape>(MatteRegionShape.RECTANGLE);
  const [height, setHeight] = useState<number>();
  useEffect(() => {
    void workbench.opened.then(
      ({ sourceId = "", sourceUuid = "", unmaskRegions, isOpenUnmask }) => {
        record("GREEN_CONFIG_MATTING_SHOW");
        recordProjectionClick(ProjectionKind.CAMERA_SOURCE);
        const given =
          typeof unmaskRegions === "string" ? safeJsonParse(unmaskRegions) : unmaskRegions;
        setRegions(Array.isArray(given) ? (given as UnmaskRegion[]) : []);
        setOpen(isOpenUnmask ?? false);
        setCamera({ sourceId, sourceUuid });
      },
    );
    // the still tells the proportions of the camera's picture
    return shell.on(IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE, (still) => {
      const { image_path: path } = (still ?? {}) as { image_path?: string };
      if (!path) return;
      measure(path).then(setHeight, (error: unknown) => {
        rendererLogger.error("[Green Matting BG Image error]", error);
        toast.error("上传图片失败，请稍后重试");
      });
    });
  }, []);
  useEffect(() => {
    if (!camera || height !== undefined) return undefined;
    const { sourceId } = camera;
    const ask = () => workbench.say(IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE, { sourceId });
    ask();
    // one that is hidden or taken has no picture yet
    const timer = setInterval(ask, ASKED_EVERY);
    return () => clearInterval(timer);
  }, [camera, height]);

  const change = (next: Partial<Zone>) => {
    if (!camera) return;
    const zone = { unmaskRegions: regions, isOpenUnmask: isOpen, ...next };
    setRegions(zone.unmaskRegions);
    setOpen(zone.isOpenUnmask);
    sendZone({ ...zone, sourceId: camera.sourceId });
  };
  const clear = () => {
    record("GREEN_CONFIG_MATTING_RESET_BUT_CLICK");
    if (isOpen) change({ unmaskRegions: [] });
    else tellToOpen();
  };
  return (
    <WindowFrame title="免抠区域设置">
      <div className={css.body}>
        <MainSwitch
          label="开启免抠区域"
          isOn={isOpen}
          onToggle={(isOpenUnmask) => {
            record("GREEN_CONFIG_MATTING_BUT_CLICK", { status: isOpenUnmask ? "1" : "0" });
            change({ isOpenUnmask });
          }}
        >
          <Button
            size="xs"
            variant="subtle"
            color="gray"
            leftSection={<EraserIcon />}
            onClick={clear}
          >
            清除选区
          </Button>
        </MainSwitch>
        <div className={css.row}>
          <span className="label grow">免抠图形</span>
          <SegmentedControl
            size="xs"
            data={tools}
            value={String(tool)}
            onChange={(next) => {
              const chosen = tools.find(({ value }) => value === next);
              record(`GREEN_CONFIG_MATTING_${chosen?.event}_BUT_CLICK`);
              setTool(Number(next) as MatteRegionShape);
            }}
          />
        </div>
        <div className={`well ${css.well}`}>
          {height !== undefined && camera ? (
            <div className={css.picture} style={{ width: WIDTH, height }}>
              <CameraPicture uuid={camera.sourceUuid} />
              <Regions
                key={height}
                height={height}
                tool={tool}
                regions={isOpen ? regions : []}
                onChange={(unmaskRegions) => change({ unmaskRegions })}
              />
              {!isOpen && (
                <button
                  type="button"
                  className={css.cover}
                  aria-label="免扣区域"
                  onClick={tellToOpen}
                />
              )}
            </div>
          ) : (
            <Loader />
          )}
        </div>
      </div>
    </WindowFrame>
  );
}

/** How high the picture is at the editor's width. Nobody needs the file any more. */
async function measure(path: string): Promise<number> {
  const picture = new Image();
  picture.src = fileAddress(path);
  try {
    await picture.decode();
    return (WIDTH * picture.naturalHeight) / picture.naturalWidth;
  } finally {
    files.remove(path);
  }
}

function CameraPicture({ uuid }: { uuid: string }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => (video.current ? showSourcePicture(video.current, uuid) : undefined), [uuid]);
  return <video ref={video} autoPlay muted />;
}

function Regions(props: {
  height: number;
  tool: MatteRegionShape;
  regions: readonly UnmaskRegion[];
  onChange(regions: readonly UnmaskRegion[]): void;
}) {
  const { height, tool, regions, onChange } = props;
  const place = useRef<HTMLDivElement>(null);
  const stage = useRef<MattingStage>(undefined);
  const take = useRef(onChange);
  useEffect(() => {
    take.current = onChange;
  }, [onChange]);
  useEffect(() => {
    const container = place.current;
    if (!container) return undefined;
    const made = new MattingStage({
      container,
      width: WIDTH,
      height,
      onChange: (drawn) => take.current(drawn),
    });
    stage.current = made;
    return () => made.destroy();
  }, [height]);
  useEffect(() => {
    if (stage.current) stage.current.tool = tool;
  }, [tool]);
  useEffect(() => {
    // what the host has just drawn keeps its handles
    const shown = JSON.stringify(stage.current?.regions);
    if (shown !== JSON.stringify(regions)) stage.current?.show(regions);
  }, [regions]);
  return <div ref={place} id="matting-handle-container" />;
}
