import { isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { pageState } from "#streaming/state/pageState.ts";

const ASK_EVERY = 1000;
const LONGEST_WAIT = 3_600_000;
const READ_TOAST = 1000;

/**
 * Calls back once the host's account may be live: at once, or when it gets the right while the page waits:
 * `isNew`. An account of which the service does not tell counts as one that may. Returns what ends the waiting.
 */
export function awaitPublishRight(onRight: (isNew: boolean) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  const settled = (finishAfterPoll = false) => {
    pageState.settle = { ...pageState.settle, loaded: true, hasSettled: true, finishAfterPoll };
    onRight(finishAfterPoll);
  };

  const ask = async (latest: number) => {
    try {
      const { hasPublishLiveRight } = await liveRoomApi.fetchAccountInfo();
      if (isOver) return;
      if (isSameString(hasPublishLiveRight, true)) {
        toast.success("入驻成功");
        timer = setTimeout(() => settled(true), READ_TOAST);
        return;
      }
    } catch (error) {
      rendererLogger.info("[settle-in info poll error]", error);
    }
    if (!isOver && Date.now() < latest) timer = setTimeout(() => void ask(latest), ASK_EVERY);
  };

  const begin = async () => {
    try {
      const account = await liveRoomApi.fetchAccountInfo();
      rendererLogger.info("[streaming]settle-in info init detail", account);
      if (isOver) return;
      if (isSameString(account.hasPublishLiveRight, true)) settled();
      else {
        const { accountId = "" } = account;
        pageState.settle = { ...pageState.settle, loaded: true, accountId };
        timer = setTimeout(() => void ask(Date.now() + LONGEST_WAIT), ASK_EVERY);
      }
    } catch (error) {
      rendererLogger.info("[streaming]settle-in info init fail", error);
      if (!isOver) settled();
    }
  };
  void begin();
  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
