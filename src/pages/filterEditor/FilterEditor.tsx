import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { FilterForm } from "#pages/filterEditor/FilterForm.tsx";
import { FilterList } from "#pages/filterEditor/FilterList.tsx";
import { type FilterStore, workbench } from "#pages/filterEditor/filterStore.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/filterEditor/FilterEditor.module.css";

/** The filters of one source at the left, what the chosen one does at the right. */
export const FilterEditor = observer(function FilterEditor({ store }: { store: FilterStore }) {
  useEffect(() => workbench.on(store.heard), [store]);
  const { selected } = store;
  return (
    <WindowFrame title="滤镜" rootClassName="filter-edit">
      <main className={css.body}>
        <FilterList store={store} />
        {selected && selected.property.length > 0 && (
          <FilterForm key={selected.id} store={store} filter={selected} />
        )}
        {!selected && <Empty sign={SlidersHorizontalIcon}>选择一个滤镜，在这里调整</Empty>}
      </main>
    </WindowFrame>
  );
});
