/*
 * Starts, changes or stops a countdown whose painted files are shown by an ordinary image source.
 * The store's timerSourceId tells whether one exists and so decides which of the three a message
 * means.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sourceType.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { fieldsOf, type Handlers } from "#streaming/app/router/childMessage.ts";
import { addOwnSource } from "#streaming/direction/addSources.ts";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";
import type { TimerPainterConfig } from "#streaming/timer/timerPainter.ts";

/** The countdown that is painted as a picture. */
export const timerPicture: Handlers = {
  [IpcChannel.EVENT_TIMER_SOURCE]({ config }) {
    const { streaming } = rootStore();
    const wanted = fieldsOf(config) as Partial<TimerPainterConfig>;
    // Ticking without a picture starts one, and no ticking with a picture clears it. The rest,
    // such as new colours during a running countdown, only updates the configuration.
    if (wanted.ticking && !streaming.timerSourceId) start(wanted);
    else if (!wanted.ticking && streaming.timerSourceId) streaming.clearTimerSource();
    else streaming.timerSourceInfo.updateConfig(wanted);
    sendPureStreamScene();
  },
};

function start(config: Partial<TimerPainterConfig>): void {
  const { streaming } = rootStore();
  const picture = addOwnSource(SourceType.IMAGE, "倒计时图片");
  if (!picture) return;
  picture.setUneditable(false); // it has an editor
  picture.shouldSaveToCache(false);
  // From here on the countdown counts as existing, so the next ticking message updates it and adds
  // no second picture.
  streaming.timerSourceId = picture.id;
  // The two callbacks stand after the spread, so fields of the same name in the message cannot
  // replace them.
  streaming.timerSourceInfo.updateConfig({
    ...config,
    onTick: (file) => picture.setSettings(JSON.stringify({ file })),
    onFinished: streaming.clearTimerSource,
  });
}
