import {
  autoUpdate,
  flip,
  FloatingPortal,
  hide,
  offset,
  type OffsetOptions,
  type Placement,
  shift,
  useClick,
  useDismiss,
  useFloating,
  useInteractions,
} from "@floating-ui/react";
import { type CSSProperties, useCallback, useEffect, useEffectEvent, useState } from "react";

import type { GuideItem } from "#renderer/ui/guide/guideConfig.ts";
import { GuideFeatureCard } from "#renderer/ui/guide/GuideFeatureCard.tsx";

import css from "#renderer/ui/guide/guide.module.css";

export interface GuideHighlightProps {
  reference: Element;
  offsetOptions?: OffsetOptions;
  isAnimated?: boolean;
  /** Of the dot, in pixels. */
  size?: number;
  placement?: Placement;
  popoverPlacement?: Placement;
  popoverConfig?: GuideItem["popoverConfig"];
  style?: CSSProperties;
  popoverStyle?: CSSProperties;
  onShown?(): void;
  /** True when the host closed it with its own control. */
  onClose?(clicked?: boolean): void;
}

/** A dot on an element's edge that says "new here"; pressed, it tells what. */
export function GuideHighlight(props: GuideHighlightProps) {
  const {
    reference,
    isAnimated = true,
    size = 8,
    placement = "top-end",
    popoverPlacement = "right",
    popoverConfig = {},
    onClose,
  } = props;
  const [isShown, setShown] = useState(true);
  const [isOpen, setOpen] = useState(false);
  const close = (clicked?: boolean) => {
    setShown(false);
    setOpen(false);
    onClose?.(clicked);
  };

  const dot = useFloating({
    placement,
    strategy: "fixed",
    elements: { reference },
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(props.offsetOptions ?? ((state) => ({ mainAxis: -state.rects.floating.height / 2 }))),
      shift(),
      flip(),
      hide(),
    ],
  });
  const card = useFloating({
    open: isOpen,
    placement: popoverPlacement,
    strategy: "fixed",
    elements: { reference: dot.elements.floating },
    whileElementsMounted: autoUpdate,
    middleware: [offset(10), flip(), shift({ padding: 5 })],
    onOpenChange(open) {
      if (!open) close();
      else if (popoverConfig.title || popoverConfig.description) setOpen(true);
      else setShown(false);
    },
  });
  const { getReferenceProps, getFloatingProps } = useInteractions([
    useClick(card.context),
    useDismiss(card.context),
  ]);

  const shown = useEffectEvent(() => props.onShown?.());
  const { setFloating } = dot.refs;
  const attach = useCallback(
    (element: HTMLButtonElement | null) => setFloating(element),
    [setFloating],
  );
  const isAttached = !!dot.elements.floating;
  useEffect(() => {
    if (isAttached) shown();
  }, [isAttached]);

  const isHidden = isAttached && !!dot.middlewareData.hide?.referenceHidden;
  const leave = useEffectEvent(() => close());
  useEffect(() => {
    if (!isHidden) return undefined;
    const frame = requestAnimationFrame(() => leave());
    return () => cancelAnimationFrame(frame);
  }, [isHidden]);

  if (!isShown) return null;
  return (
    <FloatingPortal>
      <button
        ref={attach}
        aria-label={popoverConfig.title ?? "新功能"}
        className={css.dot}
        data-animated={isAnimated || undefined}
        style={{ width: size, height: size, ...dot.floatingStyles, ...props.style }}
        {...getReferenceProps()}
      />
      {isOpen && (
        <div
          ref={card.refs.setFloating}
          className={css.card}
          style={{ ...card.floatingStyles, ...props.popoverStyle }}
          {...getFloatingProps()}
        >
          <GuideFeatureCard {...popoverConfig} onClose={() => close(true)} />
        </div>
      )}
    </FloatingPortal>
  );
}
