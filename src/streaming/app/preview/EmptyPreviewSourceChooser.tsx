/*
 * Shows the buttons for a first source while the preview is empty. A click takes one of three
 * ways: the first and last buttons open the create-source window, the picture button opens a
 * hidden file input, and the other kinds go straight to createSourceByType. Chosen pictures pass
 * through localFilesOf before they are added to the streaming store.
 */
import {
  AppWindowIcon,
  DotsThreeCircleIcon,
  FilmStripIcon,
  type Icon,
  ImageIcon,
  MonitorIcon,
  PlusIcon,
  VideoCameraIcon,
} from "@phosphor-icons/react";
import { useRef } from "react";

import { IMAGE_ACCEPT } from "#common/mediaExtensions.ts";
import { SourceType } from "#common/sourceType.ts";
import { localFilesOf } from "#streaming/app/preview/droppedFiles.ts";
import room from "#streaming/app/preview/room.svg";
import { useStore } from "#streaming/app/rootStore.tsx";
import {
  addMultipleImageSources,
  openCreateSourceWindow,
} from "#streaming/direction/addSources.ts";
import { createSourceByType } from "#streaming/direction/createSource.ts";

import css from "#streaming/app/preview/Preview.module.css";

/**
 * The order here is the order of the buttons. The name is also the React key, so two rows must not
 * share one.
 */
const kinds: readonly [name: string, icon: Icon, type: SourceType][] = [
  ["摄像头", VideoCameraIcon, SourceType.CAMERA],
  ["图片", ImageIcon, SourceType.IMAGE],
  ["视频", FilmStripIcon, SourceType.MEDIA],
  ["窗口共享", AppWindowIcon, SourceType.WINDOW_CAPTURE],
  ["桌面共享", MonitorIcon, SourceType.DESKTOP_CAPTURE],
];

/** The room waits: the picture's own place, with the ways to fill it. */
export function EmptyPreviewSourceChooser() {
  const { streaming } = useStore();
  const pictures = useRef<HTMLInputElement>(null);
  const choose = (type: SourceType) => {
    // The click is passed on to the hidden input, so pictures are added in its onChange and not
    // here.
    if (type === SourceType.IMAGE) pictures.current?.click();
    else void createSourceByType(type);
  };
  // The data-over-preview mark is what followPreviewMouse looks for: a press inside this element
  // is not taken as a press on the preview, so the buttons keep their clicks.
  return (
    <div className={css.empty} data-over-preview>
      <img src={room} alt="" />
      <div className={css.chooser}>
        <button type="button" className={css.first} onClick={openCreateSourceWindow}>
          <PlusIcon size={28} weight="bold" />
          请添加直播画面元素
        </button>
        {kinds.map(([name, Sign, type]) => (
          <button key={name} type="button" onClick={() => choose(type)}>
            <Sign size={26} />
            {name}
          </button>
        ))}
        <button type="button" onClick={openCreateSourceWindow}>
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
          // Copied into an array before the reset below, because clearing the value also empties
          // the input's selection.
          const files = Array.from(currentTarget.files ?? []);
          currentTarget.value = ""; // the same picture can be chosen again
          void localFilesOf(files).then((found) => addMultipleImageSources(streaming, found));
        }}
      />
    </div>
  );
}
