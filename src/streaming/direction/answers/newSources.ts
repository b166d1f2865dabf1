import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { isValueOf, fieldsOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openMaterialCard } from "#streaming/direction/goods/materialCard.ts";
import {
  addMultipleImageSources,
  mayAddSources,
} from "#streaming/direction/newSources/addSources.ts";
import { createSourceByType } from "#streaming/direction/newSources/createSource.ts";
import { answersTo } from "#streaming/state/answers.ts";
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
