/*
 * Draws one tour step as a bubble beside its element and a bar of buttons beside the bubble. Two
 * floating layers are chained: the first is anchored to the reference and also yields the arrow's
 * position and whether the reference is hidden, the second is anchored to the bubble itself. A
 * button closes the step locally before it calls back, while a hidden reference moves the tour on
 * without closing. Nothing here opens a closed step again, so each step needs its own instance,
 * which GuideTour gets by using the index as key.
 */
import {
  arrow,
  autoUpdate,
  flip,
  FloatingPortal,
  hide,
  offset,
  type OffsetOptions,
  type Placement,
  shift,
  useFloating,
} from "@floating-ui/react";
import { Anchor, Button } from "@mantine/core";
import { XIcon } from "@phosphor-icons/react";
import {
  type ComponentProps,
  type CSSProperties,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useState,
} from "react";

import { openExternal } from "#renderer/base/openExternal.ts";
import { OPPOSITE_SIDE, type Side } from "#renderer/base/tables/fixedNames.ts";
import fellowBeside from "#renderer/ui/art/guide-beside.svg";
import fellowPointing from "#renderer/ui/art/guide-pointing.svg";
import { GuideBubble } from "#renderer/ui/guide/GuideBubble.tsx";
import type { TourConfig } from "#renderer/ui/guide/guideConfig.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#renderer/ui/guide/guide.module.css";

/**
 * What is not named here goes on to the bubble through `others`. `ref` is left out because the
 * positioning owns it, and `placement` because it is declared anew with floating-ui's type.
 */
export interface GuideTourPopoverProps extends Omit<
  ComponentProps<typeof GuideBubble>,
  "ref" | "placement"
> {
  reference: Element;
  placement?: Placement;
  actionAreaPlacement?: Placement;
  offsetOptions?: OffsetOptions;
  popoverConfig?: TourConfig;
  actionsConfig: { activeIndex: number; totalCount: number };
  actionAreaStyle?: CSSProperties;
  showCloseButton?: boolean;
  onClose?(): void;
  /** Also when the host cannot see the element any more. */
  onNext(): void;
  onSkip(): void;
}

/** One step of a tour: what it says, beside its element, and the buttons beneath. */
export function GuideTourPopover(props: GuideTourPopoverProps) {
  const {
    reference,
    placement = "bottom",
    actionAreaPlacement = "bottom-end",
    offsetOptions = { mainAxis: 10, crossAxis: -5 },
    popoverConfig = {},
    actionsConfig,
    style,
    actionAreaStyle,
    showCloseButton = false,
    onClose,
    onNext,
    onSkip,
    ...others
  } = props;
  const [isOpen, setOpen] = useState(true);
  // State rather than a plain ref: the span exists only after the first commit, and setting it
  // draws again with the element handed to the `arrow` middleware.
  const [tip, setTip] = useState<HTMLSpanElement | null>(null);
  // The middleware runs in this order. `arrow` has to follow `flip` and `shift`, as it measures
  // against the place where the bubble ends up.
  const popover = useFloating({
    placement,
    strategy: "fixed",
    elements: { reference },
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(offsetOptions),
      flip(),
      shift({ padding: 5 }),
      arrow({ element: tip }),
      hide(),
    ],
  });
  // The bubble's element is null until it is mounted, so the bar finds its place only after that.
  // With `crossAxis: false` an overflow along the bubble's edge does not cause a flip; `shift`
  // deals with it.
  const actions = useFloating({
    placement: actionAreaPlacement,
    strategy: "fixed",
    elements: { reference: popover.elements.floating },
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(12),
      flip({
        crossAxis: false,
        fallbackPlacements: ["bottom-end", "top-end"],
        fallbackAxisSideDirection: "end",
      }),
      shift({ padding: 5 }),
      hide(),
    ],
  });

  const isHidden = !!popover.middlewareData.hide?.referenceHidden;
  // The check keeps a step that was left by a button from advancing the tour a second time when
  // its element goes out of view afterwards.
  const goOn = useEffectEvent(() => {
    if (isOpen) onNext();
  });
  // Depends on the flag alone, so it calls once when the element becomes hidden and not at every
  // new position.
  useEffect(() => {
    if (isHidden) goOn();
  }, [isHidden]);
  if (!isOpen) return null;

  // Makes a click handler: the step vanishes first, then the given callback decides what follows.
  const close = (then?: () => void) => () => {
    setOpen(false);
    then?.();
  };
  // The placement after flipping, not the one asked for: "left-start" gives "left". Arrow and
  // picture thus follow the side where the bubble really is.
  const side = popover.placement.split("-")[0] as Side;
  // The middleware gives only the coordinate along the bubble's edge, x above or below the element
  // and y beside it. The other one stays 0, as do both before the tip is measured.
  const { x = 0, y = 0 } = popover.middlewareData.arrow ?? {};
  const { title, description, contentData = [] } = popoverConfig;
  const { activeIndex, totalCount } = actionsConfig;
  // The index counts from 0: of 3 steps, index 2 is the last, has no skip button and ends the
  // tour. Index 0 reads 1/3.
  const isLast = activeIndex === totalCount - 1;
  return (
    <FloatingPortal>
      <GuideBubble
        {...others}
        ref={popover.refs.setFloating}
        className="tour-popover"
        style={{ ...popover.floatingStyles, ...style }}
        arrowSide={OPPOSITE_SIDE[side] ?? "bottom"}
        arrowPosition={{ x, y }}
        onMouseDown={keepIn}
        onPointerDown={keepIn}
      >
        <span ref={setTip} className={css.tip} />
        <img
          className={css.picture}
          data-large={!!title || undefined}
          src={side === "right" ? fellowPointing : fellowBeside}
          alt=""
        />
        <div className="grow">
          {title && <h3>{title}</h3>}
          <p>
            {description}
            {contentData.map(({ name, jumpLink }) => (
              <Anchor key={name} component="button" onClick={() => openExternal(jumpLink)}>
                {name}
              </Anchor>
            ))}
          </p>
        </div>
        {showCloseButton && (
          <IconButton
            icon={XIcon}
            label="关闭"
            style={{ alignSelf: title ? "flex-start" : "center" }}
            data-ovralog-c="guide"
            data-ovralog-d="tour-popover__close-icon"
            onClick={close(onClose)}
          />
        )}
      </GuideBubble>
      <div
        ref={actions.refs.setFloating}
        className={css.actions}
        style={{ ...actions.floatingStyles, ...actionAreaStyle }}
        onMouseDown={keepIn}
        onPointerDown={keepIn}
      >
        {!isLast && (
          <Button
            radius="xl"
            data-ovralog-c="guide"
            data-ovralog-d="tour-popover__tiaoGuo"
            data-ovralog-t="跳过"
            data-ovralog-id="tiaoGuo"
            onClick={close(onSkip)}
          >
            跳过
          </Button>
        )}
        <Button
          radius="xl"
          variant="filled"
          data-ovralog-c="guide"
          data-ovralog-d="tour-popover__action-btn"
          onClick={close(() => {
            // The tour moves on, or finishes at the last step, before `onClose` hears of it. The
            // skip button does not call `onClose`.
            onNext();
            onClose?.();
          })}
        >
          {isLast ? "完成" : `下一步 ${activeIndex + 1}/${totalCount}`}
        </Button>
      </div>
    </FloatingPortal>
  );
}

/** A press does not reach the page behind. */
const keepIn = (event: SyntheticEvent) => event.stopPropagation();
