import { Tooltip } from "@mantine/core";
import {
  CaretDownIcon,
  CaretRightIcon,
  DotsThreeIcon,
  EyeIcon,
  EyeSlashIcon,
  GearSixIcon,
  ImageIcon,
  LockOpenIcon,
  LockSimpleIcon,
  MusicNotesIcon,
  TrashIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { type MouseEvent, useEffect, useRef, useState } from "react";

import { RightPressTarget, SourceMenuAction } from "#common/sceneEditing.ts";
import { isSource, isHostSource } from "#common/sourceKinds.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { type RowState, SortableTree, type TreeRow } from "#renderer/ui/SortableTree.tsx";
import { openSourceEditWindow } from "#streaming/direction/editors/editWindows.ts";
import { ContextMenu, type OpenMenu } from "#streaming/direction/layers/ContextMenu.tsx";
import { lossOf, lossWords } from "#streaming/direction/layers/lostWindows.ts";
import { handleSourceMenuAction } from "#streaming/direction/layers/menuActions.tsx";
import { moveSource } from "#streaming/direction/layers/moveSource.ts";
import { tryRemoveSource } from "#streaming/direction/layers/removeSource.ts";
import { sourceSigns } from "#streaming/direction/layers/sourceSigns.ts";
import { useMissingFiles } from "#streaming/direction/localFiles/missingFiles.ts";
import { missingFileStore } from "#streaming/direction/localFiles/missingFileStore.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { directorStore } from "#streaming/state/directorStore.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";

import css from "#streaming/direction/DirectorPanel.module.css";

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

function choose(main: MenuEntry, sub: MenuEntry | undefined): void {
  const source = startedEngine().getSelectedSource();
  if (source) void handleSourceMenuAction(source, { main, sub });
}

/** The layers of a scene, the front one first; dragged into another order, the picture follows. */
export const SourceList = observer(function SourceList({ scene }: { scene: Scene }) {
  const { streaming } = useStore();
  const [menu, setMenu] = useState<OpenMenu>();
  useEffect(() => {
    if (!menu) return undefined;
    directorStore.setStopBoxEvent(true); // the next press only closes the menu
    return () => {
      directorStore.setStopBoxEvent(false);
    };
  }, [menu]);
  const rows = rowsOf(scene.sources);
  const missing = useMissingFiles();

  const select = (source: Source, isOneMore: boolean) => {
    for (const other of scene.getSourceListFlat(true))
      if (other !== source && !isOneMore) other.setSelected(false);
    source.setSelected(true);
  };
  const openMenu = (source: Source, event: MouseEvent) => {
    select(source, false);
    const { SOURCE_RIGHT_PRESS } = RightPressTarget;
    const given = streaming.displayPreview?.onMouseRightDown(
      event,
      SOURCE_RIGHT_PRESS,
      source.uuid,
    );
    const isText = source.type === SourceType.TEXT;
    const entries = (given ?? []).filter(
      ({ type }) =>
        !isText || (type !== SourceMenuAction.FILTER && type !== SourceMenuAction.SCALE_FILTERING),
    );
    if (entries.length > 0) setMenu({ x: event.clientX, y: event.clientY, entries });
  };
  const mayMove = violationStore.allows(ControlledPermission.SCENE_EDIT);

  return (
    <>
      <SortableTree
        rows={rows}
        openIds={directorStore.openList}
        disabled={!mayMove}
        onDrop={moveSource}
      >
        {({ source }, state) => (
          <Row
            source={source}
            state={state}
            isMissing={isSource(source.type, "file") && missing.has(source.uuid)}
            onSelect={select}
            onMenu={openMenu}
          />
        )}
      </SortableTree>
      <ContextMenu
        menu={menu}
        parted={[SourceMenuAction.TRANSFORM, SourceMenuAction.DELETE]}
        dangerous={[SourceMenuAction.DELETE, SourceMenuAction.DELETE_GROUP]}
        onChoose={choose}
        onClose={() => setMenu(undefined)}
      />
    </>
  );
});

const Row = observer(function Row(props: {
  source: Source;
  state: RowState;
  isMissing: boolean;
  onSelect(source: Source, isOneMore: boolean): void;
  onMenu(source: Source, event: MouseEvent): void;
}) {
  const { source, state, isMissing, onSelect, onMenu } = props;
  const { locked, filmShare } = source;
  const loss = isSource(source.type, "screen") ? lossOf(source.uuid) : undefined;
  const visible = source.visible && !source.isCleared;
  const isSelected = source.selected && !source.scene?.isInGroupSource(source.id)?.selected;
  const [isHovered, setHovered] = useState(false);
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // he may have taken it in the picture
    if (isSelected && !state.isCopy) row.current?.scrollIntoView({ block: "nearest" });
  }, [isSelected, state.isCopy]);
  const hasActions = !state.isCopy && (isHovered || isSelected || !visible || locked);
  const Fold = state.isOpen ? CaretDownIcon : CaretRightIcon;
  const isSigned = isHostSource(source.type) || source.type === SourceType.LYRIC_HELPER;
  const ownSign = isSigned ? sourceSigns[source.type] : ImageIcon;
  const Sign = source.goesAlong ? MusicNotesIcon : ownSign;
  return (
    <div
      ref={row}
      className={css.row}
      data-source={source.name}
      data-selected={isSelected || undefined}
      data-hidden={!visible || undefined}
      data-child={state.depth > 0 || undefined}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onPointerDown={(event) => {
        const isOnButton = (event.target as Element).closest("button") !== null;
        if (event.button === 0 && !isOnButton) onSelect(source, event.ctrlKey);
      }}
      onContextMenu={(event) => {
        event.preventDefault();
        onMenu(source, event);
      }}
    >
      {state.isGroup ? (
        <IconButton
          icon={Fold}
          label={state.isOpen ? "收起" : "展开"}
          onClick={() => directorStore.setOpenList(source.id)}
        />
      ) : (
        <Sign size={18} />
      )}
      <Cut className="grow">{source.name}</Cut>
      {filmShare !== undefined && (
        <Tooltip label="此视频需要转换格式，完成后自动播放">
          <span className="label">转换中 {Math.floor(filmShare * 100)}%</span>
        </Tooltip>
      )}
      {hasActions && (
        <div className={css.actions}>
          {isMissing ? (
            <RepairActions source={source} />
          ) : (
            <UsualActions source={source} onMenu={onMenu} />
          )}
        </div>
      )}
      {loss && (
        <IconButton
          icon={WarningIcon}
          label={lossWords[loss].sign}
          on
          color="var(--warn)"
          onClick={() => openSourceEditWindow(source)}
        />
      )}
      {isMissing && (
        <IconButton
          icon={WarningIcon}
          label="文件缺失"
          on
          color="var(--warn)"
          disabled={source.uneditable}
          onClick={() => missingFileStore.repair(source)}
        />
      )}
    </div>
  );
});

function UsualActions(props: { source: Source; onMenu(source: Source, event: MouseEvent): void }) {
  const { source, onMenu } = props;
  const { locked } = source;
  const visible = source.visible && !source.isCleared;
  const toggle = () => {
    rendererLogger.info(`View_FuncUse_SourceVisible_${!visible}`);
    if (source.visible && !visible) source.MediaRestart(); // it is seen again from its beginning
    else source.setVisible(!visible);
  };
  return (
    <>
      <IconButton
        icon={visible ? EyeIcon : EyeSlashIcon}
        label={visible ? "隐藏" : "显示"}
        onClick={toggle}
      />
      <IconButton
        icon={locked ? LockSimpleIcon : LockOpenIcon}
        label={locked ? "解锁" : "锁定"}
        on={locked}
        onClick={() => {
          source.setLocked(!locked);
        }}
      />
      {/* what has nothing to set can only go */}
      {source.uneditable ? (
        <IconButton icon={TrashIcon} label="删除" onClick={() => tryRemoveSource(source)} />
      ) : (
        <IconButton icon={DotsThreeIcon} label="更多" onClick={(event) => onMenu(source, event)} />
      )}
    </>
  );
}

/** Without its file it shows nothing: another file, or away with it. */
function RepairActions({ source }: { source: Source }) {
  return (
    <>
      {!source.uneditable && (
        <IconButton icon={GearSixIcon} label="设置" onClick={() => openSourceEditWindow(source)} />
      )}
      <IconButton icon={TrashIcon} label="删除" onClick={() => tryRemoveSource(source)} />
    </>
  );
}
