import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { isValueOf, fieldsOf, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openMaterialCard } from "#streaming/direction/goods/materialCard.ts";
import {
  addMultipleImageSources,
  mayAddSources,
} from "#streaming/direction/newSources/addSources.ts";
import { createSourceByType } from "#streaming/direction/newSources/createSource.ts";
import { playOnce } from "#streaming/direction/newSources/playOnce.ts";
import { answersTo } from "#streaming/state/answers.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { createSource } from "#windows/createSource.ts";

/** What windows add to the current scene. */
export const newSources = answersTo(createSource, {
  says: {
    [IpcChannel.EVENT_CREATE_SOURCE_ACTION](wish) {
      const { event, sourceType, data, materialEntry, logExtend } = wish;
      const { streaming } = rootStore();
      if (!mayAddSources()) return;
      if (event === WindowEvent.EVENT_CREATE_MATERIAL_SOURCE)
        openMaterialCard(fieldsOf(materialEntry));
      else if (sourceType === SourceType.IMAGE) {
        addMultipleImageSources(streaming, data?.files ?? []);
        if (logExtend)
          streaming.streamSdk?.services.logOperation({
            eventKey: "source_handle/add_source",
            time: Date.now() - logExtend.clickTime,
          });
      } else if (isValueOf(SourceType, sourceType)) createSourceByType(sourceType);
      shell.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.CREATE_SOURCE });
    },
  },
});

/** What is shown once and then gone. */
export const passingSources: Handlers = {
  [IpcChannel.CREATE_DISPOSABLE_MEDIA_SOURCE]({ url, name }) {
    playOnce(textOf(url), textOf(name));
  },
};
