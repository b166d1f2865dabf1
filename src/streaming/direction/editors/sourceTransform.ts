import { IpcChannel } from "#common/ipcChannel.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { programme, running } from "#streaming/sdk/programme.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { transformEditor } from "#windows/transformEditor.ts";

/** Place and size of the selected source, as numbers in a window of their own. */

export function openTransformEditor(source: Source): void {
  rendererLogger.info("View_FuncUse_TransformEditor");
  openWindow(transformEditor, { sourceType: source.type, ...transformOf(source) });
}

const transformOf = (source: Source) => ({
  sourceId: source.id,
  transformInfo: rootStore().streaming.displayPreview?.getSourceTransformInfo(source),
});

export const sourceTransforms = answersTo(transformEditor, {
  says: {
    [IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM]({ sourceId, transformInfo }) {
      const source = sourceOf({ sourceId });
      if (source)
        rootStore().streaming.displayPreview?.setSourceTransformInfo(source, transformInfo);
    },
  },
});

/** The one that was selected last stays in the window while it can be seen. */
let last: Source | undefined;

export const shownTransform = shownIn(transformEditor, {
  [IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM]() {
    const { streamSdk, selectedSource, displayPreview } = rootStore().streaming;
    if (!streamSdk || !displayPreview) return undefined;
    programme(); // where it lies, and how large its picture is
    running();
    last = selectedSource ?? streamSdk.currentScene?.findSourceByUuid(last?.uuid ?? "");
    return last ? transformOf(last) : {};
  },
});
