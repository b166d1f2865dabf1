import { workbenchOf } from "#renderer/base/workbench.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

export const workbench = workbenchOf(sourceEdit);
