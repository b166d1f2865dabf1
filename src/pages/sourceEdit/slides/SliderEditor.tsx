import { Button, HoverCard, Popover } from "@mantine/core";
import { useThrottledCallback } from "@mantine/hooks";
import { QuestionIcon } from "@phosphor-icons/react";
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
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { FormRows } from "#renderer/ui/FormRow.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { SortableTree } from "#renderer/ui/SortableTree.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#pages/sourceEdit/slides/slides.module.css";

const TIMING = ["slide_mode", "transition", "slide_time", "transition_speed", "loop"];
const MOVE_EVERY = 500;

/** The pictures or videos of a slide show in their order, and how they follow each other. */
export const SliderEditor = observer(function SliderEditor() {
  const { page, properties, settings, updateForm } = useSourceEdit();
  const kind = slideFileKind(page.sourceType);
  const [selected, setSelected] = useState(-1);
  useEffect(() => componentTracker(kind.tracker).sendPV(), [kind]);

  const copies = tempFileStore.get<Record<string, string>>(StoreKey.LOCAL_COPY_FILES) ?? {};
  const files = ownFiles(settings[kind.key], appInfo.tempFolder, copies);
  const send = (next: readonly string[], nextSelected = selected) => {
    reportCostReduction({ mainType: "make", subType: "vlcVideoSource", extraInfo: "1" });
    setSelected(nextSelected);
    updateForm({ [kind.key]: next.map((value) => ({ value })) });
  };
  const choose = async (index: number, chosen: readonly File[]) => {
    if (chosen.length === 0) return;
    const next = withFiles(files, index, await Promise.all(chosen.map(pathOf)));
    if (next.length > MOST_SLIDES) toast.error(`最多支持${MOST_SLIDES}个${kind.name}`);
    else send(next);
  };
  const move = useThrottledCallback((to: number) => {
    if (to >= 0 && to < files.length) send(movedFile(files, selected, to), to);
  }, MOVE_EVERY);
  const isSelected = selected >= 0 && selected < files.length;

  if (!properties.some(({ name }) => name === kind.key)) return null;
  return (
    <FormRows labelWidth={128}>
      <div className={css.head}>
        <b>
          {kind.name}文件({files.length}/{MOST_SLIDES})
        </b>
        {kind.key === "files" && <Advice />}
        <span className="label cut">
          支持{kind.accept.replaceAll(", ", "/")}格式{kind.name}，每个幻灯片最多添加{MOST_SLIDES}个
          {kind.name}
        </span>
      </div>
      <div className={css.files}>
        <div className={css.list} {...logged("SliderEditor__files-container")}>
          <SortableTree
            rows={files.map((path, index) => ({ id: String(index), path }))}
            openIds={[]}
            onDrop={(id, place) => {
              const to = indexAfterDrop(Number(id), place);
              if (to !== Number(id)) send(movedFile(files, Number(id), to), to);
            }}
          >
            {({ id, path }) => (
              <HoverCard disabled={kind.key !== "files"} openDelay={400} position="right" withArrow>
                <HoverCard.Target>
                  <button
                    type="button"
                    className={css.file}
                    data-selected={Number(id) === selected || undefined}
                    onClick={() => setSelected(Number(id))}
                    {...(kind.key !== "files" && { title: path })}
                  >
                    {path.split(/[\\/]/).at(-1)}
                  </button>
                </HoverCard.Target>
                <HoverCard.Dropdown>
                  <img className={css.picture} src={fileAddress(path)} alt="" />
                </HoverCard.Dropdown>
              </HoverCard>
            )}
          </SortableTree>
        </div>
        <div className={css.actions}>
          <Choose
            text={`添加${kind.name}`}
            accept={kind.accept}
            disabled={files.length >= MOST_SLIDES}
            onChoose={(chosen) => void choose(files.length, chosen)}
            labels={logged("SliderEditor__tianJia", "tianJia", "添加")}
          />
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
            onClick={() => send(files.toSpliced(selected, 1), Math.min(files.length - 2, selected))}
            {...logged("SliderEditor__shanChu", "shanChu", "删除")}
          >
            删除{kind.name}
          </Button>
        </div>
      </div>
      {properties
        .filter(({ name }) => TIMING.includes(name))
        .map((property) => (
          <SettingRow key={property.name} property={property} />
        ))}
    </FormRows>
  );
});

function Advice() {
  return (
    <Popover withArrow>
      <Popover.Target>
        <IconButton icon={QuestionIcon} label="说明" />
      </Popover.Target>
      <Popover.Dropdown>
        1.图片按照上传顺序排序
        <br />
        2.图像素材边框尺寸根据所有图片尺寸计算得出，可手动调整
      </Popover.Dropdown>
    </Popover>
  );
}

function Choose(props: {
  text: string;
  accept: string;
  disabled: boolean;
  onChoose(files: readonly File[]): void;
  labels: object;
}) {
  return (
    <FileChooser multiple accept={props.accept} onChange={props.onChoose}>
      {(button) => (
        <Button size="xs" disabled={props.disabled} {...button} {...props.labels}>
          {props.text}
        </Button>
      )}
    </FileChooser>
  );
}
