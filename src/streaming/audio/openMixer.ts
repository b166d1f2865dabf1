import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { mixer } from "#windows/mixer.ts";

/** The window with every sound of the programme. */
export function openMixer(): void {
  rendererLogger.info("View_FuncUse_VolcontrolDetail");
  openWindow(mixer, { volcontrols: volumeControls.list });
  reportCostReduction({ mainType: "device", subType: "audioStation" });
  for (const seen of ["CLK", "EXP"]) volumeControls.report(`mlVolControlDetail_${seen}`, {});
}
