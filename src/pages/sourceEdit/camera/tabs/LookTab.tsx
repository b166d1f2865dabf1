/*
 * Lets the host choose a colour look for the whole picture from categories of materials, download
 * those that are not here yet, and set the strength of the current one. The filter holds only the
 * path of a look's table, so which card is chosen is worked out by comparing that path with the
 * tables of the downloaded files. The category list comes from the local store or else from the
 * service, and the file map is watched so that finished downloads show up. Choosing a look also
 * reports its use, at once and again after a while.
 */
import { DownloadSimpleIcon, PaletteIcon, WarningIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useRef, useState } from "react";

import { CLUT_FILTER } from "#common/filters.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { MaterialCategory } from "#gateway/protocol/calls/liveRoom.ts";
import {
  type ColourCategory,
  type ColourMaterial,
  downloaded,
  fetchMaterials,
  loadColourCategories,
  NEW_MARK,
  tableOf,
} from "#pages/sourceEdit/camera/looks/colourMaterials.ts";
import {
  isOn,
  propertyOf,
  strengthOf,
  valueOf,
} from "#pages/sourceEdit/camera/looks/filterValues.ts";
import { BeautyDocBanner } from "#pages/sourceEdit/camera/looks/HelpBanner.tsx";
import { PanelCover } from "#pages/sourceEdit/camera/looks/PanelCover.tsx";
import { refuseColours } from "#pages/sourceEdit/camera/looks/refuseColours.ts";
import { Strength } from "#pages/sourceEdit/camera/looks/Strength.tsx";
import { SwitchRow } from "#pages/sourceEdit/camera/looks/SwitchRow.tsx";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { downloaderStore, localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { Fetching } from "#renderer/ui/fetching.ts";
import { Switched } from "#renderer/ui/MainSwitch.tsx";
import { GhostCards, PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/looks/looks.module.css";

/** The colours of the whole picture. */
export const LookTab = observer(function LookTab() {
  // Unlike a filter that is merely off, a missing one cannot be switched on here, so the host is
  // told instead of seeing an empty panel.
  const filter = useSourceEdit().filterOf(CLUT_FILTER);
  if (!filter) return <Empty sign={WarningIcon}>滤镜创建失败，请删除并重建摄像头元素</Empty>;
  return <Colours filter={filter} />;
});

/** A material that has not come by then has failed. */
const PATIENCE = 10_000;
/** A look that stays so long has been chosen in earnest. */
const VALID_AFTER = 15_000;

const Colours = observer(function Colours({ filter }: { filter: FilterRecord }) {
  const store = useSourceEdit();
  /** A host may be here before the workbench has heard of any. */
  const [known] = useStoreValue(localStore, StoreKey.CAMERA_FILTER_MATERIALLIST);
  // Made once by the initialiser, so all renders share one fetch and its result.
  const [colours] = useState(() => new Fetching("[CameraLvjing]list", queryColours));
  // Loads when the panel opens and again whenever the stored list changes, so a list that comes
  // late replaces what was fetched before it.
  useEffect(() => void colours.load(), [colours, known]);
  const categories = colours.value ?? [];
  // Watched, not just read: a finished download redraws the cards, and the download button goes
  // once the material has a table.
  const [files = {}] = useStoreValue(downloaderStore, StoreKey.DOWNLOADER_FILE_MAP);
  const [seen = [], setSeen] = useStoreValue(localStore, StoreKey.LVJING_FILTER_ID_LIST);
  const [isLoading, setLoading] = useState(false);
  /** Where the host chose the look: it may stand in several categories. */
  const [chosenIn, setChosenIn] = useState("");
  // Kept in a ref because the timer must outlive renders and setting it must not cause one.
  const valid = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The look that was on when the panel opened. */
  const [first] = useState(() => textOf(valueOf(filter, "image_path")));
  // The cleanup stops the waiting report, so closing the panel within the 15 seconds means that no
  // lasting use is reported.
  useEffect(() => {
    sendUsage("mlFilter_EXP", {}, { event_id: "2201" });
    return () => clearTimeout(valid.current);
  }, [store]);
  const isOpen = isOn(filter, "is_open_clut");
  const path = textOf(valueOf(filter, "image_path"));
  const toggle = (open: boolean) => {
    // Asked for both directions of the switch; a refusal leaves the filter as it is and reports
    // nothing.
    if (refuseColours("BeautyFaceFilter")) return;
    store.onSettingChange(filter, { is_open_clut: open });
    sendUsage("mlBeautyFilter", { switch: open, action: "click" });
    sendUsage("operation", { openClut: open });
  };

  // Only brings the files. The look is not applied afterwards; the host is asked to click it,
  // which then runs `choose`.
  const fetch = async (material: ColourMaterial) => {
    setLoading(true);
    const hasCome = await arrival(material);
    setLoading(false);
    if (hasCome) toast.success("下载成功，请点击使用");
    else toast.error("下载失败，请稍后重试");
  };

  // Applies a look whose table is on this machine, remembers its category and reports it. The
  // steps below still see `path` from the last render, that is, the look from before this choice.
  const choose = (category: ColourCategory, tid: string) => {
    const material = category.data.find((each) => each.tid === tid);
    const table = material && tableOf(material, files);
    if (!table) return; // it has a button of its own for that
    // Must go by the old `path`: it finds the material that is being replaced. Without a path, or
    // with one that no listed material has, there is none.
    const before = categories
      .flatMap(({ data }) => data)
      .find((each) => path && tableOf(each, files) === path);
    store.onSettingChange(filter, { image_path: table });
    setChosenIn(category.categoryId);
    sendUsage("mlBeautyFilter", {
      degree: strengthOf(filter, "clut_amount"),
      name: material.name,
      tid,
      tid_Tab: category.categoryId,
      action: "click",
    });
    const isLive = textOf(localStore.get(StoreKey.CURRENT_LIVE_ID)) !== "";
    // "init" stands only for leaving the look that was on when the panel opened, and only while a
    // live id is stored; all other choices are "click".
    const use = { tid: before?.tid, action: isLive && path === first ? "init" : "click" };
    sendUsage("mlBeautyFilterItem", use);
    // At most one report waits. Choosing again after 5 seconds cancels the first one and starts a
    // full 15 seconds anew.
    clearTimeout(valid.current);
    valid.current = setTimeout(() => sendUsage("mlBeautyFilterValidUsed", use), VALID_AFTER);
    // Takes the "new" mark off the card for good, as the list is stored; the check keeps an id
    // from being added twice.
    if (!seen.includes(tid)) setSeen([...seen, tid]);
  };

  // The tid of the category's card that matches the filter's path. The test for a path comes
  // first, so that materials without a table are not taken for the chosen one when no path is set.
  const chosenOf = ({ data }: ColourCategory) =>
    data.find((material) => path && tableOf(material, files) === path)?.tid;
  const holders = categories.filter(chosenOf);
  // A look in categories A and B marks a card in both, but the slider stands in one: in B if it
  // was chosen there, otherwise in A, the first. After reopening the panel `chosenIn` is empty, so
  // the first applies.
  const current = holders.find(({ categoryId }) => categoryId === chosenIn) ?? holders[0];
  const amount = propertyOf(filter, "clut_amount");
  return (
    <div className={css.tab}>
      <PanelCover visible={isLoading} text="下载中" />
      <BeautyDocBanner />
      <SwitchRow
        label="开启滤镜"
        isOn={isOpen}
        onToggle={toggle}
        names={["CameraLvjing", "kaiQiLvJing"]}
      />
      <Switched isOn={isOpen || colours.failure !== undefined}>
        {propertyOf(filter, "image_path") && (
          <Fetched
            from={colours}
            ghosts={<GhostCards count={10} />}
            empty={<Empty sign={PaletteIcon}>暂无滤镜</Empty>}
          >
            {() =>
              categories.map((category) => (
                <section key={category.categoryId}>
                  <h2 className={css.heading}>{category.name}</h2>
                  <PictureChoice
                    cards={category.data.map((material) => ({
                      key: material.tid,
                      title: material.name,
                      picture: material.logoUrl,
                      isNew:
                        material.extend?.specialMark === NEW_MARK && !seen.includes(material.tid),
                      over: isOpen && !tableOf(material, files) && (
                        <DownloadButton onClick={() => void fetch(material)} />
                      ),
                    }))}
                    chosen={chosenOf(category)}
                    onChoose={(tid) => choose(category, tid)}
                  >
                    {category === current && (
                      <Strength
                        label={amount?.desc ?? ""}
                        filter={filter}
                        property={amount}
                        onChange={(value) => store.onSettingChange(filter, { clut_amount: value })}
                      />
                    )}
                  </PictureChoice>
                </section>
              ))
            }
          </Fetched>
        )}
      </Switched>
    </div>
  );
});

/**
 * Prefers the stored list and asks the service only without one, then reports the materials that
 * already have a record among the downloads.
 */
async function queryColours(): Promise<readonly ColourCategory[]> {
  // the service may have been out of reach when the workbench asked
  const known = localStore.get(StoreKey.CAMERA_FILTER_MATERIALLIST);
  // The stored list is wrapped to look like the service's answer. An empty stored list still
  // counts as known, so the service is not asked then.
  const { model } = known ? { model: known } : await liveRoomApi.listCameraFilterCategories();
  const categories = await loadColourCategories((model ?? []) as readonly MaterialCategory[]);
  // Read after the categories have loaded, so that downloads finished in the meantime count as
  // well.
  const fetched = downloaded();
  for (const { tid, resourceUrl } of categories.flatMap(({ data }) => data))
    if (fetched[resourceUrl] !== undefined)
      sendUsage("mlBeautyFilterItem_EXP", { tid, action: "click" });
  return categories;
}

/** Stands on a tile, which is a button itself. */
function DownloadButton({ onClick }: { onClick(): void }) {
  // A span with the role of a button, because HTML allows no button inside another. Focus and the
  // Enter key, which a real button brings along, have to be added by hand.
  return (
    <span
      role="button"
      tabIndex={0}
      aria-label="下载"
      className={css.download}
      onClick={(event) => {
        // Otherwise the click would go on to the tile and count as choosing the look.
        event.stopPropagation();
        onClick();
      }}
      onKeyDown={(event) => {
        // Other keys pass on untouched, so Tab still moves the focus.
        if (event.key !== "Enter") return;
        event.stopPropagation();
        onClick();
      }}
    >
      <DownloadSimpleIcon size={18} />
    </span>
  );
}

/** Has the material fetched; whether its table is there in time. */
function arrival(material: ColourMaterial): Promise<boolean> {
  fetchMaterials([material]);
  // Never rejects for a download that fails: that, too, ends as false, so the caller needs no
  // catch for it.
  return new Promise((resolve) => {
    // Uses `timer` and `endWatch`, which are declared further down. That works because it is
    // called only by the watcher or the timer, after both have their values. It stops both, so
    // neither outlives the answer.
    const end = (hasCome: boolean) => {
      clearTimeout(timer);
      endWatch();
      resolve(hasCome);
    };
    // Runs on any change of the file map, including those for other materials; as long as this one
    // has no record, the wait goes on.
    const look = () => {
      const files = downloaded();
      // recorded without a picture: waiting longer brings none
      if (files[material.resourceUrl] !== undefined) end(tableOf(material, files) !== "");
    };
    const endWatch = downloaderStore.onDidChange(StoreKey.DOWNLOADER_FILE_MAP, look);
    // Ends only the waiting, after 10 seconds; the download itself is not stopped, and its files
    // can still turn up in the map later.
    const timer = setTimeout(() => end(false), PATIENCE);
  });
}
