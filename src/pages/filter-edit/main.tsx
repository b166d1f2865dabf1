import { FilterEditor } from "#pages/filter-edit/FilterEditor.tsx";
import { FilterStore, workbench } from "#pages/filter-edit/filterStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new FilterStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<FilterEditor store={store} />);
