/*
 * Chooses the guides that hold for the running version and shows either the tour or the single
 * guides, never both. On the first render the stored record is brought to the current generation
 * and the unseen guides are worked out from it. From then on `useSeenTargets` reports which
 * elements have come on the screen, and that list drives both kinds. What was shown, closed or
 * finished is written back to the page's record, which the next mount reads.
 */
import { useEffect, useEffectEvent, useState } from "react";

import { appInfo } from "#renderer/base/appInfo.ts";
import { userGuideStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import {
  directGuides,
  EMPTY_GUIDE_STORAGE,
  type GuideConfig,
  type GuideItem,
  type GuidePageStorage,
  GuideType,
  syncGuideStorageVersions,
  tourSteps,
  validGuides,
  withSeen,
} from "#renderer/ui/guide/guideConfig.ts";
import { GuideHighlight } from "#renderer/ui/guide/GuideHighlight.tsx";
import { GuidePopover } from "#renderer/ui/guide/GuidePopover.tsx";
import { findGuideTarget, useSeenTargets } from "#renderer/ui/guide/guideTargets.ts";
import { GuideTour } from "#renderer/ui/guide/GuideTour.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const storageKey = (pageId: string) => `userGuideStorage.guide-page-${pageId}` as const;

export function getGuideConfigByPageId(pageId: string): GuideConfig | undefined {
  const configs = userGuideStore.get("guideConfigs") as GuideConfig[];
  return configs.find((config) => config.pageId === pageId);
}

/** What of a page's guides the host has seen, whatever a stored record lacks. */
function readStorage(pageId: string): GuidePageStorage {
  // Merged by kind: a record without `highlight` gets the empty one, while a kind that is present
  // replaces the default whole.
  return {
    ...EMPTY_GUIDE_STORAGE,
    ...(userGuideStore.getMember(storageKey(pageId)) as GuidePageStorage | undefined),
  };
}

/**
 * Reads the record afresh for each change, so guides that are marked one after another do not
 * overwrite each other's marks.
 */
function changeStorage(
  pageId: string,
  change: (storage: GuidePageStorage) => GuidePageStorage,
): GuidePageStorage {
  const changed = change(readStorage(pageId));
  userGuideStore.setMember(storageKey(pageId), changed);
  return changed;
}

/**
 * Introduces a page's features to the host: a tour once, or else single guides at elements marked
 * with `data-guide-target`. Put it into a page once. The guides are taken when it is first drawn.
 */
export function UserGuide(props: {
  /** A `WindowType`. */
  pageId: string;
  guideConfig?: GuideConfig | undefined;
  showTourGuide?: boolean;
}) {
  const { pageId, showTourGuide = false } = props;
  // Computed once per mount, so later props do not change the guides. The sync must come before
  // `directGuides`: if "panel" was seen under 7.0.0 and the set now begins at 7.1.0, the list is
  // emptied first and "panel" is shown again.
  const [{ config, guides, steps, direct }] = useState(() => {
    const taken = props.guideConfig ?? getGuideConfigByPageId(pageId);
    const valid = validGuides(taken, appInfo.version);
    const before = changeStorage(pageId, (stored) => syncGuideStorageVersions(stored, valid));
    return {
      config: taken,
      guides: valid,
      steps: tourSteps(valid),
      direct: directGuides(valid, before),
    };
  });
  // This flag carries no page id: a tour finished on one page keeps tours off on the others too.
  const [{ hasTourGuideFinished }] = useStoreValue(userGuideStore, "userGuideSetting");
  const [isOver, setOver] = useState(false);
  const isTourOn = showTourGuide && !hasTourGuideFinished && steps.length > 0;
  const areDirectOn = !isTourOn && !isOver && direct.length > 0;

  // Both elements of a step are watched, because GuideTour takes a step as ready only when each of
  // them was seen. A step without a second one yields "", which is filtered out below.
  const targets = isTourOn
    ? steps.flatMap((step) => [step.dataAttributeId, step.highlightDataAttributeId ?? ""])
    : direct.map((guide) => guide.dataAttributeId);
  const seen = useSeenTargets(targets.filter(Boolean), isTourOn || areDirectOn);

  const timeout = config?.autoCloseDirectGuideTimeout ?? 0;
  // Marks all guides of both kinds, even those whose elements never came into view, so none of
  // them returns on the next mount.
  const endDirect = useEffectEvent(() => {
    setOver(true);
    const all = (type: GuideType) => guides[type]?.data.map((guide) => guide.dataAttributeId) ?? [];
    changeStorage(pageId, (storage) =>
      withSeen(
        withSeen(storage, GuideType.popover, all(GuideType.popover)),
        GuideType.highlight,
        all(GuideType.highlight),
      ),
    );
  });
  // The time runs from when single guides are allowed, not from when one appears. A tour that goes
  // first therefore does not use it up.
  useEffect(() => {
    if (!areDirectOn || timeout <= 0) return undefined;
    const timer = setTimeout(() => endDirect(), timeout);
    return () => clearTimeout(timer);
  }, [areDirectOn, timeout]);

  if (isTourOn) {
    // Serves the last step and skipping alike, so steps that were passed over are recorded too.
    const finish = () => {
      changeStorage(pageId, (storage) =>
        withSeen(
          storage,
          GuideType.tour,
          steps.map((step) => step.dataAttributeId),
        ),
      );
      // Ends the tour: `isTourOn` turns false and the single guides get their turn.
      userGuideStore.set("userGuideSetting", { hasTourGuideFinished: true });
    };
    return <GuideTour steps={steps} seen={seen} onFinish={finish} />;
  }
  // `direct` is fixed at the first render, so marking a guide as seen does not take it off the
  // screen. The key holds the type because one element may have both a dot and a card.
  return (
    areDirectOn &&
    seen.flatMap((id) =>
      direct
        .filter((guide) => guide.dataAttributeId === id)
        .map((guide) => <DirectGuide key={`${guide.type} ${id}`} guide={guide} pageId={pageId} />),
    )
  );
}

/** One guide at its element; seen once, it does not come back. */
function DirectGuide({ guide, pageId }: { guide: GuideItem; pageId: string }) {
  const { dataAttributeId: targetKey, type } = guide;
  // Looked up once, after the id was reported as seen. If the element is gone by then, nothing is
  // drawn and nothing is marked.
  const [reference] = useState(() => findGuideTarget(targetKey));
  if (!reference) return null;

  const tell = (event: string, et: TrackEventType) =>
    monitorHolder.monitor?.sendEvent(event, { et, targetKey, type });
  // Called on showing and again on closing; `withSeen` keeps the id only once.
  const markSeen = () => {
    changeStorage(pageId, (storage) => withSeen(storage, type, [targetKey]));
    tell("zdv_guide_exp", TrackEventType.EXP);
  };
  // Only the two single kinds arrive here, as `directGuides` sets the type itself. The callbacks
  // below come after `guide.props` and so cannot be replaced by them.
  const Guide = type === GuideType.popover ? GuidePopover : GuideHighlight;
  return (
    <Guide
      reference={reference}
      popoverConfig={guide.popoverConfig}
      {...guide.props}
      onShown={markSeen}
      onClose={(clicked) => {
        markSeen();
        if (clicked) tell("zdv_guide_clk", TrackEventType.CLK);
      }}
    />
  );
}
