import "@mantine/dates/styles.layer.css";
import { SourceEdit } from "#pages/source-edit/SourceEdit.tsx";
import { SourceEditStore } from "#pages/source-edit/sourceEditStore.ts";
import { workbench } from "#pages/source-edit/workbench.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new SourceEditStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<SourceEdit store={store} />);
