import type { SourceType } from "#common/sources.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import type { OpenedWith } from "#windows/contract.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";
import type { CapturableWindow, sourceEdit } from "#windows/sourceEdit.ts";

/** What the workbench opens the editor with, beside the settings themselves. */
export interface SourceEditPageData {
  sourceId: string;
  /** The engine's own id. */
  sourceUuid: string;
  sourceType: SourceType | undefined;
  sceneId: string;
  /** Scene and source by their names. */
  titleName: string;
  enable1080: boolean;
  /** Of a window capture: what can be captured. */
  windowInfos: readonly CapturableWindow[];
  timerSourceConfig: object | undefined;
  meiyanInitConfig: unknown;
  meitiInitConfig: unknown;
  /** Order of a camera's tabs. */
  sortCameraTabs: readonly string[];
  filters: readonly FilterRecord[];
  /** Of a source that is heard. */
  volControl: SoundRecord | undefined;
}

export function readMountData(given: OpenedWith<typeof sourceEdit>): SourceEditPageData {
  const tabs = safeJsonParse(given.sortCameraTabs || "[]");
  return {
    sourceId: given.sourceId ?? "",
    sourceUuid: given.sourceUuid ?? "",
    sourceType: given.sourceType,
    sceneId: given.sceneId ?? "",
    titleName: given.titleName ?? "",
    enable1080: given.enable1080 ?? false,
    windowInfos: given.windowInfos ?? [],
    timerSourceConfig: given.timerSourceConfig,
    meiyanInitConfig: safeJsonParse(given.meiyanInitConfig || "{}"),
    meitiInitConfig: safeJsonParse(given.meitiInitConfig || "{}"),
    sortCameraTabs: Array.isArray(tabs) ? (tabs as string[]) : [],
    filters: given.filters ?? [],
    volControl: given.volControl,
  };
}
