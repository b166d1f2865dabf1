import { debounce } from "lodash-es";

import { DialogResult } from "#common/dialogResult.ts";
import { textOf } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The engine takes the settings one by one. */
const applied = debounce(() => {
  reportCostReduction({ mainType: "service", subType: "audioSettingsUpdate", extraInfo: "1" });
}, 500);

/** The service knows better settings for this host's sound: he takes them or leaves them. */
export async function updateAudioSettings(message: unknown): Promise<void> {
  const { messageItemList: [item] = [] } = (message ?? {}) as {
    messageItemList?: readonly { videoParam?: unknown }[];
  };
  const settings = textOf(item?.videoParam);
  rendererLogger.info("[update_audio_settings]", settings);
  if (settings === "" || settings === "null") return;
  const answer = await confirm({
    content: "检测到您当前音频设置未处于最优状态，是否应用官方推荐配置？",
    showCancel: true,
  });
  if (answer !== DialogResult.confirm) return;
  startedEngine().SetAllAudioSettings(settings);
  applied();
}
