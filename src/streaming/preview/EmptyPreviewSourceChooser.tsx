/*
 * Fills the empty preview with buttons that add a first source. The large button and the last one
 * open the window with the full choice, while those between create one kind directly. Pictures
 * take another path: their button clicks a hidden file input, whose change handler turns the
 * chosen files into local files and hands them over together, so several can be added in one go.
 */
import { DotsThreeCircleIcon, PlusIcon } from "@phosphor-icons/react";
import { useRef } from "react";

import { IMAGE_ACCEPT } from "#common/media.ts";
import { sourceKinds } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import room from "#renderer/ui/art/room.svg";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { sourceSigns } from "#streaming/direction/layers/sourceSigns.ts";
import {
  addMultipleImageSources,
  openCreateSourceWindow,
} from "#streaming/direction/newSources/addSources.ts";
import { createSourceByType } from "#streaming/direction/newSources/createSource.ts";
import { localFilesOf } from "#streaming/preview/droppedFiles.ts";

import css from "#streaming/preview/Preview.module.css";

/** What most pictures begin with. */
const first = ["CAMERA", "IMAGE", "MEDIA", "WINDOW_CAPTURE", "DESKTOP_CAPTURE"] as const;

/**
 * Gives the props that a button spreads to have its clicks logged; "gengDuo" is logged under
 * "empty-preview__gengDuo".
 */
const log = (id: string, text: string) => clickLog("streaming")(`empty-preview__${id}`, id, text);

/** The room waits: the picture's own place, with the ways to fill it. */
export function EmptyPreviewSourceChooser() {
  const pictures = useRef<HTMLInputElement>(null);
  // A browser opens its file dialog for a click on the input even though that input is hidden, so
  // the ref stands in for a visible field. The other kinds need no file list and go straight to
  // createSourceByType.
  const choose = (type: SourceType) => {
    if (type === SourceType.IMAGE) pictures.current?.click();
    else void createSourceByType(type);
  };
  return (
    <div className={css.empty} data-over-preview>
      <img src={room} alt="" />
      <div className={css.chooser} data-once>
        <button
          type="button"
          className={css.first}
          onClick={openCreateSourceWindow}
          {...log("qingTianJiaZhiBoHuaMianYuanSu", "请添加直播画面元素")}
        >
          <PlusIcon size={28} weight="bold" />
          请添加直播画面元素
        </button>
        {first.map((kind) => {
          // The same key indexes the enum and the table of kinds, so a new entry in the list above
          // must exist in both, and its type needs a sign.
          const type = SourceType[kind];
          const { name, log: id } = sourceKinds[kind].offered;
          const Sign = sourceSigns[type];
          return (
            <button key={id} type="button" onClick={() => choose(type)} {...log(id, name)}>
              <Sign size={26} />
              {name}
            </button>
          );
        })}
        <button type="button" onClick={openCreateSourceWindow} {...log("gengDuo", "更多")}>
          <DotsThreeCircleIcon size={26} />
          更多
        </button>
      </div>
      <input
        ref={pictures}
        type="file"
        id="hidden-input-file-0"
        accept={IMAGE_ACCEPT}
        multiple
        hidden
        onChange={({ currentTarget }) => {
          // Copied into an array before the reset below, because clearing the input's value also
          // empties its live file list.
          const files = Array.from(currentTarget.files ?? []);
          currentTarget.value = ""; // the same picture can be chosen again
          // A change without files is not logged; it still runs on with an empty list.
          if (files.length > 0) rendererLogger.info("View_FuncUse_CreateSource_Type_0");
          void localFilesOf(files).then((found) => addMultipleImageSources(found));
        }}
      />
    </div>
  );
}
