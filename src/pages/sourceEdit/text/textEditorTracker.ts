import { componentTracker } from "#telemetry/componentTracker.ts";

/** Tells of the text editor's use: SAVE, APPLY, HISTORY_EDIT, HISTORY_SAVE, HISTORY_APPLY. */
export const textEditorTracker = componentTracker("TEXT_EDITOR");
