import type { ReactNode } from "react";

import { WindowType } from "#common/windowType.ts";
import { AudiencePanel } from "#pages/livePanels/AudiencePanel.tsx";
import { CommentPanel } from "#pages/livePanels/CommentPanel.tsx";
import { RewardWindow } from "#pages/livePanels/RewardWindow.tsx";
import { ViewerPanel } from "#pages/livePanels/ViewerPanel.tsx";
import { showLivePictures } from "#platform/media/client/livePictures.ts";
import { pageType } from "#renderer/base/pageType.ts";
import { REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";
import { openPage } from "#renderer/ui/openPage.tsx";
import { giftPanel, rankPanel } from "#windows/livePanels.ts";

const panels: Partial<Record<WindowType, ReactNode>> = {
  [WindowType.COMMENT_PAGE]: <CommentPanel />,
  [WindowType.ACTIVE_USER_PAGE]: <AudiencePanel />,
  [WindowType.ACTIVE_USER_DETAIL_PAGE]: <ViewerPanel />,
  [WindowType.REWARD_DETAIL]: <RewardWindow panel={giftPanel} card={REWARD_CARDS[0]} />,
  [WindowType.REWARD_RANK]: <RewardWindow panel={rankPanel} card={REWARD_CARDS[1]} />,
};

openPage(panels[pageType]);
// the effects of gifts play here
if (pageType === giftPanel.type || pageType === rankPanel.type) showLivePictures();
