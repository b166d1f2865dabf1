import { FilterEditor } from "#pages/filterEditor/FilterEditor.tsx";
import { FilterStore, workbench } from "#pages/filterEditor/filterStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new FilterStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<FilterEditor store={store} />);
