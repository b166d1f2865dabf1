import { Tabs } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useState } from "react";

import { MicroModuleName } from "#common/config/microModuleName.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Grip, Section } from "#renderer/ui/Section.tsx";
import cup from "#streaming/app/cup.svg";
import { useKeptHeight } from "#streaming/app/keptHeight.ts";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { LiveDataPanel } from "#streaming/live/LiveDataPanel.tsx";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/app/StreamingApp.module.css";

/** The room at the right: how many are there, what they give, and what they say. */
export const RoomPanels = observer(function RoomPanels() {
  const { streaming } = useStore();
  const liveId = streaming.currentLiveDetail?.id;
  const { showReward, microModules } = pageState;
  const hasRewards = showReward && microModules?.[MicroModuleName.LIVE_NEW_REWARD];
  if (!liveId)
    return (
      <Section title="实时数据" grow>
        <Empty picture={<img src={cup} alt="" />}>未选择场次或直播已结束</Empty>
      </Section>
    );
  return (
    <>
      <LiveDataPanel key={liveId} liveId={liveId} />
      {hasRewards ? <Rewards /> : <hr className={css.line} />}
      <Voices />
    </>
  );
});

function Rewards() {
  const { height, ...grip } = useKeptHeight(StoreKey.LAYOUT_RIGHT_TOP_HEIGHT, 250);
  return (
    <>
      <Section title="礼物明细" height={height}>
        <ServiceModule name={MicroModuleName.LIVE_NEW_REWARD} />
      </Section>
      <Grip {...grip} />
    </>
  );
}

const voices = [
  ["互动消息", MicroModuleName.LIVE_NEW_COMMENT],
  ["活跃用户", MicroModuleName.LIVE_ACTIVE_USER],
] as const;

/** Both go on while one of them is seen: the tabs' own panels would stand still. */
function Voices() {
  const [seen, setSeen] = useState<string | null>(voices[0][0]);
  return (
    <Tabs variant="words" value={seen} onChange={setSeen} className={css.voices}>
      <Section
        grow
        title={
          <Tabs.List>
            {voices.map(([name]) => (
              <Tabs.Tab key={name} value={name}>
                {name}
              </Tabs.Tab>
            ))}
          </Tabs.List>
        }
      >
        {voices.map(([name, module]) => (
          <div key={name} role="tabpanel" aria-label={name} hidden={name !== seen}>
            <ServiceModule name={module} />
          </div>
        ))}
      </Section>
    </Tabs>
  );
}
