import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

/** Tells the service which video of a carousel the viewers see. Returns what ends it. */
export function reportVideoSlides({ streaming }: RootStore): () => void {
  /** The place last heard of, by carousel; each live begins anew. */
  let places = new Map<string, number>();
  let liveId: string | undefined;
  return MediaEventBus.on("EVENT_SET_MEDIA_POS_CALLBACK", ({ uuid, data, settings }) => {
    const live = streaming.currentLiveDetail?.id;
    if (!live || !localStore.isOn(StoreKey.ENABLE_VIDEO_SLIDE_RECORD)) return;
    if (live !== liveId) places = new Map();
    liveId = live;

    const { index = 0 } = (data ?? {}) as { index?: number };
    const before = places.get(uuid);
    places.set(uuid, index);
    if (before === undefined || before === index) return;
    const { playlist = [] } = (settings ?? {}) as { playlist?: { value?: string }[] };
    const videoTitle = playlist[index]?.value ?? "";
    void liveRoomApi
      .reportVideoPlayChange({ liveId: live, videoTitle })
      .catch((error: unknown) => error)
      .then((outcome) =>
        rendererLogger.info("[streaming]reportVideoPlayChange", live, videoTitle, outcome),
      );
  });
}
