import type { SourceType } from "#common/sources/sourceType.ts";
import { textOf } from "#common/text/textForm.ts";
import { type FilterRecord, filterRecords } from "#pages/source-edit/filterRecord.ts";
import { safeJsonParse } from "#renderer/base/json.ts";

/** The sound of a source, as the mixer's controls tell of it. */
export interface SoundRecord {
  readonly uuid?: string;
}

/** What the workbench opens the editor with, beside the settings themselves. */
export interface SourceEditPageData {
  sourceId: string;
  sourceType: SourceType | undefined;
  sceneId: string;
  /** Scene and source by their names. */
  titleName: string;
  enable1080: boolean;
  /** Of a window capture: what can be captured. */
  windowInfos: readonly unknown[];
  timerSourceConfig: unknown;
  meiyanInitConfig: unknown;
  meitiInitConfig: unknown;
  /** Order of a camera's tabs. */
  sortCameraTabs: readonly string[];
  filters: readonly FilterRecord[];
  volControl: SoundRecord;
}

export function readMountData(given: Readonly<Record<string, unknown>>): SourceEditPageData {
  const parsed = (key: string, otherwise: string) => safeJsonParse(textOf(given[key]) || otherwise);
  const tabs = parsed("sortCameraTabs", "[]");
  return {
    sourceId: textOf(given["sourceId"]),
    sourceType: given["sourceType"] as SourceType | undefined,
    sceneId: textOf(given["sceneId"]),
    titleName: textOf(given["titleName"]),
    enable1080: given["enable1080"] === true,
    windowInfos: Array.isArray(given["windowInfos"]) ? given["windowInfos"] : [],
    timerSourceConfig: given["timerSourceConfig"],
    meiyanInitConfig: parsed("meiyanInitConfig", "{}"),
    meitiInitConfig: parsed("meitiInitConfig", "{}"),
    sortCameraTabs: Array.isArray(tabs) ? (tabs as string[]) : [],
    filters: filterRecords(given["filters"]),
    volControl: given["volControl"] ?? {},
  };
}
