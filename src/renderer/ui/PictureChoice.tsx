import { HoverCard, UnstyledButton } from "@mantine/core";
import { ProhibitIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";

import css from "#renderer/ui/PictureChoice.module.css";

export interface PictureCard {
  readonly key: string;
  readonly title: string;
  readonly picture?: string | undefined;
  /** While it is chosen. */
  readonly checked?: string;
  /** It changes something at the moment, chosen or not. */
  readonly isUsed?: boolean;
  /** The host has not tried it yet. */
  readonly isNew?: boolean;
  /** Over its picture. */
  readonly over?: ReactNode;
}

/** What opens in the last row would lie below the window's edge. */
const showWhole = (box: HTMLElement | null) => box?.scrollIntoView({ block: "nearest" });

/** A choice by pictures. What belongs to the chosen one opens below its row and points at it. */
export function PictureChoice(props: {
  cards: readonly PictureCard[];
  chosen: string | undefined;
  onChoose(key: string): void;
  /** With it "无" comes first, which is chosen while nothing is. */
  onChooseNone?: () => void;
  columns?: number;
  /** For pictures that are cut out: they stand on a plate. */
  hasPlates?: boolean;
  /** Labels for the page's analytics. */
  logged?: object;
  /** What opens while the pointer rests on a card. */
  renderHint?: (key: string) => ReactNode;
  /** Without any the rows follow the window's width. */
  children?: ReactNode;
}) {
  const { cards, chosen, onChoose, onChooseNone, columns = 5 } = props;
  const { hasPlates, logged, renderHint, children } = props;
  const at = cards.findIndex(({ key }) => key === chosen);
  const before = onChooseNone ? 1 : 0;
  const draw = (card: PictureCard) => {
    const { key, title, picture, checked, isUsed, isNew, over } = card;
    const isChosen = key === chosen;
    const button = (
      <UnstyledButton
        key={key}
        className={css.card}
        aria-pressed={isChosen}
        onClick={() => onChoose(key)}
        {...logged}
      >
        <img src={(isChosen && checked) || picture} alt="" />
        <span className="cut" data-used={isUsed || undefined} data-new={isNew || undefined}>
          {title}
        </span>
        {over}
      </UnstyledButton>
    );
    if (!renderHint) return button;
    return (
      <HoverCard key={key} position="bottom" withArrow>
        <HoverCard.Target>{button}</HoverCard.Target>
        <HoverCard.Dropdown>{renderHint(key)}</HoverCard.Dropdown>
      </HoverCard>
    );
  };
  const end = (Math.floor((before + at) / columns) + 1) * columns - before;
  return (
    <div
      className={css.cards}
      style={{ "--columns": columns }}
      data-plates={hasPlates || undefined}
      data-wraps={children === undefined || undefined}
    >
      {onChooseNone && (
        <UnstyledButton
          className={css.card}
          aria-pressed={chosen === undefined}
          onClick={onChooseNone}
          {...logged}
        >
          <i>
            <ProhibitIcon size={28} />
          </i>
          <span>无</span>
        </UnstyledButton>
      )}
      {cards.slice(0, end).map(draw)}
      {at >= 0 && children && (
        <div ref={showWhole} className={css.box} style={{ "--column": (before + at) % columns }}>
          {children}
        </div>
      )}
      {cards.slice(end).map(draw)}
    </div>
  );
}

/** Cards that are on their way. */
export function GhostCards({ count, columns = 5 }: { count: number; columns?: number }) {
  return (
    <div style={{ "--columns": columns }}>
      <Ghosts count={count} className={css.cards}>
        <div className={css.card}>
          <GhostBlock height={56} />
          <GhostBlock height={12} />
        </div>
      </Ghosts>
    </div>
  );
}
