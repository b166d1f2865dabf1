/*
 * Edits the ordered file list of a picture or video slide show, together with its timing settings.
 * The list is not kept here: it is derived from the store's settings at each render, and adding,
 * replacing, moving and deleting all build a new array and pass it to send. Send writes the whole
 * list back under the key of the kind, so the next render shows the result. Only the selection and
 * the file under the pointer are local state, and since the selection is an index, each change of
 * order must say where it goes.
 */
import { Button } from "@mantine/core";
import { useThrottledCallback } from "@mantine/hooks";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { StoreKey } from "#common/storeKey.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { SettingRow } from "#pages/sourceEdit/settings/SettingRow.tsx";
import {
  indexAfterDrop,
  MOST_SLIDES,
  movedFile,
  ownFiles,
  slideFileKind,
  withFiles,
} from "#pages/sourceEdit/slides/slideFiles.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { fileAddress } from "#platform/desktop/page/fileAddress.ts";
import { pathOf } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { tempFileStore } from "#renderer/base/stores.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { FormRows } from "#renderer/ui/FormRow.tsx";
import { Hint } from "#renderer/ui/Hint.tsx";
import { SortableTree } from "#renderer/ui/SortableTree.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#pages/sourceEdit/slides/slides.module.css";

/**
 * Picks which properties get a row below the files; their order on screen is the engine's, not
 * this one.
 */
const TIMING = ["slide_mode", "transition", "slide_time", "transition_speed", "loop"];
/**
 * In milliseconds, between two moves by the buttons.
 */
const MOVE_EVERY = 500;
const ADVICE = "1.图片按照上传顺序排序\n2.图像素材边框尺寸根据所有图片尺寸计算得出，可手动调整";

/** The pictures or videos of a slide show in their order, and how they follow each other. */
export const SliderEditor = observer(function SliderEditor() {
  const { page, properties, settings, updateForm } = useSourceEdit();
  const kind = slideFileKind(page.sourceType);
  const [selected, setSelected] = useState(-1);
  /** The file under the pointer. */
  const [pointed, setPointed] = useState<string>();
  // The kinds are constants of their module, so a new render does not report the view again; a
  // change of kind does.
  useEffect(() => componentTracker(kind.tracker).sendPV(), [kind]);

  const copies = tempFileStore.get(StoreKey.LOCAL_COPY_FILES) ?? {};
  // A fitted copy is shown under the host's own path, and that path is also what goes back out
  // with the next change.
  const files = ownFiles(settings[kind.key], appInfo.tempFolder, copies);
  // Wraps each path as an entry with a value, the form that ownFiles reads. Without a second
  // argument the selection stays at its index.
  const send = (next: readonly string[], nextSelected = selected) => {
    reportCostReduction({ mainType: "make", subType: "vlcVideoSource", extraInfo: "1" });
    setSelected(nextSelected);
    updateForm({ [kind.key]: next.map((value) => ({ value })) });
  };
  // Serves both buttons: an index equal to the length appends, a smaller one replaces that file by
  // all the chosen ones. With 60 files, replacing one by two would make 61, so the whole choice is
  // refused and the list stays as it was.
  const choose = async (index: number, chosen: readonly File[]) => {
    if (chosen.length === 0) return;
    // Promise.all keeps the order in which the files were chosen, whichever path is found first.
    const next = withFiles(files, index, await Promise.all(chosen.map(pathOf)));
    if (next.length > MOST_SLIDES) toast.error(`最多支持${MOST_SLIDES}个${kind.name}`);
    else send(next);
  };
  // The target is checked because toSpliced counts a negative index from the end: a move to -1
  // would put the file before the last one instead of leaving it in place.
  const move = useThrottledCallback((to: number) => {
    if (to >= 0 && to < files.length) send(movedFile(files, selected, to), to);
  }, MOVE_EVERY);
  // The list can get shorter through an update from the workbench while the index stays, so the
  // upper bound is checked too.
  const isSelected = selected >= 0 && selected < files.length;
  // The file under the pointer comes before the selected one. With nothing selected, files[-1] is
  // undefined and the first file is shown.
  const shown = pointed ?? files[selected] ?? files[0];

  // Stands below the hooks, which must run in the same order at each render. Until the engine has
  // told of the list property, nothing is drawn.
  if (!properties.some(({ name }) => name === kind.key)) return null;
  const formats = `支持${kind.accept.replaceAll(", ", "/")}格式${kind.name}，每个幻灯片最多添加${MOST_SLIDES}个${kind.name}`;
  const add = (
    <Choose
      text={`添加${kind.name}`}
      accept={kind.accept}
      disabled={files.length >= MOST_SLIDES}
      isNext={files.length === 0}
      onChoose={(chosen) => void choose(files.length, chosen)}
      labels={logged("SliderEditor__tianJia", "tianJia", "添加")}
    />
  );
  return (
    <FormRows labelWidth={128}>
      <div className={css.head}>
        <b>
          {kind.name}文件({files.length}/{MOST_SLIDES})
          <Hint>{kind.key === "files" ? ADVICE : undefined}</Hint>
        </b>
        {files.length > 0 && <span className="label cut">{formats}</span>}
      </div>
      {files.length === 0 ? (
        <div className={css.files}>
          <div className={css.lead}>
            <img src={kind.drawing} alt="" />
          </div>
          <div className={css.start}>
            <p>{formats}</p>
            {add}
          </div>
        </div>
      ) : (
        <div className={css.files}>
          <div className={css.lead}>
            <Lead key={shown} path={shown} isFilm={kind.key === "playlist"} />
          </div>
          <div className={css.list} {...logged("SliderEditor__files-container")}>
            <SortableTree
              rows={files.map((path, index) => ({ id: String(index), path }))}
              openIds={[]}
              onDrop={(id, place) => {
                // Row ids are indexes as text. Dragging row 0 below row 2 gives 2, and the
                // selection follows the file there; a drop that changes nothing is not sent.
                const to = indexAfterDrop(Number(id), place);
                if (to !== Number(id)) send(movedFile(files, Number(id), to), to);
              }}
            >
              {({ id, path }) => (
                <button
                  type="button"
                  className={css.file}
                  data-selected={Number(id) === selected || undefined}
                  onClick={() => setSelected(Number(id))}
                  onPointerEnter={() => setPointed(path)}
                  onPointerLeave={() => setPointed(undefined)}
                >
                  <Cut>{path.split(/[\\/]/).at(-1) ?? ""}</Cut>
                </button>
              )}
            </SortableTree>
          </div>
          <div className={css.actions}>
            {add}
            <Choose
              text={`替换${kind.name}`}
              accept={kind.accept}
              disabled={!isSelected}
              onChoose={(chosen) => void choose(selected, chosen)}
              labels={logged("SliderEditor__tiHuan", "tiHuan", "替换")}
            />
            <Button
              size="xs"
              disabled={!isSelected || selected === 0}
              onClick={() => move(selected - 1)}
              {...logged("SliderEditor__shangYiYiWei", "shangYiYiWei", "上移一位")}
            >
              上移一位
            </Button>
            <Button
              size="xs"
              disabled={!isSelected || selected === files.length - 1}
              onClick={() => move(selected + 1)}
              {...logged("SliderEditor__xiaYiYiWei", "xiaYiYiWei", "下移一位")}
            >
              下移一位
            </Button>
            <Button
              size="xs"
              variant="light"
              color="red"
              disabled={!isSelected}
              onClick={() =>
                send(files.toSpliced(selected, 1), Math.min(files.length - 2, selected))
              }
              {...logged("SliderEditor__shanChu", "shanChu", "删除")}
            >
              删除{kind.name}
            </Button>
          </div>
        </div>
      )}
      {properties
        .filter(({ name }) => TIMING.includes(name))
        .map((property) => (
          <SettingRow key={property.name} property={property} />
        ))}
    </FormRows>
  );
});

/** One of the files, large. */
function Lead({ path = "", isFilm }: { path: string | undefined; isFilm: boolean }) {
  const address = fileAddress(path);
  // films often begin black
  return isFilm ? (
    <video src={`${address}#t=1`} muted preload="metadata" />
  ) : (
    <img src={address} alt="" />
  );
}

/**
 * A button that opens the file chooser. The caller decides whether the chosen files are added or
 * replace one.
 */
function Choose(props: {
  text: string;
  accept: string;
  disabled: boolean;
  /** There is nothing else to do yet. */
  isNext?: boolean;
  /**
   * May be given no files at all; the editor's choose ignores that.
   */
  onChoose(files: readonly File[]): void;
  labels: object;
}) {
  // Later props win: what the chooser gives its button overrides the size, variant and disabled
  // state set before it, and the labels come last.
  return (
    <FileChooser multiple accept={props.accept} onChange={props.onChoose}>
      {(button) => (
        <Button
          {...(props.isNext ? { variant: "filled" } : { size: "xs" })}
          disabled={props.disabled}
          {...button}
          {...props.labels}
        >
          {props.text}
        </Button>
      )}
    </FileChooser>
  );
}
