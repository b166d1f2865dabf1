import {
  AppWindowIcon,
  CaretDownIcon,
  CaretRightIcon,
  DotsThreeIcon,
  EyeIcon,
  EyeSlashIcon,
  FilmStripIcon,
  type Icon,
  ImageIcon,
  LockOpenIcon,
  LockSimpleIcon,
  MonitorIcon,
  SlideshowIcon,
  TextTIcon,
  TimerIcon,
  VideoCameraIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { type MouseEvent, useState } from "react";

import { RightPressTarget } from "#common/rightPressTarget.ts";
import { SourceMenuAction } from "#common/sourceMenuAction.ts";
import { SourceType } from "#common/sourceType.ts";
import { INVISIBLE_SOURCE_MARK } from "#common/specialSources.ts";
import type { Scene } from "#engine/models/scene.ts";
import type { Source } from "#engine/models/source.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { type RowState, SortableTree, type TreeRow } from "#renderer/ui/SortableTree.tsx";
import { ContextMenu } from "#streaming/app/preview/ContextMenu.tsx";
import type { OpenMenu } from "#streaming/app/preview/previewMouse.ts";
import { useStore } from "#streaming/app/rootStore.tsx";
import { directorStore } from "#streaming/direction/directorStore.ts";
import { openSourceEditWindow } from "#streaming/direction/editWindows.ts";
import { handleSourceMenuAction, withoutProjections } from "#streaming/direction/menuActions.tsx";
import { moveSource } from "#streaming/direction/moveSource.ts";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";

import css from "#streaming/direction/DirectorPanel.module.css";

const signs: Partial<Record<SourceType, Icon>> = {
  [SourceType.CAMERA]: VideoCameraIcon,
  [SourceType.MOBILE_CAMERA]: VideoCameraIcon,
  [SourceType.DECKLINK]: VideoCameraIcon,
  [SourceType.MEDIA]: FilmStripIcon,
  [SourceType.VLC_VIDEO]: SlideshowIcon,
  [SourceType.SLIDERSHOW]: SlideshowIcon,
  [SourceType.WINDOW_CAPTURE]: AppWindowIcon,
  [SourceType.GAME_CAPTURE]: AppWindowIcon,
  [SourceType.DESKTOP_CAPTURE]: MonitorIcon,
  [SourceType.TEXT]: TextTIcon,
  [SourceType.TIMER]: TimerIcon,
};

interface SourceRow extends TreeRow {
  source: Source;
}

const rowsOf = (sources: readonly Source[]): SourceRow[] =>
  sources
    .filter(({ name }) => !name.includes(INVISIBLE_SOURCE_MARK))
    .map((source) => ({
      id: source.id,
      source,
      ...(source.type === SourceType.GROUP && { children: rowsOf(source.childSource) }),
    }));

/** The layers of a scene, the front one first; dragged into another order, the picture follows. */
export const SourceList = observer(function SourceList({ scene }: { scene: Scene }) {
  const { streaming } = useStore();
  const [menu, setMenu] = useState<OpenMenu & { source: Source }>();
  // the engine's sources are not observable
  const rows = streaming.forceUpdateSymbol > 0 ? rowsOf(scene.sources) : [];

  const select = (source: Source, event: MouseEvent) => {
    for (const other of scene.getSourceListFlat(true))
      if (other !== source && !event.ctrlKey) other.setSelected(false);
    source.setSelected(true);
    streaming.updateSelectedSource();
  };
  const openMenu = (source: Source, event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    select(source, event);
    const { SOURCE_RIGHT_PRESS } = RightPressTarget;
    const given = streaming.displayPreview?.onMouseRightDown(
      event,
      SOURCE_RIGHT_PRESS,
      source.uuid,
    );
    const isText = source.type === SourceType.TEXT;
    const entries = withoutProjections(given ?? [], true).filter(
      ({ type }) =>
        !isText || (type !== SourceMenuAction.FILTER && type !== SourceMenuAction.SCALE_FILTERING),
    );
    if (entries.length > 0) setMenu({ x: event.clientX, y: event.clientY, entries, source });
  };

  return (
    <>
      <SortableTree rows={rows} openIds={directorStore.openList} onDrop={moveSource}>
        {({ source }, state) => (
          <Row source={source} state={state} onSelect={select} onMenu={openMenu} />
        )}
      </SortableTree>
      <ContextMenu
        menu={menu}
        parted={[SourceMenuAction.TRANSFORM, SourceMenuAction.DELETE]}
        dangerous={[SourceMenuAction.DELETE, SourceMenuAction.DELETE_GROUP]}
        onChoose={(main, sub) => menu && void handleSourceMenuAction(menu.source, { main, sub })}
        onClose={() => setMenu(undefined)}
      />
    </>
  );
});

function Row(props: {
  source: Source;
  state: RowState;
  onSelect(source: Source, event: MouseEvent): void;
  onMenu(source: Source, event: MouseEvent): void;
}) {
  const { source, state, onSelect, onMenu } = props;
  const { streaming } = useStore();
  const { visible, locked, selected } = source;
  const isMissing = source.getIsMissingFile();
  const Fold = state.isOpen ? CaretDownIcon : CaretRightIcon;
  const Sign = (source.type !== undefined && signs[source.type]) || ImageIcon;
  const change = (act: () => void) => (event: MouseEvent) => {
    event.stopPropagation();
    act();
    sendPureStreamScene();
    streaming.setVisibleSource();
  };
  const open = () => {
    if (!state.isGroup && !source.uneditable) openSourceEditWindow(source);
  };
  return (
    <div
      className={css.row}
      data-source={source.name}
      data-selected={selected || undefined}
      data-hidden={!visible || undefined}
      data-locked={locked || undefined}
      data-child={state.depth > 0 || undefined}
      onClick={(event) => onSelect(source, event)}
      onDoubleClick={open}
      onContextMenu={(event) => onMenu(source, event)}
    >
      {state.isGroup ? (
        <IconButton
          icon={Fold}
          label={state.isOpen ? "收起" : "展开"}
          onClick={(event) => {
            event.stopPropagation();
            directorStore.setOpenList(source.id);
          }}
        />
      ) : (
        <Sign size={18} />
      )}
      <span className="grow cut" title={source.name}>
        {source.name}
      </span>
      {isMissing && (
        <WarningIcon size={18} weight="fill" color="var(--warn)" aria-label="文件缺失" />
      )}
      {!state.isCopy && (
        <div className={css.actions}>
          <IconButton
            icon={visible ? EyeIcon : EyeSlashIcon}
            label={visible ? "隐藏" : "显示"}
            onClick={change(() => {
              rendererLogger.info(`View_FuncUse_SourceVisible_${!visible}`);
              source.setVisible(!visible);
            })}
          />
          <IconButton
            icon={locked ? LockSimpleIcon : LockOpenIcon}
            label={locked ? "解锁" : "锁定"}
            on={locked}
            onClick={change(() => source.setLocked(!locked))}
          />
          <IconButton
            icon={DotsThreeIcon}
            label="更多"
            onClick={(event) => onMenu(source, event)}
          />
        </div>
      )}
    </div>
  );
}
