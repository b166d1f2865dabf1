import { debounce } from "lodash-es";

import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Tells the transform editors where the selected source stands; many moves in a turn are one. */
export const broadcastSourceTransform = debounce(() => {
  const { streaming } = rootStore();
  const fromId = streaming.currentWebContentId;
  const source = streaming.streamSdk?.getSelectedSource();
  const transformInfo = source && streaming.displayPreview?.getSourceTransformInfo(source);
  host.post(IpcChannel.SEND_TO_WINDOW_BY_TYPE, {
    targetType: WindowType.TRANSFORM_EDITOR,
    fromId,
    event: IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM,
    payload: { sourceId: source?.id, parentWindowId: fromId, transformInfo },
  });
}, 0);
