import type { Property } from "#platform/media/client/property.ts";

/** A filter of the source, as the workbench hands it to windows. */
export interface FilterRecord {
  readonly id: string;
  readonly name: string;
  readonly type: string;
  readonly visible: boolean;
  readonly setting: Readonly<Record<string, unknown>>;
  readonly property: readonly Property[];
}

/** Another window's list, with what a filter may lack. */
export function filterRecords(list: unknown): readonly FilterRecord[] {
  const records = Array.isArray(list) ? (list as Partial<FilterRecord>[]) : [];
  return records.filter(Boolean).map((record) => ({
    id: record.id ?? "",
    name: record.name ?? "",
    type: record.type ?? "",
    visible: record.visible !== false,
    setting: record.setting ?? {},
    property: Array.isArray(record.property) ? record.property : [],
  }));
}

export const hasProperty = (filter: FilterRecord | undefined, name: string) =>
  Boolean(filter?.property.some((property) => property.name === name));
