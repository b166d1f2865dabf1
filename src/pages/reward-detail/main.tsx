import { showLivePictures } from "#platform/media/client/livePictures.ts";
import { REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";
import { openPage } from "#renderer/ui/openPage.tsx";
import { RewardWindow } from "#renderer/ui/RewardWindow.tsx";
import { giftPanel } from "#windows/livePanels.ts";

openPage(<RewardWindow panel={giftPanel} card={REWARD_CARDS[0]} />);
showLivePictures(); // the effects of gifts play here
