import { HoverCard, UnstyledButton } from "@mantine/core";
import { ProhibitIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import css from "#renderer/ui/MaterialCards.module.css";

export interface MaterialCard {
  readonly key: string;
  readonly title: string;
  readonly picture?: string | undefined;
}

const COLUMNS = 6;

/** Cards of which one at most is chosen, "无" first. What belongs to the chosen one opens below its row. */
export function MaterialCards(props: {
  cards: readonly MaterialCard[];
  /** Nothing for "无". */
  chosen: string | undefined;
  /** Nothing for "无". */
  onChoose(key: string | undefined): void;
  /** Labels for the page's analytics. */
  logged?: object;
  /** What opens while the pointer rests on a card. */
  renderHint?(key: string): ReactNode;
  children?: ReactNode;
}) {
  const { cards, chosen, onChoose, logged, children } = props;
  const at = 1 + cards.findIndex(({ key }) => key === chosen);
  const draw = (card: MaterialCard) => {
    const button = (
      <UnstyledButton
        key={card.key}
        className={css.card}
        aria-pressed={card.key === chosen}
        onClick={() => onChoose(card.key)}
        {...logged}
      >
        <img src={card.picture} alt="" />
        <span className="cut">{card.title}</span>
      </UnstyledButton>
    );
    if (!props.renderHint) return button;
    return (
      <HoverCard key={card.key} position="bottom" withArrow>
        <HoverCard.Target>{button}</HoverCard.Target>
        <HoverCard.Dropdown>{props.renderHint(card.key)}</HoverCard.Dropdown>
      </HoverCard>
    );
  };
  const end = (Math.floor(at / COLUMNS) + 1) * COLUMNS - 1;
  return (
    <div className={css.cards}>
      <UnstyledButton
        className={css.card}
        aria-pressed={at === 0}
        onClick={() => onChoose(undefined)}
        {...logged}
      >
        <i>
          <ProhibitIcon size={28} />
        </i>
        <span>无</span>
      </UnstyledButton>
      {cards.slice(0, end).map(draw)}
      {at > 0 && children && (
        <div className={css.box} style={{ "--column": at % COLUMNS }}>
          {children}
        </div>
      )}
      {cards.slice(end).map(draw)}
    </div>
  );
}
