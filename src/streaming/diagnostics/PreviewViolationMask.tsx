import { Button } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { steadyNow } from "#common/steadyNow.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { useNow } from "#renderer/ui/useNow.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { type Violation, violationStore } from "#streaming/state/violationStore.ts";

import css from "#streaming/diagnostics/PreviewViolationMask.module.css";

/** Over the preview while the viewers of this live see a cover: for how long, and where to read why. */
export const PreviewViolationMask = observer(function PreviewViolationMask() {
  const { streaming } = useStore();
  const violation = violationStore.violationData;
  const isOurs = violation?.isEffect && violation.liveId === streaming.currentLiveDetail?.id;
  return isOurs && violation.countdownUntil ? <Mask violation={violation} /> : null;
});

function Mask({ violation: { countdownUntil = 0, jumpLink } }: { violation: Violation }) {
  const left = countdownUntil - useNow(1000, steadyNow);
  return (
    <div className={css.mask} data-over-preview>
      <strong>本场直播被黑屏处理中观众无法看到画面</strong>
      {left > 0 && <span>{formatRunningTime(left)} 后恢复正常</span>}
      {jumpLink && <Button onClick={() => openExternal(jumpLink)}>查看违规详情</Button>}
    </div>
  );
}
