import { Button, Menu } from "@mantine/core";
import { PlusIcon, SwapIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useState } from "react";

import { INVISIBLE_SOURCE_MARK } from "#common/specialSources.ts";
import type { Scene } from "#engine/models/scene.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Section } from "#renderer/ui/Section.tsx";
import { useStore } from "#streaming/app/rootStore.tsx";
import { openCreateSourceWindow } from "#streaming/direction/addSources.ts";
import {
  addSceneWithAutoName,
  changeScene,
  clearScene,
  copyScene,
  removeScene,
  renameScene,
} from "#streaming/direction/scenes.ts";
import { SourceList } from "#streaming/direction/SourceList.tsx";

import css from "#streaming/direction/DirectorPanel.module.css";

/** Scenes as tabs, and the current one's layers from the front to the back. */
export const DirectorPanel = observer(function DirectorPanel({ height }: { height: number }) {
  const { streaming, dialog } = useStore();
  const { isInDirectorMode } = streaming;
  // the engine's scenes are not observable
  const engine = streaming.forceUpdateSymbol > 0 ? streaming.streamSdk : undefined;
  const current = engine?.getCurrentScene();
  const hasSources = current?.sources.some(({ name }) => !name.includes(INVISIBLE_SOURCE_MARK));

  const toggleMode = async () => {
    const answer = await dialog.doConfirm({
      title: "温馨提示",
      content: isInDirectorMode
        ? "切换为普通模式后，预览画面将直接同步至直播画面"
        : "导播模式下，预览画面的修改需要同步后才会出现在直播画面",
      showCancel: true,
      cancelText: "取消",
    });
    if (answer !== "confirm") return;
    if (isInDirectorMode) engine?.executeDirectorTransition({ duration: 0 });
    streaming.toggleDirectorMode();
    streaming.forceUpdate();
  };

  return (
    <Section
      height={height}
      title={isInDirectorMode ? "导播模式" : "普通模式"}
      actions={
        <Button
          size="xs"
          variant="subtle"
          color="gray"
          leftSection={<SwapIcon size={16} />}
          disabled={!engine}
          onClick={() => void toggleMode()}
        >
          {isInDirectorMode ? "普通" : "导播"}
        </Button>
      }
    >
      <div className={css.tabs} role="tablist">
        <div className={css.names}>
          {engine?.scenes.map((scene) => (
            <SceneTab key={scene.id} scene={scene} isCurrent={scene === current} />
          ))}
        </div>
        <div className="grow" />
        <IconButton icon={PlusIcon} label="添加场景" onClick={addSceneWithAutoName} />
      </div>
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
          disabled={!current}
          onClick={openCreateSourceWindow}
        >
          添加元素
        </Button>
        <Button
          variant="subtle"
          color="gray"
          disabled={!hasSources}
          onClick={() => current && void clearScene(current)}
        >
          清空
        </Button>
      </footer>
    </Section>
  );
});

const sceneEntries: readonly [text: string, act: (scene: Scene) => unknown, danger?: boolean][] = [
  ["复制", copyScene],
  ["重命名", renameScene],
  ["删除", removeScene, true],
];

function SceneTab({ scene, isCurrent }: { scene: Scene; isCurrent: boolean }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Menu opened={isOpen} onChange={setOpen} trigger="click" position="bottom-start">
      <Menu.Target>
        <button
          type="button"
          role="tab"
          aria-selected={isCurrent}
          data-active={isCurrent || undefined}
          title={scene.name}
          onClickCapture={(event) => {
            event.stopPropagation(); // the menu is for the other button
            changeScene(scene.name);
          }}
          onContextMenu={(event) => {
            event.preventDefault();
            setOpen(true);
          }}
        >
          {scene.name}
        </button>
      </Menu.Target>
      <Menu.Dropdown>
        {sceneEntries.map(([text, act, danger]) => (
          <Menu.Item key={text} {...(danger && { color: "red" })} onClick={() => act(scene)}>
            {text}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}
