/*
 * Draws the editor at once around a store still on its empty defaults, and mounts the data once
 * the workbench has opened.
 */
import "@mantine/dates/styles.layer.css";
import { SourceEdit } from "#pages/sourceEdit/SourceEdit.tsx";
import { SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new SourceEditStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<SourceEdit store={store} />);
