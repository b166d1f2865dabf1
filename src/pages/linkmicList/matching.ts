import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { applyHotStreamPushUserId, type ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { currentLiveId, reasonOf } from "#pages/linkmicList/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { toast } from "#renderer/ui/toast.tsx";

const TRY_EVERY = 3000;

/** Looks for somebody who wants a contest too, until one is found or the host has had enough. */
export class Matching {
  readonly #onFound: (host: ListedHost) => void;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(onFound: (host: ListedHost) => void) {
    this.#onFound = onFound;
  }

  get isOn(): boolean {
    return this.#timer !== undefined;
  }

  start(): void {
    if (this.isOn) return;
    log("mlLinkMatchingStart");
    const timer = setInterval(() => void this.#try(timer), TRY_EVERY);
    this.#timer = timer;
  }

  async #try(timer: ReturnType<typeof setInterval>): Promise<void> {
    try {
      const { result } = await linkmicApi.createRandomPk({ liveId: currentLiveId() });
      const [found] = applyHotStreamPushUserId(result);
      if (!found || timer !== this.#timer) return; // the host may have cancelled meanwhile
      log("mlLinkMatchingSucceed");
      this.end(false);
      this.#onFound(found);
    } catch (error) {
      rendererLogger.info("[linkmic]createRandomPk error：", error);
      log("mlLinkMatchingFailed", { code: reasonOf(error) });
    }
  }

  end(isManual: boolean): void {
    if (!this.isOn) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    log("mlLinkMatchingCancel", { code: isManual ? "manual" : "startLink" });
    linkmicApi
      .cancelRandomPk({ liveId: currentLiveId() })
      .catch((error: unknown) => toast.error(`[linkmic]错误：${JSON.stringify(error)}`));
  }
}

const log = (name: string, details: object = {}) =>
  sendUsage(
    name,
    { ...details, linktype: "bb_pk_gift" },
    { type: "PageButtonClicked", needLive: true },
  );
