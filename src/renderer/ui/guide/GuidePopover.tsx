/*
 * Places a feature card beside a given element through floating-ui, inside a portal and with fixed
 * positioning that follows the element while the card is mounted. The card keeps its own open
 * state, so it disappears on close without the parent's help; the parent is only told, through the
 * callbacks.
 */
import {
  autoUpdate,
  flip,
  FloatingPortal,
  offset,
  type OffsetOptions,
  type Placement,
  shift,
  useFloating,
} from "@floating-ui/react";
import { type CSSProperties, useEffect, useEffectEvent, useState } from "react";

import type { GuideItem } from "#renderer/ui/guide/guideConfig.ts";
import { GuideFeatureCard } from "#renderer/ui/guide/GuideFeatureCard.tsx";

import css from "#renderer/ui/guide/guide.module.css";

/** A card beside an element, there from the start. */
export function GuidePopover(props: {
  reference: Element;
  popoverConfig?: GuideItem["popoverConfig"];
  placement?: Placement;
  offsetOptions?: OffsetOptions;
  style?: CSSProperties;
  onShown?(): void;
  /** True when the host closed it with its own control. */
  onClose?(clicked?: boolean): void;
}) {
  const { reference, popoverConfig = {}, placement = "bottom", offsetOptions = 10 } = props;
  const [isOpen, setOpen] = useState(true);
  const { refs, floatingStyles } = useFloating({
    placement,
    strategy: "fixed",
    elements: { reference },
    whileElementsMounted: autoUpdate,
    middleware: [offset(offsetOptions), flip(), shift({ padding: 5 })],
  });
  const shown = useEffectEvent(() => props.onShown?.());
  // Runs after the first commit, when the card is drawn. The effect event reads the current
  // `onShown`, so a new callback from the parent does not fire it again.
  useEffect(() => shown(), []);

  if (!isOpen) return null;
  return (
    <FloatingPortal>
      <div
        ref={refs.setFloating}
        className={css.card}
        style={{ ...floatingStyles, ...props.style }}
      >
        <GuideFeatureCard
          {...popoverConfig}
          onClose={() => {
            // Once false it stays so: showing the card again takes a new mount.
            setOpen(false);
            props.onClose?.(true);
          }}
        />
      </div>
    </FloatingPortal>
  );
}
