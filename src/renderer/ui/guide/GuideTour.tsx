import { autoUpdate, FloatingPortal, type Placement } from "@floating-ui/react";
import { useEffect, useEffectEvent, useState } from "react";

import { OVER_PAGE } from "#platform/desktop/page/overPage.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { GuideItem } from "#renderer/ui/guide/guideConfig.ts";
import { findGuideTarget } from "#renderer/ui/guide/guideTargets.ts";
import { GuideTourPopover } from "#renderer/ui/guide/GuideTourPopover.tsx";

import css from "#renderer/ui/guide/guide.module.css";

/** So long a step waits for its elements, in milliseconds. */
const PATIENCE = 2000;

const targetsOf = ({ dataAttributeId: id, highlightDataAttributeId: other }: GuideItem) =>
  other && other !== id ? [id, other] : [id];

/**
 * Leads the host through the page: all but one element lies in the dark. It begins when the first
 * step's element is on the screen. The first step and those marked as late wait for their elements;
 * a step whose elements do not come is passed over.
 */
export function GuideTour(props: {
  steps: readonly GuideItem[];
  /** Targets that have been on the screen. */
  seen: readonly string[];
  /** After the last step, and when the host skips the rest. */
  onFinish(): void;
}) {
  const { steps, seen } = props;
  const [index, setIndex] = useState(0);
  const step = steps[index]!;
  const hasBegun = index > 0 || targetsOf(step).some((id) => seen.includes(id));
  const isReady = targetsOf(step).every((id) => seen.includes(id));
  const mayWait = !!step.isAsync || index === 0;
  /** What is at hand is shown even when it could be seen better. */
  const isShown =
    hasBegun && (isReady || (!mayWait && targetsOf(step).every((id) => findGuideTarget(id))));

  const next = () => {
    if (index + 1 < steps.length) setIndex(index + 1);
    else props.onFinish();
  };
  const passOver = () => {
    rendererLogger.info(`[guide] waitForElement error: ${targetsOf(step).join(" ")}`);
    next();
  };

  if (!hasBegun) return null;
  const reference = isShown && findGuideTarget(step.dataAttributeId);
  if (!reference) return <Wait key={index} time={mayWait ? PATIENCE : 0} onEnd={passOver} />;
  const { highlightDataAttributeId: other } = step;
  return (
    <>
      <Darkness around={(other && findGuideTarget(other)) || reference} />
      <GuideTourPopover
        key={index}
        reference={reference}
        popoverConfig={step.tourConfig ?? {}}
        actionsConfig={{ activeIndex: index, totalCount: steps.length }}
        placement={(step.tourConfig?.placement as Placement | undefined) ?? "top"}
        {...step.props}
        onSkip={props.onFinish}
        onNext={next}
      />
    </>
  );
}

function Wait({ time, onEnd }: { time: number; onEnd(): void }) {
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const timer = setTimeout(() => end(), time);
    return () => clearTimeout(timer);
  }, [time]);
  return null;
}

/** Shades all but one element; no press goes through, to the element neither. */
function Darkness({ around }: { around: Element }) {
  const [light, setLight] = useState<HTMLDivElement | null>(null);
  useEffect(() => {
    if (!light) return undefined;
    around.scrollIntoView({ block: "nearest" });
    return autoUpdate(around, light, () => {
      const { left, top, width, height } = around.getBoundingClientRect();
      Object.assign(light.style, {
        left: `${left}px`,
        top: `${top}px`,
        width: `${width}px`,
        height: `${height}px`,
      });
    });
  }, [around, light]);
  return (
    <FloatingPortal>
      <div className={css.darkness} {...OVER_PAGE}>
        <div ref={setLight} />
      </div>
    </FloatingPortal>
  );
}
