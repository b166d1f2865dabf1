import { useElementSize } from "@mantine/hooks";
import { type ComponentPropsWithRef, type SVGProps, useId } from "react";

import type { Side } from "#renderer/base/tables/fixedNames.ts";
import { type Bubble, bubblePath } from "#renderer/ui/guide/bubblePath.ts";

import css from "#renderer/ui/guide/guide.module.css";

type Outline = Omit<Bubble, "width" | "height"> & { strokeWidth?: number };

/** The outline of a speech bubble round the box that it stands in. */
export function GuideBubbleOutline({
  className = "",
  strokeWidth = 1,
  ...outline
}: Outline & { className?: string }) {
  const { ref, width, height } = useElementSize();
  const id = useId();
  const room = outline.arrowSize ?? 8;
  const path: SVGProps<SVGPathElement> = { d: bubblePath({ ...outline, width, height }) };
  return (
    <div ref={ref} className={`${css.outline} ${className}`}>
      {width > 0 && (
        <svg
          style={{ top: -room, left: -room }}
          viewBox={`${-room} ${-room} ${width + 2 * room} ${height + 2 * room}`}
          width={width + 2 * room}
          height={height + 2 * room}
          aria-hidden
        >
          <linearGradient id={id} x1="0" y1="0" x2="1" y2="1">
            <stop offset="0" stopColor="var(--accent)" />
            <stop offset="1" stopColor="var(--lifted)" />
          </linearGradient>
          <path {...path} className={css.ground} />
          <path
            {...path}
            fill={`url(#${id})`}
            fillOpacity={0.12}
            stroke={`url(#${id})`}
            strokeWidth={strokeWidth}
          />
        </svg>
      )}
    </div>
  );
}

/** What a tour says, in a speech bubble. */
export function GuideBubble({
  className = "",
  arrowSide,
  arrowPosition,
  children,
  ...others
}: ComponentPropsWithRef<"div"> & {
  arrowSide?: Side | undefined;
  arrowPosition?: Bubble["arrowPosition"];
}) {
  return (
    <div className={`${css.bubble} ${className}`} {...others}>
      <GuideBubbleOutline arrowSide={arrowSide} arrowPosition={arrowPosition} />
      {children}
    </div>
  );
}
