import { WindowType } from "#common/windowType.ts";
import { flag, record, type WindowContract } from "#windows/contract.ts";

/** The newest version, as far as the host reads of it. */
export interface OfferedVersion {
  readonly version?: string;
  readonly changeLog?: string;
  /** Where he fetches it by hand; the program cannot bring such a one. */
  readonly path?: string;
}

/** Stands in the workbench's place until the program is updated. */
export const clientUpdater = {
  type: WindowType.CLIENT_UPDATER,
  opened: { forceUpdate: flag, latestVersionInfo: record<OfferedVersion>() },
} as const satisfies WindowContract;
