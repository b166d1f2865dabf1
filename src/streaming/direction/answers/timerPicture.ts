import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import type { TimerPainterConfig } from "#streaming/direction/timerPicture/timerPainter.ts";
import {
  clearTimerSource,
  hasTimerSource,
  setTimerSource,
  timerSource,
  timerSourceInfo,
} from "#streaming/direction/timerPicture/timerSource.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { unsaid } from "#windows/messages/anyWindow.ts";

/** The countdown that is painted as a picture. */
export const timerPicture = answersTo(unsaid, {
  says: {
    [IpcChannel.EVENT_TIMER_SOURCE]({ config }) {
      const wanted: Partial<TimerPainterConfig> = config;
      if (wanted.ticking && !timerSource()) start(wanted);
      else if (!wanted.ticking && hasTimerSource()) clearTimerSource();
      else timerSourceInfo.updateConfig(wanted);
    },
  },
});

function start(config: Partial<TimerPainterConfig>): void {
  const picture = addOwnSource(SourceType.IMAGE, "倒计时图片");
  picture.setUneditable(false); // it has an editor
  picture.shouldSaveToCache(false);
  setTimerSource(picture);
  timerSourceInfo.updateConfig({
    ...config,
    onTick: (file) => picture.change({ file }),
    onFinished: clearTimerSource,
  });
}
