/*
 * Stacks the right column: live data on top, then rewards, then comments and audience, where the
 * last two appear only while they have parts to show. Without a current live a single empty
 * section takes their place. The rewards share the remaining height with the comments through a
 * grip.
 */
import { observer } from "mobx-react-lite";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { NoLive } from "#renderer/ui/Empty.tsx";
import { Grip, Section } from "#renderer/ui/Section.tsx";
import { CommentAudiencePanel } from "#streaming/app/CommentAudiencePanel.tsx";
import { useKeptHeight } from "#streaming/app/keptHeight.ts";
import { RewardPanel } from "#streaming/app/RewardPanel.tsx";
import { LiveDataPanel } from "#streaming/live/LiveDataPanel.tsx";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/app/StreamingApp.module.css";

/** The room at the right: how many are there, what they give, and what they say. */
export const RoomPanels = observer(function RoomPanels() {
  const { streaming } = useStore();
  const liveId = streaming.currentLiveDetail?.id;
  const { showReward, microModules } = pageState;
  // The page's flag, a known reward module and at least one part are all needed.
  const hasRewards =
    showReward && microModules?.[MicroModuleName.LIVE_NEW_REWARD] && movedPanels.rewards.length > 0;
  if (!liveId)
    return (
      <Section title="实时数据" grow>
        <NoLive />
      </Section>
    );
  // The live's id is the key of the data panel, so a change of live mounts a new one with fresh
  // state.
  return (
    <>
      <LiveDataPanel key={liveId} liveId={liveId} />
      <hr className={css.line} />
      {hasRewards && <Rewards />}
      {movedPanels.comments.length > 0 && <CommentAudiencePanel />}
    </>
  );
});

const Rewards = observer(function Rewards() {
  const { height, ...grip } = useKeptHeight(StoreKey.LAYOUT_RIGHT_TOP_HEIGHT, () => 250);
  // Without comments below there is nothing to divide: the grip goes and the rewards get no
  // height, which lets them fill the column. The kept height stays in the hook and applies again
  // when comments return.
  const isAlone = movedPanels.comments.length === 0;
  return (
    <>
      <RewardPanel height={isAlone ? undefined : height} />
      {!isAlone && <Grip {...grip} />}
    </>
  );
});
