import { Select } from "@mantine/core";
import { CursorClickIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { isSameString } from "#common/text.ts";
import {
  flatTransform,
  type Place,
  valueAt,
  withValue,
} from "#pages/transformEditor/transformValues.ts";
import type { TransformInfo } from "#platform/media/client/preview/transformInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Hint } from "#renderer/ui/Hint.tsx";
import { NumberField } from "#renderer/ui/NumberField.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { transformEditor } from "#windows/transformEditor.ts";

import css from "#pages/transformEditor/TransformEditor.module.css";

const workbench = workbenchOf(transformEditor);
const logged = clickLog("transform-editor");

interface Edited {
  readonly sourceId: string;
  readonly info: TransformInfo;
}

/** Place, size and crop of the selected source as numbers. Follows the preview, which follows it. */
export function TransformEditor() {
  const [edited, setEdited] = useState<Edited>();
  useEffect(() => {
    const show = (told: {
      sourceId?: string | undefined;
      transformInfo?: TransformInfo | undefined;
    }) =>
      setEdited(
        told.sourceId && told.transformInfo
          ? { sourceId: told.sourceId, info: told.transformInfo }
          : undefined,
      );
    void workbench.opened.then(show);
    return workbench.on({ [IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM]: show });
  }, []);
  if (!edited)
    return (
      <WindowFrame title="编辑变换">
        <Empty sign={CursorClickIcon}>请选中一个元素</Empty>
      </WindowFrame>
    );

  const { info } = edited;
  /** `isChoice`: the engine finds a new place or size for it. */
  const change = (place: Place, value: number, isChoice = false) => {
    const next = withValue(info, place, value);
    rendererLogger.info("[TransformEditor]updateForm", JSON.stringify(next));
    setEdited({ ...edited, info: next });
    workbench.say(IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM, {
      sourceId: edited.sourceId,
      transformInfo: JSON.stringify(flatTransform(next)),
      ...(isChoice && { needUpdate: true }),
    });
  };
  const figure = (place: Place, caption?: string) => {
    const { value, enable_setting } = valueAt(info, place);
    const isTurn = place[0] === "旋转";
    const most = isTurn ? 360 : 10_000;
    return (
      <NumberField
        className="grow"
        classNames={{ section: css.caption ?? "", input: css.figure ?? "" }}
        aria-label={[place[0], caption].filter(Boolean).join(" ")}
        leftSection={caption}
        leftSectionWidth={caption ? 32 : 0}
        disabled={!isSameString(enable_setting, true)}
        min={-most}
        max={most}
        step={isTurn ? 0.1 : 1}
        // a picture without a size could not be seen
        {...(!place[0].endsWith("大小") && { empty: 0 })}
        value={rounded(Number(value) || 0)}
        onChange={(typed) => change(place, rounded(typed))}
        {...logged("line_106", "line_106")}
      />
    );
  };
  const choice = (name: "对齐点" | "边框类型" | "边框内对齐方式") => {
    const { value, enable_setting, combo_list } = info[name];
    return (
      <Select
        className="grow"
        aria-label={name}
        allowDeselect={false}
        disabled={!isSameString(enable_setting, true)}
        maxDropdownHeight={200}
        data={combo_list.map((label, index) => ({ value: String(index), label }))}
        value={String(value)}
        onChange={(chosen) => {
          if (chosen !== null) change([name], Number(chosen), true);
        }}
        {...logged("app__single-item")}
      />
    );
  };
  return (
    <WindowFrame title="编辑变换" rootClassName="transform-editor">
      <main className={css.body}>
        <Row label="位置" tip="元素对齐点与画面左上角的距离">
          {figure(["位置", "x"], "X")}
          {figure(["位置", "y"], "Y")}
        </Row>
        <Row label="旋转">
          {figure(["旋转"])}
          <span className="grow" />
        </Row>
        <Row label="大小">
          {figure(["大小", "width"], "宽")}
          {figure(["大小", "height"], "高")}
        </Row>
        <Row label="对齐点" tip="选择元素用哪个点去对齐预览画面的左上角">
          {choice("对齐点")}
        </Row>
        <hr />
        <Row label="边框类型">{choice("边框类型")}</Row>
        <Row label="边框内对齐方式">{choice("边框内对齐方式")}</Row>
        <Row label="边框大小">
          {figure(["边框大小", "width"], "宽")}
          {figure(["边框大小", "height"], "高")}
        </Row>
        <hr />
        <Row label="裁剪">
          {(["左", "右", "上", "下"] as const).map((side) => (
            <span key={side} className="grow">
              {figure(["裁剪", side], side)}
            </span>
          ))}
        </Row>
      </main>
    </WindowFrame>
  );
}

const rounded = (number: number) => Math.round(10 * number) / 10;

function Row({ label, tip, children }: { label: string; tip?: string; children: ReactNode }) {
  return (
    <div className={css.row}>
      <span className="label">
        {label}
        <Hint>{tip}</Hint>
      </span>
      {children}
    </div>
  );
}
