import { Tooltip } from "@mantine/core";
import { type PointerEvent, type ReactNode, useRef } from "react";

import css from "#renderer/ui/Section.module.css";

/** A part of a column: a quiet heading with its actions at the right, then the content on the bare ground. */
export function Section(props: {
  id?: string;
  title: ReactNode;
  actions?: ReactNode;
  /** Takes the height that the others leave. */
  grow?: boolean;
  height?: number;
  /** The name by which guides find it. */
  guideTarget?: string;
  children?: ReactNode;
}) {
  return (
    <section
      id={props.id}
      className={css.section}
      data-grow={props.grow || undefined}
      data-guide-target={props.guideTarget}
      style={props.height === undefined ? undefined : { height: props.height, flexShrink: 1 }}
    >
      <header>
        <div className="grow">{props.title}</div>
        {props.actions}
      </header>
      {props.children}
    </section>
  );
}

/** The line between two parts of a column, by which the host shares the height out between them. */
export function Grip(props: {
  /** How far the line was moved since the last call, in pixels. */
  onMove(down: number): void;
  onEnd?(): void;
}) {
  const last = useRef<number>(undefined);
  const follow = (event: PointerEvent) => {
    if (last.current === undefined) return;
    props.onMove(event.clientY - last.current);
    last.current = event.clientY;
  };
  return (
    <Tooltip label="上下拖拽调整布局">
      <div
        className={css.grip}
        onPointerDown={(event) => {
          event.currentTarget.setPointerCapture(event.pointerId);
          last.current = event.clientY;
        }}
        onPointerMove={follow}
        onLostPointerCapture={() => {
          last.current = undefined;
          props.onEnd?.();
        }}
      />
    </Tooltip>
  );
}
