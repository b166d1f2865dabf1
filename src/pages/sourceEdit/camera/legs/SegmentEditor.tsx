/*
 * Draws draggable lines over the live picture and lets the host set a strength for the areas
 * between them. All edits stay in local state: the segments give the layout for lines and areas
 * and the stretch info for the preview player, so each edit is seen at once. Nothing reaches the
 * filter until onClose is called, with the new info on saving and without it on cancelling. The
 * editor is drawn through a portal over the whole camera panel, not at the place where it is
 * mounted.
 */
import { Button, Tooltip } from "@mantine/core";
import {
  ArrowCounterClockwiseIcon,
  ArrowsVerticalIcon,
  PlusIcon,
  QuestionIcon,
  XIcon,
} from "@phosphor-icons/react";
import { throttle } from "lodash-es";
import { useEffect, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";

import {
  type PreviewEvents,
  SegmentPreviewPlayer,
} from "#pages/sourceEdit/camera/legs/SegmentPreviewPlayer.tsx";
import {
  addLine,
  beginDrag,
  DEFAULT_INFO,
  dragTo,
  infoOf,
  layoutOf,
  LEAST_LINES,
  type LineDrag,
  MOST_LINES,
  placeOfLine,
  removeLine,
  SCALES,
  type SegmentLongLegInfo,
  segmentsOf,
  stretchInfoOf,
} from "#pages/sourceEdit/camera/legs/segments.ts";
import {
  CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID,
  CAMERA_SOURCE_PANEL_SUB_TITLE_ID,
} from "#pages/sourceEdit/headIds.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/camera/legs/legs.module.css";

/** Slow pictures are told of once in so many milliseconds. */
const REPORT_EVERY = 300_000;
/**
 * As an index it hits no area: no area is marked, the scale looked up with it is undefined, and
 * the slider is disabled.
 */
const NOTHING = -1;

/** Lines over the live picture of the camera, and a stretch between each two of them. */
export function SegmentEditor(props: {
  area: string;
  info: SegmentLongLegInfo;
  /** Of the unstretched picture. */
  size: { width: number; height: number };
  docLink: string | undefined;
  /**
   * Gets the info to keep when saving, and nothing when cancelling.
   */
  onClose(saved?: SegmentLongLegInfo): void;
  report(event: string, fields?: object): void;
}) {
  const { area, info, size, docLink, onClose, report } = props;
  const [segments, setSegments] = useState(() => segmentsOf(info));
  const [selected, setSelected] = useState(0);
  const [hovered, setHovered] = useState(NOTHING);
  // A switch that is unset or 0 gives 60.
  const [frameRate] = useState(() => featureSwitchStore.get("webglPlayerFrameRate") || 60);
  const scroller = useRef<HTMLDivElement>(null);
  // A ref and not state, since a new measurement should not draw the editor again.
  const interval = useRef(0);
  const layout = layoutOf(segments, size.height);
  // Kept until the segments or the height change, so hovering or selecting does not hand the
  // player a new object.
  const stretch = useMemo(
    () => stretchInfoOf(segments, layoutOf(segments, size.height)),
    [segments, size.height],
  );

  useEffect(() => {
    // the stretch shows the longer picture from there on
    scroller.current?.scrollTo(0, info.startpos * size.height);
  }, [info, size.height]);

  // Memoized so that the throttle outlives a render; a new one each time would forget when it last
  // reported. This relies on the caller passing the same report function every time.
  const events = useMemo((): PreviewEvents => {
    const tellSlow = throttle(
      (rate: number) => report("SEGMENT_PREVIEW_LOW_FRAME_RATE", { frameRate: rate }),
      REPORT_EVERY,
      { trailing: false },
    );
    return {
      shown: (success) => report("SEGMENT_PREVIEW", { success }),
      slow: tellSlow,
      measured: (time) => {
        interval.current = time;
      },
    };
  }, [report]);
  const close = (saved?: SegmentLongLegInfo) => {
    const time = Number(interval.current.toFixed(2));
    // Turns the last measured time per frame into a rate: 20 gives 50. Without a measurement, 0 is
    // reported instead of dividing by zero.
    report("SEGMENT_PREVIEW_AVG_FRAME_RATE", { frameRate: time ? 1000 / time : 0 });
    onClose(saved);
  };

  const drag = useRef<LineDrag>(undefined);
  // One throttle for the editor's whole life, taking the step itself as its argument. Of several
  // steps within 50 ms the latest is run.
  const [steadily] = useState(() => throttle((step: () => void) => step(), 50));
  const move = (y: number) => {
    // Held in a constant because the step may run later, when the ref could already have been
    // cleared.
    const held = drag.current;
    if (held) steadily(() => setSegments((now) => dragTo(now, held, y, size.height)));
  };

  const add = () => {
    if (segments.lines.length >= MOST_LINES) {
      toast.warning("最多可增加5条定位线");
      return;
    }
    // Below the limit there can still be too little room for another line; addLine then gives
    // nothing and the segments stay as they are.
    const more = addLine(segments, size.height);
    if (more) setSegments(more);
    else toast.warning("顶部/底部位置不足，无法添加更多定位线");
  };
  const remove = (line: number) => {
    if (segments.lines.length <= LEAST_LINES) {
      toast.warning("最少需要2条定位线");
      return;
    }
    setSegments(removeLine(segments, line));
    if (selected >= line - 1) setSelected(NOTHING);
  };
  // Resets only what is drawn here; the host still has to save it, and cancelling keeps the
  // earlier info.
  const reset = () => {
    setSegments(segmentsOf(DEFAULT_INFO));
    setSelected(NOTHING);
    setHovered(NOTHING);
    scroller.current?.scrollTo(0, 0);
  };

  const hintOf = (index: number) => {
    if (index === selected) return "红色区域为拉伸区域";
    return selected === NOTHING ? "点击选择拉伸区域" : "点击更换拉伸区域";
  };
  // Undefined when no area is selected. The slider maps the scale between min and max to 0 to 100
  // and back, rounded to two decimals; if the range were 1 to 2, a slider at 30 would give 1.3.
  const scale = segments.scales[selected];
  const { min, max } = SCALES;
  // The tab list carries this id in the camera editor, so its parent is the element holding tabs
  // and panels. Without it nothing is drawn. The check comes after all hooks to keep their order
  // the same.
  const panel = document.getElementById("camera-edit-tabs")?.parentElement;
  if (!panel) return null;
  // On saving, the scroll position goes into the info as a share of the unstretched height, the
  // same measure the scroll effect above reads back.
  return createPortal(
    <div className={css.editor}>
      <HeadParts docLink={docLink} />
      <div className={`well ${css.well}`}>
        <div ref={scroller} className={css.scroller} style={{ height: size.height }}>
          <div className={css.stage} style={{ width: size.width, height: layout.height }}>
            <SegmentPreviewPlayer
              area={area}
              info={stretch}
              width={size.width}
              height={layout.height}
              baseHeight={size.height}
              frameRate={frameRate}
              events={events}
            />
            {layout.areas.map(({ start, height }, i) => (
              <button
                // oxlint-disable-next-line react/no-array-index-key -- an area is known by its place
                key={i}
                type="button"
                className={css.area}
                aria-pressed={i === selected}
                style={{ top: start, height }}
                onPointerEnter={() => setHovered(i)}
                onPointerLeave={() => setHovered(NOTHING)}
                onClick={() => setSelected(i)}
              >
                {(i === hovered || i === selected) && height > 20 && hintOf(i)}
              </button>
            ))}
            {segments.lines.map((_, i) => (
              // oxlint-disable-next-line react/no-array-index-key -- so is a line, also while it moves
              <div key={i} className={css.line} style={{ top: placeOfLine(layout, i) }}>
                <Tooltip label="删除">
                  <button type="button" aria-label="删除" onClick={() => remove(i)}>
                    <XIcon size={10} weight="bold" />
                  </button>
                </Tooltip>
                <i />
                <Tooltip label="拖拽移动">
                  <button
                    type="button"
                    aria-label="拖拽移动"
                    data-handle
                    onPointerDown={(event) => {
                      // With the pointer captured, moves keep coming to this handle even when the
                      // pointer leaves it, and losing the capture marks the end of the drag
                      // however it came about.
                      event.currentTarget.setPointerCapture(event.pointerId);
                      drag.current = beginDrag(segments, i, size.height);
                      // With nothing selected, the strength slider is disabled during the drag.
                      setSelected(NOTHING);
                      setHovered(NOTHING);
                    }}
                    onPointerMove={({ clientY, currentTarget }) => {
                      // From the button up to the line and on to the stage. Measuring from the
                      // stage's top takes scrolling into account: a pointer at 500 with the
                      // stage's top at -100 is at 600 in the picture.
                      const stage = currentTarget.parentElement?.parentElement;
                      if (drag.current && stage) move(clientY - stage.getBoundingClientRect().top);
                    }}
                    onLostPointerCapture={() => {
                      // Runs a step that is still waiting, so the line ends where the pointer was
                      // last seen without a further delay.
                      steadily.flush();
                      drag.current = undefined;
                    }}
                  >
                    <ArrowsVerticalIcon size={12} weight="bold" />
                  </button>
                </Tooltip>
              </div>
            ))}
          </div>
        </div>
      </div>
      <div className={css.row}>
        <Button
          variant="subtle"
          color="gray"
          size="xs"
          {...(segments.lines.length >= MOST_LINES && { "data-disabled": true })}
          leftSection={<PlusIcon size={16} />}
          onClick={add}
        >
          新增定位线
        </Button>
        <span className="grow" />
        <Button
          variant="subtle"
          color="gray"
          size="xs"
          leftSection={<ArrowCounterClockwiseIcon size={16} />}
          onClick={reset}
        >
          重置
        </Button>
      </div>
      <SliderField
        label="强度"
        value={Math.round((100 * ((scale ?? 1) - min)) / (max - min))}
        min={0}
        max={100}
        disabled={scale === undefined}
        onChange={(value) =>
          setSegments((now) => ({
            ...now,
            scales: now.scales.map((old, i) =>
              i === selected ? Number((min + ((max - min) * value) / 100).toFixed(2)) : old,
            ),
          }))
        }
      />
      <footer className={css.row}>
        <span className="grow" />
        <Button onClick={() => close()}>取消</Button>
        <Button
          variant="filled"
          onClick={() => close(infoOf(segments, (scroller.current?.scrollTop ?? 0) / size.height))}
        >
          保存
        </Button>
      </footer>
    </div>,
    panel,
  );
}

/** What the window's head says while the editor is open. */
function HeadParts({ docLink }: { docLink: string | undefined }) {
  // Both places belong to the window's head and are found by id. A missing one is passed over, and
  // the help button also needs a link.
  const [subTitle, suffix] = [
    CAMERA_SOURCE_PANEL_SUB_TITLE_ID,
    CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID,
  ].map((id) => document.getElementById(id));
  return (
    <>
      {subTitle && createPortal(" / 分段拉腿", subTitle)}
      {suffix &&
        docLink &&
        createPortal(
          <IconButton icon={QuestionIcon} label="使用说明" onClick={() => openExternal(docLink)} />,
          suffix,
        )}
    </>
  );
}
