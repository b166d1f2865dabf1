import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import type { TimerPainterConfig } from "#streaming/state/timerPainter.ts";
import { unsaid } from "#windows/messages/anyWindow.ts";

/** The countdown that is painted as a picture. */
export const timerPicture = answersTo(unsaid, {
  says: {
    [IpcChannel.EVENT_TIMER_SOURCE]({ config }) {
      const { streaming } = rootStore();
      const wanted: Partial<TimerPainterConfig> = config;
      // the host may have deleted it himself
      const picture = startedSdk().getSourceById(streaming.timerSourceId ?? "", true);
      if (wanted.ticking && !picture) start(wanted);
      else if (!wanted.ticking && streaming.timerSourceId) streaming.clearTimerSource();
      else streaming.timerSourceInfo.updateConfig(wanted);
    },
  },
});

function start(config: Partial<TimerPainterConfig>): void {
  const { streaming } = rootStore();
  const picture = addOwnSource(SourceType.IMAGE, "倒计时图片");
  picture.setUneditable(false); // it has an editor
  picture.shouldSaveToCache(false);
  streaming.timerSourceId = picture.id;
  streaming.timerSourceInfo.updateConfig({
    ...config,
    onTick: (file) => picture.change({ file }),
    onFinished: streaming.clearTimerSource,
  });
}
