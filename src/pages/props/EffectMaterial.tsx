import { Tabs } from "@mantine/core";
import { MaskHappyIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { EffectStore, type EffectTab, workbench } from "#pages/props/effectStore.ts";
import { extractedAssetFolder } from "#renderer/base/assetFiles.ts";
import { cardOf, type FilledCategory } from "#renderer/remote/materialLibrary.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { GhostCards, PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/props/EffectMaterial.module.css";

const logged = clickLog("effect-material");
/** What is worn stands under another tab: neither a card here nor "无" is chosen. */
const ELSEWHERE = "elsewhere";

/** Props that a face wears, and effects for the whole picture of the camera. */
export const EffectMaterial = observer(function EffectMaterial() {
  const [store] = useState(() => new EffectStore());
  useEffect(() => {
    if (!store.isEnabled) return undefined;
    void workbench.opened.then(({ filters = [] }) => store.setFilters(filters));
    void store.fetching.load();
    addEventListener("pagehide", store.sendAll);
    const end = workbench.on(store.heard);
    return () => {
      removeEventListener("pagehide", store.sendAll);
      end();
    };
  }, [store]);
  return (
    <WindowFrame subTitle={store.camera}>
      <Fetched
        from={store.fetching}
        ghosts={
          <main className={css.body} data-below-tabs>
            <GhostCards count={12} columns={6} />
          </main>
        }
        empty={<Empty sign={MaskHappyIcon}>暂无道具</Empty>}
      >
        {(categories) => <Offer store={store} categories={categories} />}
      </Fetched>
    </WindowFrame>
  );
});

const Offer = observer(function Offer(props: {
  store: EffectStore;
  categories: readonly FilledCategory[];
}) {
  const { store, categories } = props;
  const { tabs, open } = store;
  const category = categories.find(({ categoryId }) => categoryId === open);
  const tab = category ? undefined : tabs.find(({ tab_name }) => tab_name === open);
  return (
    <>
      <Tabs
        variant="words"
        className={css.tabs ?? ""}
        value={open}
        onChange={(next) => store.choose(next ?? "")}
      >
        <Tabs.List>
          {[
            ...categories.map(({ categoryId, name = "" }) => [categoryId, name] as const),
            ...tabs.map(({ tab_name }) => [tab_name, tab_name] as const),
          ].map(([key, name]) => (
            <Tabs.Tab key={key} value={key} {...logged("app__line_315", "line_315")}>
              {name}
            </Tabs.Tab>
          ))}
        </Tabs.List>
      </Tabs>
      <main className={css.body}>
        {category && <Props store={store} category={category} />}
        {tab && <Effects store={store} tab={tab} />}
      </main>
    </>
  );
});

const Props = observer(function Props(props: { store: EffectStore; category: FilledCategory }) {
  const { store, category } = props;
  const { materialList } = category;
  const worn = store.worn
    ? materialList.find(({ resourceUrl }) => extractedAssetFolder(resourceUrl) === store.worn)
    : undefined;
  return (
    <PictureChoice
      hasPlates
      columns={6}
      cards={materialList.map(cardOf)}
      chosen={worn?.tid ?? (store.worn ? ELSEWHERE : undefined)}
      onChoose={(tid) => store.wearProp(category, tid)}
      onChooseNone={() => store.wearProp(category, undefined)}
      logged={logged("app__effect-material")}
    />
  );
});

const Effects = observer(function Effects({ store, tab }: { store: EffectStore; tab: EffectTab }) {
  const applied = store.appliedIn(tab);
  const { effect_param: params = [] } = applied ?? {};
  return (
    <PictureChoice
      hasPlates
      columns={6}
      cards={tab.effect_list.map(({ effect_id, icon_name, icon_url }) => ({
        key: effect_id,
        title: icon_name,
        picture: icon_url,
      }))}
      chosen={applied?.effect_id}
      onChoose={(type) => store.applyEffect(tab, type)}
      onChooseNone={() => store.applyEffect(tab, undefined)}
      logged={logged("app__line_381", "line_381")}
    >
      {applied !== undefined &&
        params.length > 0 &&
        params.map((param) => (
          <SliderField
            key={param.param_id}
            label={param.param_name}
            value={store.valueOf(applied, param)}
            min={Number(param.param_min)}
            max={Number(param.param_max)}
            onChange={(value) => store.setParam(applied, param, value)}
          />
        ))}
    </PictureChoice>
  );
});
