import type { ReactNode } from "react";

import css from "#pages/source-edit/camera/looks/looks.module.css";

export interface Tile {
  readonly key: string;
  readonly label: string;
  readonly picture: string;
  /** While it is chosen. */
  readonly checked?: string;
  /** It changes the picture at the moment. */
  readonly isUsed?: boolean;
  /** The host has not tried it yet. */
  readonly isNew?: boolean;
  /** Over its picture. */
  readonly over?: ReactNode;
}

const COLUMNS = 5;

/** A choice by pictures. What belongs to the chosen one opens below its row and points at it. */
export function Tiles(props: {
  tiles: readonly Tile[];
  chosen: string | undefined;
  disabled?: boolean;
  onChoose(key: string): void;
  children?: ReactNode;
}) {
  const { tiles, chosen, disabled = false, onChoose, children } = props;
  const at = tiles.findIndex(({ key }) => key === chosen);
  const end = (Math.floor(at / COLUMNS) + 1) * COLUMNS;
  const draw = ({ key, label, picture, checked, isUsed, isNew, over }: Tile) => (
    <button
      key={key}
      type="button"
      className={css.tile}
      disabled={disabled}
      data-selected={key === chosen || undefined}
      aria-pressed={key === chosen}
      onClick={() => onChoose(key)}
    >
      <img src={(key === chosen && checked) || picture} alt="" />
      <span data-used={isUsed || undefined} data-new={isNew || undefined}>
        {label}
      </span>
      {over}
    </button>
  );
  if (at < 0 || !children) return <div className={css.tiles}>{tiles.map(draw)}</div>;
  return (
    <div className={css.tiles}>
      {tiles.slice(0, end).map(draw)}
      <div className={css.box} style={{ "--column": at % COLUMNS }}>
        {children}
      </div>
      {tiles.slice(end).map(draw)}
    </div>
  );
}
