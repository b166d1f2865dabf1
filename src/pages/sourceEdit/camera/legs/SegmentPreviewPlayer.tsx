import { useEffect, useEffectEvent, useRef } from "react";

import {
  type StretchInfo,
  StretchRenderer,
} from "#pages/sourceEdit/camera/legs/stretchRenderer.ts";
import { readSharedFrame } from "#platform/media/client/livePictures.ts";

/** How the engine marks a picture in I420; others are not drawn. */
const I420 = 1;
/** The time that the first tick after a start counts. */
const FIRST_TICK = 100;

export interface PreviewEvents {
  /** The first picture has been drawn, or none ever will be. */
  shown(success: boolean): void;
  /** Pictures come slowly: so many a second. Told with every one. */
  slow(rate: number): void;
  /** The mean time between two ticks, in milliseconds. */
  measured(interval: number): void;
}

/** The camera's live picture, stretched as the host has it now. */
export function SegmentPreviewPlayer(props: {
  /** Under which the engine gives the pictures. */
  area: string;
  info: StretchInfo;
  width: number;
  height: number;
  /** How high it is without any stretch. */
  baseHeight: number;
  frameRate: number;
  events: PreviewEvents;
}) {
  const { area, info, width, height, baseHeight, frameRate, events } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const renderer = useRef<StretchRenderer>(undefined);
  useEffect(() => renderer.current?.setStretchInfo(info, baseHeight), [info, baseHeight]);
  const prepare = useEffectEvent((drawing: StretchRenderer) =>
    drawing.setStretchInfo(info, baseHeight),
  );

  useEffect(() => {
    if (!canvas.current || !area) return undefined;
    const drawing = (renderer.current ??= new StretchRenderer(canvas.current));
    if (!drawing.compile()) {
      events.shown(false);
      return undefined;
    }
    prepare(drawing);
    const usual = 1000 / frameRate;
    let [last, drawn] = [performance.now() - FIRST_TICK, performance.now() - FIRST_TICK];
    let [average, ticks, hasShown] = [usual, 0, false];
    let shown: Uint8Array | undefined;
    let handle = requestAnimationFrame(tick);
    function tick(): void {
      handle = requestAnimationFrame(tick);
      const now = performance.now();
      const count = ticks + 1;
      average = (count * average + now - last) / (count + 1);
      last = now;
      events.measured(average);
      if (1000 / average < Math.max(20, frameRate / 2)) events.slow(1000 / average);
      if (now - drawn < usual) {
        ticks++;
        return;
      }
      const frame = readSharedFrame(area);
      if (frame.buffer.length === 0) return;
      if (frame.format === I420 && frame.buffer !== shown)
        drawing.renderYUV(frame.width, frame.height, frame.buffer);
      shown = frame.buffer;
      [ticks, drawn] = [0, now];
      if (!hasShown) events.shown(true);
      hasShown = true;
    }
    return () => {
      cancelAnimationFrame(handle);
      drawing.reset();
      readSharedFrame(""); // no more pictures are sent
    };
  }, [area, frameRate, events]);

  const scale = devicePixelRatio;
  return (
    <canvas
      ref={canvas}
      width={Math.round(width * scale)}
      height={Math.round(height * scale)}
      style={{ width, height, display: "block" }}
    />
  );
}
