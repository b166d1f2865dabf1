import { makeAutoObservable } from "mobx";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { files } from "#platform/desktop/page/files.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { MissingFileEvent } from "#renderer/base/tables/trackedEvents.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { isFile } from "#streaming/direction/localFiles/fileCheck.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { componentTracker } from "#telemetry/componentTracker.ts";

export const MissFileState = { NO_FILE: 0, FILE_SUC: 1, FILE_FAIL: 2 } as const;
export type MissFileState = (typeof MissFileState)[keyof typeof MissFileState];

/** A source whose file is gone. */
export interface MissFileRow {
  readonly sceneName: string;
  /** The engine's uuids. */
  readonly sceneId: string;
  readonly sourceName: string;
  readonly sourceId: string;
  readonly sourceType: SourceType;
  readonly sourcePath: string;
  /** What the host has chosen in its place. */
  readonly sourceLocalPath: string;
  readonly fileState: MissFileState;
}

export const baseNameOf = (path: string): string => path.split(/[/\\]/).at(-1) ?? "";
const tracker = componentTracker("MISS_FILE");

/** Files that scenes have lost, and what the host puts in their place. */
class MissingFileStore {
  isShown = false;
  rows: readonly MissFileRow[] = [];

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Opens by itself when something is missing. */
  look(): void {
    const missing = startedEngine().getDetectMissingFiles();
    const rows = missing.flatMap((scene) =>
      scene.sources.flatMap(({ uuid, name, path }): MissFileRow[] => {
        const type = startedEngine().findSourceBySceneUidAndSourceUid(scene.uuid, uuid)?.type;
        if (!isSource(type, "file")) return [];
        return [
          {
            sceneName: scene.name,
            sceneId: scene.uuid,
            sourceName: name,
            sourceId: uuid,
            sourceType: type,
            sourcePath: path,
            sourceLocalPath: "",
            fileState: MissFileState.NO_FILE,
          },
        ];
      }),
    );
    if (rows.length === 0) return;
    rendererLogger.info("[initMissingFileData]", JSON.stringify(rows));
    this.rows = rows;
    this.isShown = true;
  }

  /** The host has pressed a source's warning. A file that is back, with its drive, is opened again. */
  repair(source: Source): void {
    if (source.getIsMissingFile()) this.look();
    else source.change({});
  }

  close(): void {
    this.isShown = false;
  }

  choose(row: MissFileRow, path: string): void {
    this.#change([row], { sourceLocalPath: path, fileState: MissFileState.FILE_SUC });
  }

  #change(rows: readonly MissFileRow[], changes: Partial<MissFileRow>): void {
    const isMeant = (row: MissFileRow) =>
      rows.some(({ sceneId, sourceId }) => sceneId === row.sceneId && sourceId === row.sourceId);
    this.rows = this.rows.map((row) => (isMeant(row) ? { ...row, ...changes } : row));
  }

  /** Everything that lies in one folder under its old name. */
  async chooseFolder(): Promise<void> {
    const event = WindowEvent.SCENE_CHOICE_TARGET_DIR_PATH;
    const chosen = await askMain(IpcChannel.CHOICE_TARGET_DIR_PATH_BY_DIALOG, { event });
    const [folder] = chosen ?? [];
    if (!folder) return;
    const wanted = this.rows.filter(({ fileState }) => fileState !== MissFileState.FILE_SUC);
    if (wanted.length === 0) {
      rendererLogger.info("[setMissingFiles fail] mFileArr is empty");
      return;
    }
    const names = files.list(folder);
    const found = wanted.filter(({ sourcePath }) => {
      const name = baseNameOf(sourcePath);
      return name !== "" && names.includes(name) && isFile(`${folder}/${name}`);
    });
    for (const row of found) this.choose(row, `${folder}/${baseNameOf(row.sourcePath)}`);
    tracker.sendClk({
      eventId: MissingFileEvent.MISS_FILE_CHOICE_TARGET_DIR_FILES_NUMBER,
      c1: names.length,
      c2: found.length > 0,
    });
    if (found.length === 0) toast.warning("选中文件夹暂无可设置的元素");
  }

  /** What is still missing afterwards stays listed. */
  apply(): void {
    const chosen = this.rows.filter(({ sourceLocalPath }) => sourceLocalPath !== "");
    if (chosen.length === 0) {
      toast.warning("暂无可设置的元素");
      return;
    }
    const repaired = chosen.filter(({ sceneId, sourceId, sourceLocalPath }) => {
      const source = startedEngine().findSourceBySceneUidAndSourceUid(sceneId, sourceId);
      return source !== undefined && giveFile(source, sourceLocalPath);
    });
    this.rows = this.rows.filter((row) => !repaired.includes(row));
    const failed = chosen.filter((row) => !repaired.includes(row));
    this.#change(failed, { sourceLocalPath: "", fileState: MissFileState.FILE_FAIL });
    tracker.sendClk({
      eventId: MissingFileEvent.MISS_FILE_SET_SOURCE_FILE_SUCCESS,
      c1: repaired.length,
    });
    if (repaired.length > 0) toast.success("设置成功");
    if (this.rows.length === 0) this.close();
  }
}

function giveFile(source: Source, path: string): boolean {
  source.change({ file: path, local_file: path, input: path });
  return !source.getIsMissingFile();
}

export const missingFileStore = new MissingFileStore();
