import { showLivePictures } from "#platform/media/client/livePictures.ts";
import { REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";
import { openPage } from "#renderer/ui/openPage.tsx";
import { RewardWindow } from "#renderer/ui/RewardWindow.tsx";
import { rankPanel } from "#windows/livePanels.ts";

openPage(<RewardWindow panel={rankPanel} card={REWARD_CARDS[1]} />);
showLivePictures(); // the effects of gifts play here
