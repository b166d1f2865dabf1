import { Button, Group, Menu, Popover, SegmentedControl, Text } from "@mantine/core";
import { PlusIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useRef, useState } from "react";

import { ShortcutActionId } from "#common/shortcuts.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { DIRECTOR_CONTAINER_ID } from "#renderer/base/elementIds.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Section } from "#renderer/ui/Section.tsx";
import { Tip } from "#renderer/ui/Tip.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import {
  CloudSceneDialogs,
  CloudScenesButton,
} from "#streaming/direction/cloudScenes/CloudScenes.tsx";
import { SourceList } from "#streaming/direction/layers/SourceList.tsx";
import { MissingFilesDialog } from "#streaming/direction/localFiles/MissingFilesDialog.tsx";
import { openCreateSourceWindow } from "#streaming/direction/newSources/addSources.ts";
import { followDirection, switchDirectorMode } from "#streaming/direction/scenes/directorMode.ts";
import {
  addSceneWithAutoName,
  changeScene,
  clearScene,
  copyScene,
  isOnAir,
  mayEditScenes,
  projectScene,
  removeScene,
  renameScene,
} from "#streaming/direction/scenes/scenes.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { keyOf } from "#streaming/state/boundKeys.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { streamSynchronStore } from "#streaming/state/streamSynchronStore.ts";
import { streamWords } from "#streaming/state/streamWords.ts";

import css from "#streaming/direction/DirectorPanel.module.css";

/** Scenes as tabs, and the current one's layers from the front to the back. */
export const DirectorPanel = observer(function DirectorPanel({ height }: { height: number }) {
  const { streaming } = useStore();
  const { isInDirectorMode } = streaming;
  const streamSdk = startedEngine();
  const current = streamSdk.getCurrentScene();
  const mayEdit = mayEditScenes();
  const hasSources = current?.sources.some(
    ({ name, type }) => !name.includes(INVISIBLE_SOURCE_MARK) || type === SourceType.LYRIC_HELPER,
  );

  useEffect(() => {
    followDirection(streamSdk);
  }, [streamSdk]);

  return (
    <Section
      id={DIRECTOR_CONTAINER_ID}
      guideTarget="director-panel"
      height={height}
      title={
        <SegmentedControl
          fullWidth
          aria-label="模式"
          data={["普通模式", "导播模式"]}
          value={isInDirectorMode ? "导播模式" : "普通模式"}
          onChange={() => void switchDirectorMode()}
        />
      }
    >
      <p className={`label ${css.says}`}>
        {isInDirectorMode ? "改动先预览，同步后才播出" : "改动马上播出"}
      </p>
      <div className={css.tabs} role="tablist">
        <div
          className={css.names}
          onWheel={({ currentTarget, deltaY }) => {
            currentTarget.scrollLeft += deltaY; // more scenes than there is room for
          }}
        >
          {streamSdk.scenes.map((scene, index) => (
            <SceneTab
              key={scene.id}
              scene={scene}
              action={sceneActions[index]}
              isCurrent={scene === current}
            />
          ))}
        </div>
        <CloudScenesButton />
        {mayEdit && (
          <IconButton
            icon={PlusIcon}
            data-once
            label="添加场景"
            onClick={() => void addSceneWithAutoName()}
          />
        )}
      </div>
      <CloudSceneDialogs />
      <MissingFilesDialog />
      <div className={css.list}>
        {current && hasSources ? (
          <SourceList key={current.id} scene={current} />
        ) : (
          <div className={css.ghosts} />
        )}
      </div>
      <footer className={css.foot}>
        <Button
          className="grow"
          leftSection={<PlusIcon size={16} weight="bold" />}
          disabled={!current || !mayEdit}
          onClick={openCreateSourceWindow}
        >
          添加元素
        </Button>
        <ClearButton disabled={!hasSources || !mayEdit} scene={current} />
      </footer>
    </Section>
  );
});

const sceneEntries: readonly [text: string, act: (scene: Scene) => unknown][] = [
  ["复制场景", copyScene],
  ["场景投屏", projectScene],
  ["重命名", renameScene],
];

function upload({ name }: Scene): void {
  if (streamSynchronStore.checkIsStreaming()) toast.error("推流过程中无法操作，请停止推流后重试");
  else streamSynchronStore.changeUploadDialog(true, name);
}

/** Behind them there are scenes without a key. */
const sceneActions = ([1, 2, 3, 4, 5, 6, 7, 8, 9] as const).map((number) => ({
  number,
  id: ShortcutActionId[`selectScene${number}`],
}));

const SceneTab = observer(function SceneTab({
  scene,
  action,
  isCurrent,
}: {
  scene: Scene;
  /** What shows it from the keyboard. */
  action: (typeof sceneActions)[number] | undefined;
  isCurrent: boolean;
}) {
  const [isOpen, setOpen] = useState(false);
  const tab = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const { current: own } = tab;
    if (!isCurrent || !own?.parentElement) return undefined;
    const show = () => own.scrollIntoView({ block: "nearest", inline: "center" });
    const sizes = new ResizeObserver(show); // a button beside them comes and goes, a name grows
    sizes.observe(own);
    sizes.observe(own.parentElement);
    return () => sizes.disconnect();
  }, [isCurrent]);
  return (
    <Menu
      opened={isOpen && mayEditScenes()} // a punishment may begin while it is open
      onChange={setOpen}
      trigger="click"
      position="bottom-start"
    >
      <Menu.Target>
        <button
          ref={tab}
          type="button"
          role="tab"
          aria-selected={isCurrent}
          data-number={action?.number}
          onClickCapture={(event) => {
            event.stopPropagation(); // the menu is for the other button
            if (mayEditScenes()) changeScene(scene.name);
          }}
          onContextMenu={(event) => {
            event.preventDefault();
            setOpen(mayEditScenes());
          }}
        >
          <Tip
            position="bottom"
            label={`${scene.name}\u2003${action ? keyOf(action.id) : ""}`}
            multiline
            maw={420}
          >
            <span className="cut">{scene.name}</span>
          </Tip>
        </button>
      </Menu.Target>
      <Menu.Dropdown>
        {sceneEntries.map(([text, act]) => (
          <Menu.Item key={text} onClick={() => act(scene)}>
            {text}
          </Menu.Item>
        ))}
        {streamSynchronStore.enableSyncScene && (
          <Menu.Item onClick={() => upload(scene)}>上传场景</Menu.Item>
        )}
        <Menu.Divider />
        <Menu.Item color="red" onClick={() => removeScene(scene)}>
          删除
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
});

const ClearButton = observer(function ClearButton(props: {
  scene: Scene | undefined;
  disabled: boolean;
}) {
  const { scene, disabled } = props;
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover opened={isOpen} onChange={setOpen} position="top-end" withArrow trapFocus>
      <Popover.Target>
        <Button variant="subtle" color="gray" disabled={disabled} onClick={() => setOpen(true)}>
          清空
        </Button>
      </Popover.Target>
      <Popover.Dropdown>
        <Text>确定清空场景内容么？</Text>
        {scene && isOnAir(scene) && (
          <Text c="var(--warn)" mt={4}>
            当前正在直播中，清空后{streamWords().viewers}将立即看到空白画面
          </Text>
        )}
        <Group justify="flex-end" gap={8} mt="sm">
          <Button size="xs" onClick={() => setOpen(false)}>
            取消
          </Button>
          <Button
            size="xs"
            color="red"
            variant="light"
            onClick={() => {
              setOpen(false);
              if (scene) clearScene(scene);
            }}
          >
            清空
          </Button>
        </Group>
      </Popover.Dropdown>
    </Popover>
  );
});
