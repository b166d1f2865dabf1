import { PointerActivationConstraints, PointerSensor } from "@dnd-kit/dom";
import { DragDropProvider, DragOverlay, useDraggable } from "@dnd-kit/react";
import { type ReactNode, useRef, useState } from "react";

import { DropPosition } from "#common/sceneEditing.ts";
import { type DropPlace, dropPlace } from "#renderer/ui/dropPlace.ts";

import css from "#renderer/ui/SortableTree.module.css";

export interface TreeRow {
  id: string;
  /** Makes it a group; they are drawn while it is open. */
  children?: readonly TreeRow[] | undefined;
}

export interface RowState {
  isGroup: boolean;
  isOpen: boolean;
  /** 1 inside a group. */
  depth: number;
  /** It is the copy that follows the pointer: without actions. */
  isCopy: boolean;
}

/**
 * Rows in an order that the host changes by dragging, with groups that open and close. The list moves
 * nothing itself: it tells where a row was let go, and draws the rows it is given next.
 */
export function SortableTree<Row extends TreeRow>(props: {
  rows: readonly Row[];
  openIds: readonly string[];
  disabled?: boolean;
  children(row: Row, state: RowState): ReactNode;
  onDrop(activeId: string, place: DropPlace): void;
}) {
  const { openIds, disabled = false, children } = props;
  const list = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<DropPlace>();

  const shown = props.rows.flatMap((row) => {
    const isOpen = openIds.includes(row.id);
    const inside = isOpen ? ((row.children ?? []) as readonly Row[]) : [];
    return [
      { row, state: { isGroup: !!row.children, isOpen, depth: 0, isCopy: false } },
      ...inside.map((child) => ({
        row: child,
        state: { isGroup: false, isOpen: false, depth: 1, isCopy: false },
      })),
    ];
  });
  const placeAt = (y: number) => {
    const elements = [...(list.current?.children ?? [])] as HTMLElement[];
    const rows = elements.flatMap((element) => {
      const { top, height } = element.getBoundingClientRect();
      return element.dataset["row"] ? [{ id: element.dataset["row"], top, height }] : [];
    });
    return dropPlace(rows, y);
  };

  return (
    <DragDropProvider
      sensors={SENSORS}
      onDragMove={({ to, operation }) => setPlace(placeAt((to ?? operation.position.current).y))}
      onDragEnd={({ operation, nativeEvent }) => {
        setPlace(undefined);
        // the kit is a picture behind the pointer, and takes a quick drag on a busy machine for none
        if (!(nativeEvent instanceof PointerEvent) || nativeEvent.type !== "pointerup") return;
        const found = placeAt(nativeEvent.clientY);
        if (found && operation.source) props.onDrop(String(operation.source.id), found);
      }}
    >
      <div ref={list}>
        {shown.map(({ row, state }) => (
          <DraggableRow
            key={row.id}
            id={row.id}
            disabled={disabled}
            mark={place?.overId === row.id ? markOf(place.position, state.isGroup) : undefined}
          >
            {children(row, state)}
          </DraggableRow>
        ))}
      </div>
      <DragOverlay dropAnimation={null} className={css.copy ?? ""}>
        {(source) => {
          const dragged = shown.find(({ row }) => row.id === source.id);
          return dragged && children(dragged.row, { ...dragged.state, isCopy: true });
        }}
      </DragOverlay>
    </DragDropProvider>
  );
}

/** A press that moves less is a press. */
const SENSORS = [
  PointerSensor.configure({
    activationConstraints: [new PointerActivationConstraints.Distance({ value: 10 })],
  }),
];

/** A group takes what is dropped on it; elsewhere a line shows between which rows it goes. */
function markOf(position: DropPosition, isGroup: boolean): "whole" | "top" | "bottom" {
  if (position === DropPosition.MORE_RANGE_TOP) return "top";
  if (position === DropPosition.MORE_RANGE_BOTTOM) return "bottom";
  if (isGroup) return "whole";
  return position === DropPosition.TOP ? "top" : "bottom";
}

function DraggableRow(props: {
  id: string;
  disabled: boolean;
  mark: ReturnType<typeof markOf> | undefined;
  children: ReactNode;
}) {
  const { ref, isDragSource } = useDraggable({ id: props.id, disabled: props.disabled });
  return (
    <div
      ref={ref}
      className={css.row}
      data-row={props.id}
      data-dragged={isDragSource || undefined}
      data-mark={isDragSource ? undefined : props.mark}
    >
      {props.children}
    </div>
  );
}
