import { Button } from "@mantine/core";
import { useState } from "react";

import { userGuideStore } from "#renderer/base/stores.ts";
import type { GuideConfig, GuideItem } from "#renderer/ui/guide/guideConfig.ts";
import { UserGuide } from "#renderer/ui/guide/UserGuide.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

const step = (dataAttributeId: string, title: string, placement: string): GuideItem => ({
  dataAttributeId,
  type: "tour",
  tourConfig: { title, description: "点击这里可以调整，随时都能改回来。", placement },
});
const tour: GuideConfig = {
  pageId: "controls",
  tourGuides: [
    {
      minVersion: "1",
      data: [step("guide-a", "声音在这里", "right"), step("guide-b", "画面在这里", "top")],
    },
  ],
};
const direct: GuideConfig = {
  pageId: "controls",
  highlightGuides: [
    {
      minVersion: "1",
      data: [
        {
          dataAttributeId: "guide-a",
          type: "highlight",
          popoverConfig: { title: "新功能", description: "混音器里可以单独调整每一路声音。" },
        },
      ],
    },
  ],
};

/** A tour and a dot, begun by hand. */
export function Guides() {
  const [shown, setShown] = useState<{ config: GuideConfig; time: number }>();
  const show = (config: GuideConfig) => () => {
    userGuideStore.clear();
    setShown({ config, time: Date.now() });
  };
  return (
    <div className={css.line}>
      <Button size="xs" data-guide-target="guide-a" onClick={show(tour)}>
        导览
      </Button>
      <Button size="xs" data-guide-target="guide-b" onClick={show(direct)}>
        圆点
      </Button>
      {shown && (
        <UserGuide key={shown.time} pageId="controls" guideConfig={shown.config} showTourGuide />
      )}
    </div>
  );
}
