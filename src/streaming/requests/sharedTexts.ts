import { type QvDocument, queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { sourceEdit } from "#windows/sourceEdit.ts";

/** The service's texts for hints in other windows. */
let prompts: QvDocument | undefined;

/** Values that other windows ask this one for by name. */
export const sharedTexts = answersTo(sourceEdit, {
  asks: {
    async SHARE_DATA(name) {
      // no window of ours asks for the other value
      if ((name as string) === "liveId")
        return (rootStore().streaming.currentLiveDetail?.id ?? "") as never;
      prompts ??= await queryQvConfigByKey("GENERAL_PROMPT");
      return (prompts ?? {}) as Readonly<Record<string, object | undefined>>;
    },
  },
  meanwhile: { SHARE_DATA: "done" },
});
