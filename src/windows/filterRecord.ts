import type { Property } from "#platform/media/client/property.ts";

/** A filter of a source, as the workbench hands it to windows. */
export interface FilterRecord {
  readonly id: string;
  readonly name: string;
  readonly type: string;
  readonly visible: boolean;
  readonly setting: Readonly<Record<string, unknown>>;
  readonly property: readonly Property[];
}
