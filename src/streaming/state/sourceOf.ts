import { type Fields, textOf } from "#common/text.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The source that a message is about: its editor stays open while the host looks at another scene. */
export const sourceOf = ({ sourceId }: Fields): Source | undefined =>
  rootStore().streaming.streamSdk?.getSourceById(textOf(sourceId), true);
