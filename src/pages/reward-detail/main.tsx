import { REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";
import { openPage } from "#renderer/ui/openPage.tsx";
import { RewardWindow } from "#renderer/ui/RewardWindow.tsx";
import { giftPanel } from "#windows/livePanels.ts";

openPage(<RewardWindow panel={giftPanel} card={REWARD_CARDS[0]} />);
