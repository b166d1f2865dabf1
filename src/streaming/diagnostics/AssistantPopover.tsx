import {
  arrow,
  autoUpdate,
  flip,
  FloatingPortal,
  hide,
  offset,
  shift,
  useFloating,
} from "@floating-ui/react";
import { Anchor } from "@mantine/core";
import { XIcon } from "@phosphor-icons/react";
import { debounce } from "lodash-es";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import type { DetectFinding } from "#common/diagnosis.ts";
import { isSameString } from "#common/text.ts";
import { copilotBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { OPPOSITE_SIDE, type Side } from "#renderer/base/tables/fixedNames.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { GuideBubble } from "#renderer/ui/guide/GuideBubble.tsx";
import { findGuideTarget, useSeenTargets } from "#renderer/ui/guide/guideTargets.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { tellAssistant } from "#streaming/diagnostics/openAssistant.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

import css from "#streaming/diagnostics/AssistantPopover.module.css";

const ENTRY = "ai-copilot-entry_live";
const targets = [ENTRY];
const marks = clickLog("copilot-popover");
/** Milliseconds. */
const SETTLES_IN = 3000;
const SHOWN_FOR = 5000;

interface Offer {
  readonly title?: string;
  readonly desc: string;
  readonly actionLabel: string;
  readonly tip: DetectFinding;
}

const report = (eventId: string, fields: object) =>
  monitorHolder.monitor?.sendEvent("copilot-popover", {
    et: TrackEventType.OTHER,
    eventId,
    ...fields,
  });

/** Before a live: what was found wrong with a source, at the entry of the assistant who can mend it. */
export const AssistantPopover = observer(function AssistantPopover() {
  const isOnAir = onAir.isSeen;
  const isEntrySeen = useSeenTargets(targets, true).includes(ENTRY);
  const [offer, setOffer] = useState<Offer>();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const show = debounce((next: Offer) => {
      if (!isSameString(next.tip.isException, true)) return;
      clearTimeout(timer);
      report("EXCEPTION_OCCUR", { type: next.tip.tipType, rawData: JSON.stringify(next.tip) });
      setOffer(next);
      timer = setTimeout(() => setOffer(undefined), SHOWN_FOR);
    }, SETTLES_IN);
    const end = copilotBus.on("EXCEPTION_OCCUR", (words, tip) => show({ ...words, tip }));
    return () => {
      end();
      show.cancel();
      clearTimeout(timer);
    };
  }, []);

  const entry = isEntrySeen ? findGuideTarget(ENTRY) : null;
  if (isOnAir || !entry || !offer?.desc) return null;
  return <Bubble entry={entry} offer={offer} onClose={() => setOffer(undefined)} />;
});

function Bubble(props: { entry: Element; offer: Offer; onClose(): void }) {
  const { entry, offer, onClose } = props;
  const [tip, setTip] = useState<HTMLSpanElement | null>(null);
  const { refs, floatingStyles, middlewareData, placement } = useFloating({
    placement: "bottom",
    strategy: "fixed",
    elements: { reference: entry },
    whileElementsMounted: autoUpdate,
    middleware: [offset(10), flip(), shift({ padding: 5 }), arrow({ element: tip }), hide()],
  });
  useEffect(() => {
    entry.addEventListener("click", onClose);
    return () => entry.removeEventListener("click", onClose);
  }, [entry, onClose]);

  const { title, desc, actionLabel, tip: finding } = offer;
  const { x = 0, y = 0 } = middlewareData.arrow ?? {};
  const follow = () => {
    onClose();
    tellAssistant({ desc, data: finding }).then(
      () => report("EXCEPTION_HDANDLE", { desc, rawData: JSON.stringify(finding) }),
      (error: unknown) =>
        rendererLogger.error("[copilot-popover] handleActionBtnClick error: ", error),
    );
  };
  return (
    <FloatingPortal>
      <GuideBubble
        ref={refs.setFloating}
        role="status"
        style={{ ...floatingStyles, ...(middlewareData.hide?.referenceHidden && hidden) }}
        arrowSide={OPPOSITE_SIDE[placement.split("-")[0] as Side] ?? "bottom"}
        arrowPosition={{ x, y }}
      >
        <span ref={setTip} className={css.tip} />
        <div className="grow">
          {title && <h3>{title}</h3>}
          <p>
            {desc}
            <Anchor
              component="button"
              onClick={follow}
              {...marks("action", undefined, actionLabel)}
            >
              {actionLabel}
            </Anchor>
          </p>
        </div>
        <IconButton icon={XIcon} label="关闭" onClick={onClose} {...marks("close")} />
      </GuideBubble>
    </FloatingPortal>
  );
}

const hidden = { visibility: "hidden" } as const;
