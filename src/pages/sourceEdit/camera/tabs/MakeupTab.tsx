/*
 * Shows the camera's makeup switch and, below it, cards for either a whole look or makeup per part
 * of the face. The two queries fetch what the library offers, mustBeThere stops them while nothing
 * can be worn yet, and wearable keeps the materials that have a folder on this computer. A choice
 * goes into the beauty filter through onSettingChange, and cards and sliders read their state back
 * from that same filter. The filter's makeUpType tells which kind is worn; the tab's own kind
 * state tells only which kind is shown.
 */
import { SegmentedControl } from "@mantine/core";
import { PaintBrushIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { MAKEUP_KEYS } from "#common/looks.ts";
import { PropertyType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import {
  isOn,
  propertyOf,
  strengthOf,
  valueOf,
} from "#pages/sourceEdit/camera/looks/filterValues.ts";
import { BeautyDocBanner } from "#pages/sourceEdit/camera/looks/HelpBanner.tsx";
import { refuseColours } from "#pages/sourceEdit/camera/looks/refuseColours.ts";
import { Strength } from "#pages/sourceEdit/camera/looks/Strength.tsx";
import { SwitchRow } from "#pages/sourceEdit/camera/looks/SwitchRow.tsx";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import type { Property } from "#platform/media/client/property.ts";
import { extractedAssetFolder, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import {
  cardOf,
  type FilledCategory,
  type OfferedMaterial,
  queryMaterialGroup,
  queryWholeMakeup,
} from "#renderer/remote/materialLibrary.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { Switched } from "#renderer/ui/MainSwitch.tsx";
import { GhostCards, PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/looks/looks.module.css";

/** Whole looks, and makeup for one part of the face. */
export const MakeupTab = observer(function MakeupTab() {
  // Without a beauty filter nothing is drawn, so Makeup and all it renders can rely on having one.
  const filter = useSourceEdit().filterOf(BEAUTY_FILTER);
  return filter && <Makeup filter={filter} />;
});

/**
 * Strings, because the segmented control compares strings. The filter is given the numbers 0 and
 * 1, so its value passes through textOf before it is compared with these.
 */
const KIND = { WHOLE: "0", PARTS: "1" } as const;

const Makeup = observer(function Makeup({ filter }: { filter: FilterRecord }) {
  const store = useSourceEdit();
  const looks = useFetching("[CameraMeizhuang]getInteractMaterialList fail", queryLooks);
  const parts = useFetching("loadCustomMeizhuangMaterials fail", queryParts);
  // Read once per mount; a later change in the local store shows when the tab is mounted again.
  const [hasParts] = useState(() => localStore.isOn(StoreKey.ENABLE_CUSTOM_MEIZHUANG));
  // Only the starting value comes from the filter: a makeUpType of 1 opens the parts, a missing
  // one the whole looks. After that the host's clicks decide.
  const [kind, setKind] = useState<string>(textOf(valueOf(filter, "makeUpType") ?? KIND.WHOLE));
  useEffect(() => sendUsage("mlBeautyMakeup_EXP", {}, { event_id: "2201" }), [store]);

  // The filter keeps the opposite of the switch, hence the negation here and again in toggle:
  // switching on writes false.
  const isOpen = !isOn(filter, "isRemoveMakeUpMaterial");
  const hasFailed = (looks.failure ?? parts.failure) !== undefined; // trying again needs no makeup
  const toggle = (open: boolean) => {
    store.onSettingChange(filter, { isRemoveMakeUpMaterial: !open });
    sendUsage("operation", { openMakeUp: open });
  };
  const chooseKind = (next: string) => {
    // The view changes at once and does not wait for the dialog, whose answer is not used. The
    // filter stays as it is until a card is chosen, so looking at the parts alone takes nothing
    // off.
    setKind(next);
    // The dialog's checkbox gets the same key that is tested here, which is how the notice can be
    // silenced.
    if (next === KIND.PARTS && !localStore.isOn(StoreKey.CUSTOM_MEIZHUANG_CONFITM))
      void confirm({
        title: "设置自定义美妆",
        content: "使用 「风格整妆」 时，切换使用 「自定义美妆」 会导致「风格整妆」 效果 被移除",
        checkboxText: "不再提示",
        checkboxStorageKey: StoreKey.CUSTOM_MEIZHUANG_CONFITM,
        okText: "我知道了",
        height: -1,
      });
  };

  return (
    <div className={css.tab}>
      <BeautyDocBanner />
      <SwitchRow
        label="开启美妆"
        isOn={isOpen}
        onToggle={toggle}
        names={["CameraMeizhuang", "kaiQiMeiZhuang"]}
      >
        {hasParts && (
          <SegmentedControl
            disabled={!isOpen}
            value={kind}
            onChange={chooseKind}
            data={[
              { value: KIND.WHOLE, label: "风格整妆" },
              { value: KIND.PARTS, label: "自定义美妆" },
            ]}
          />
        )}
      </SwitchRow>
      <Switched isOn={isOpen || hasFailed}>
        {hasParts && kind === KIND.PARTS ? (
          <Fetched from={parts} ghosts={<GhostCards count={10} />}>
            {(categories) =>
              categories.map((category) => (
                <PartMakeup key={category.categoryId} filter={filter} category={category} />
              ))
            }
          </Fetched>
        ) : (
          <Fetched
            from={looks}
            ghosts={<GhostCards count={10} />}
            empty={<Empty sign={PaintBrushIcon}>暂无美妆</Empty>}
          >
            {(materials) => <WholeMakeup filter={filter} looks={materials} />}
          </Fetched>
        )}
      </Switched>
    </div>
  );
});

type Wearable = OfferedMaterial & { readonly folder: string };

/** What stands for nothing is the switch; what is not on this computer yet cannot be worn. */
function wearable(materials: readonly OfferedMaterial[]): readonly Wearable[] {
  // Filters and extends in one pass: an empty array drops the material. Of three materials, one
  // named "无" and one without an extracted folder, a single one comes out, with its folder filled
  // in.
  return materials.flatMap((material) => {
    const { name, resourceUrl } = material;
    const folder = name === "无" || name === "原图" ? undefined : extractedAssetFolder(resourceUrl);
    return folder ? [{ ...material, folder }] : [];
  });
}

/** While the workbench's own downloads are on their way, or have failed, there is nothing to choose from. */
function mustBeThere(offered: readonly OfferedMaterial[]): void {
  // An empty offer passes, so that the tab can say there is no makeup instead of reporting a
  // failure. One wearable material is enough to pass as well.
  if (offered.length === 0 || wearable(offered).length > 0) return;
  const url = offered.map(({ resourceUrl }) => resourceUrl).filter(isAssetMissing);
  // The request has to go out before the throw. The throw then makes the query fail, and a later
  // try runs this check again.
  tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
  throw new Error("The makeup is not on this computer yet.");
}

async function queryLooks(): Promise<readonly Wearable[]> {
  const offered = await queryWholeMakeup();
  mustBeThere(offered);
  // Comes after the check, so a failed query records nothing; materials that wearable drops are
  // still counted.
  for (const { tid } of offered) sendUsage("mlBeautyMakeupItem_EXP", { tid, action: "click" });
  return wearable(offered);
}

async function queryParts(): Promise<readonly FilledCategory[]> {
  const categories = await queryMaterialGroup("324001");
  // The materials of all categories are judged together, so one wearable material in one category
  // lets every category through. PartMakeup narrows each list itself.
  mustBeThere(categories.flatMap(({ materialList }) => materialList));
  return categories;
}

const WholeMakeup = observer(function WholeMakeup(props: {
  filter: FilterRecord;
  looks: readonly Wearable[];
}) {
  const { filter, looks } = props;
  const store = useSourceEdit();
  // A filter without makeUpType counts as wearing a whole look, matching the tab's starting kind.
  const isWorn = textOf(valueOf(filter, "makeUpType") ?? KIND.WHOLE) === KIND.WHOLE;
  const wear = (tid: string) => {
    const look = looks.find((each) => each.tid === tid);
    if (!look) return;
    // Kind, id and folder go in one change, so the filter does not hold the id of one look with
    // the folder of another in between.
    store.onSettingChange(filter, {
      makeUpType: 0,
      MakeUpMaterialID: tid,
      MakeUpMaterialPath: look.folder,
      is_open_clut: false,
    });
    sendUsage("mlBeautyMakeup", {
      tid,
      switch: true,
      action: "click",
      makeUpType: 0,
      params: {
        makeUpMaterialID: tid,
        makeupFactor: strengthOf(filter, "makeupFactor"),
        lutFactor: strengthOf(filter, "lutFactor"),
        makeUpMaterial: look.name,
      },
    });
  };
  return (
    <PictureChoice
      cards={looks.map(cardOf)}
      chosen={isWorn ? textOf(valueOf(filter, "MakeUpMaterialID")) : undefined}
      onChoose={wear}
    >
      <Factor filter={filter} label="妆容" property={propertyOf(filter, "makeupFactor")} />
      <Factor filter={filter} label="滤镜" property={propertyOf(filter, "lutFactor")} />
    </PictureChoice>
  );
});

const PartMakeup = observer(function PartMakeup(props: {
  filter: FilterRecord;
  category: FilledCategory;
}) {
  const { filter, category } = props;
  const store = useSourceEdit();
  // Looks up the folders once per mount rather than on every render. It must stay above the early
  // return, since hooks have to run in the same order each time.
  const [materials] = useState(() => wearable(category.materialList));
  const part = MAKEUP_KEYS[category.name as keyof typeof MAKEUP_KEYS];
  if (!part) return null; // its settings would have no names
  // No default here, unlike in WholeMakeup: a missing makeUpType means that no part is marked as
  // worn.
  const isWorn = textOf(valueOf(filter, "makeUpType")) === KIND.PARTS;
  // When the filter does not list this factor, a plain one under the right name stands in, so the
  // slider has a range and Factor has a key to write.
  const factor = propertyOf(filter, `${part}Factor`) ?? { ...plainFactor, name: `${part}Factor` };
  const wear = (tid: string) => {
    const folder = materials.find((each) => each.tid === tid)?.folder;
    // Touches this part's three keys and the kind, not the keys of other parts, so makeup for
    // several parts can add up. A strength already set is kept; without one, 0 is written.
    const changes = {
      [`${part}MaterialID`]: tid,
      [`${part}MaterialPath`]: folder,
      [factor.name]: valueOf(filter, factor.name) ?? 0,
      makeUpType: 1,
    };
    store.onSettingChange(filter, changes);
    sendUsage("mlBeautyMakeup", {
      tid,
      switch: true,
      action: "click",
      makeUpType: 1,
      params: changes,
    });
  };
  return (
    <>
      <h2 className={css.heading}>{category.name}</h2>
      <PictureChoice
        cards={materials.map(cardOf)}
        chosen={isWorn ? textOf(valueOf(filter, `${part}MaterialID`)) : undefined}
        onChoose={wear}
      >
        <Factor filter={filter} label="强度" property={factor} />
      </PictureChoice>
    </>
  );
});

/**
 * PartMakeup copies this and puts in the real name, because Factor uses the name as the key of the
 * setting.
 */
const plainFactor: Property = {
  name: "",
  desc: "强度",
  property_type: PropertyType.FLOAT,
  enable: true,
  min_value: 0,
  max_value: 1,
  step_value: 0.01,
};

const Factor = observer(function Factor(props: {
  filter: FilterRecord;
  label: string;
  property: Property | undefined;
}) {
  const { filter, label, property } = props;
  const store = useSourceEdit();
  const change = (value: number) => {
    // The colour check hangs on the visible label, so renaming "滤镜" in WholeMakeup without
    // changing it here would skip the check. Other labels do not call refuseColours at all.
    if (!property || (label === "滤镜" && refuseColours("BeautyFaceMakeup"))) return;
    const changes = { [property.name]: value };
    store.onSettingChange(filter, changes);
    sendUsage("mlBeautyMakeup", { params: JSON.stringify(changes), action: "click" });
  };
  return <Strength label={label} filter={filter} property={property} onChange={change} />;
});
