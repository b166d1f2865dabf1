import { workbenchOf } from "#renderer/base/workbench.ts";
import { mixer } from "#windows/mixer.ts";

export const workbench = workbenchOf(mixer);
