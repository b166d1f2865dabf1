import { type Fields, textOf } from "#common/text.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { GONE } from "#streaming/state/shownInWindows.ts";

/** The source that a message is about: its editor stays open while the host looks at another scene. */
export const sourceOf = ({ sourceId }: Fields): Source | undefined =>
  rootStore().streaming.streamSdk?.getSourceById(textOf(sourceId), true);

/** For windows that were opened for one source: what they show of it. They close with it. */
export const ofSource =
  <Given>(read: (source: Source) => Given) =>
  (opened: { readonly sourceId?: string | undefined }): Given | typeof GONE | undefined => {
    const source = sourceOf(opened);
    if (source) return read(source);
    const areScenesThere = Boolean(rootStore().streaming.streamSdk?.scenes.length);
    return areScenesThere ? GONE : undefined;
  };
