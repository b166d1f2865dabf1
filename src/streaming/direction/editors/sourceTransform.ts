import { debounce } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { transformEditor } from "#windows/transformEditor.ts";

/** Tells the transform editor where the selected source stands; many moves in a turn are one. */
export const broadcastSourceTransform = debounce(() => {
  const { streaming } = rootStore();
  const source = streaming.streamSdk?.getSelectedSource();
  tellWindow(transformEditor, IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM, {
    sourceId: source?.id,
    transformInfo: source && streaming.displayPreview?.getSourceTransformInfo(source),
  });
}, 0);
