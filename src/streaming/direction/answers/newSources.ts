import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { isValueOf, fieldsOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { openMaterialCard } from "#streaming/direction/goods/materialCard.ts";
import {
  addMultipleImageSources,
  mayAddSources,
} from "#streaming/direction/newSources/addSources.ts";
import { createSourceByType } from "#streaming/direction/newSources/createSource.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { createSource } from "#windows/createSource.ts";

/** The window that has had its choice: a double click reaches it before it has closed. */
let served: number | undefined;

/** What windows add to the current scene. */
export const newSources = answersTo(createSource, {
  says: {
    [IpcChannel.EVENT_CREATE_SOURCE_ACTION](wish, { id }) {
      const { event, sourceType, data, materialEntry, logExtend } = wish;
      if (id === served || !mayAddSources()) return;
      served = id;
      if (event === WindowEvent.EVENT_CREATE_MATERIAL_SOURCE)
        openMaterialCard(fieldsOf(materialEntry));
      else if (sourceType === SourceType.IMAGE) {
        addMultipleImageSources(data?.files ?? []);
        if (logExtend)
          startedEngine().services.logOperation({
            eventKey: "source_handle/add_source",
            time: Date.now() - logExtend.clickTime,
          });
      } else if (isValueOf(SourceType, sourceType)) createSourceByType(sourceType);
      closeWindow({ type: WindowType.CREATE_SOURCE });
    },
  },
});
