/*
 * Connects tables of answers to the channels on which other windows send their messages. When the
 * module loads, the rows pass through behindDoor and are sorted by their way;
 * routeChildWindowMessages then registers them, so nothing is heard until it is called. Question,
 * name and relay rows each get a listener of their own, while envelope rows share one channel and
 * are picked by event name in carryOut. Whichever route a message takes, act receives the payload
 * and the fromId of the sending window.
 */
import { groupBy } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { fieldsOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { textForLog } from "#renderer/base/json.ts";
import { hearMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { mixerAnswers, mixerShown } from "#streaming/audio/answers/mixer.ts";
import { effectAnswers, musicAnswers, shownSounds } from "#streaming/audio/answers/sounds.ts";
import { spokenMessages, voiceAnswers } from "#streaming/audio/answers/voice.ts";
import { relayDetectResults } from "#streaming/diagnostics/detectResults.ts";
import { roomStatusAnswers, shownRoomStatus } from "#streaming/diagnostics/roomStatusAnswers.ts";
import { decorationAnswers, shownRoom } from "#streaming/direction/answers/aiDecoration.ts";
import { cameraEffects, wornByCamera } from "#streaming/direction/answers/cameraEffects.ts";
import { cardAnswers } from "#streaming/direction/answers/cards.ts";
import { cheaperFilters, filterAnswers, newFilters } from "#streaming/direction/answers/filters.ts";
import { greenAdjustments, greenScreenAnswers } from "#streaming/direction/answers/greenScreen.ts";
import { newSources } from "#streaming/direction/answers/newSources.ts";
import { productFilters } from "#streaming/direction/answers/productFilters.ts";
import { projectionAnswers } from "#streaming/direction/answers/projections.ts";
import { sourceSettings } from "#streaming/direction/answers/sourceSettings.ts";
import { timerPicture } from "#streaming/direction/answers/timerPicture.ts";
import { shownSources } from "#streaming/direction/editors/shownSources.ts";
import { shownTransform, sourceTransforms } from "#streaming/direction/editors/sourceTransform.ts";
import { callProjectionAnswers } from "#streaming/linkmic/callProjection.ts";
import { linkmicListAnswers } from "#streaming/linkmic/listAnswers.ts";
import { recorderAnswers, shownRecording } from "#streaming/live/answers/recorder.ts";
import { gameAnswers } from "#streaming/live/games/launchInteractionGame.ts";
import { panelAnswers } from "#streaming/live/panelAnswers.ts";
import { settingsAnswers } from "#streaming/live/settingsWindow.ts";
import { assistantAnswers, shownByAssistant } from "#streaming/requests/assistantAnswers.ts";
import { noticeAnswers } from "#streaming/requests/notices.ts";
import { behindDoor } from "#streaming/requests/pictureDoor.ts";
import { sharedTexts } from "#streaming/requests/sharedTexts.ts";
import { unsaidAnswers } from "#streaming/requests/unsaid.ts";
import { wishAnswers } from "#streaming/requests/wishes.ts";
import type { Answer } from "#streaming/state/answers.ts";
import { followRecord, type Shown } from "#streaming/state/shownInWindows.ts";
import { timerAnswers } from "#streaming/timer/timerEditor.ts";
import type { Envelope } from "#windows/mainContract.ts";

/** Every table of answers to other windows. */
export const answers: readonly Answer[] = [
  ...sourceSettings,
  ...sourceTransforms,
  ...filterAnswers,
  ...newFilters,
  ...cheaperFilters,
  ...cameraEffects,
  ...newSources,
  ...timerAnswers,
  ...timerPicture,
  ...settingsAnswers,
  ...productFilters,
  ...recorderAnswers,
  ...mixerAnswers,
  ...linkmicListAnswers,
  ...voiceAnswers,
  ...spokenMessages,
  ...musicAnswers,
  ...effectAnswers,
  ...projectionAnswers,
  ...greenScreenAnswers,
  ...greenAdjustments,
  ...decorationAnswers,
  ...callProjectionAnswers,
  ...panelAnswers,
  ...roomStatusAnswers,
  ...assistantAnswers,
  ...cardAnswers,
  ...gameAnswers,
  ...noticeAnswers,
  ...wishAnswers,
  ...sharedTexts,
  ...unsaidAnswers,
];

/** Every table of what other windows show of the programme. */
const shown: readonly Shown[] = [
  ...mixerShown,
  ...shownSources,
  ...shownTransform,
  ...wornByCamera,
  ...shownByAssistant,
  ...shownRecording,
  ...shownSounds,
  ...shownRoom,
  ...shownRoomStatus,
];

/**
 * groupBy makes a key only for a way that at least one row has, so the empty defaults keep the
 * spreads and the second groupBy working when a way has no rows. Only these four ways are wired up
 * below; a new one needs both a name here and a registration in routeChildWindowMessages.
 */
const {
  envelope = [],
  name = [],
  relay = [],
  question = [],
} = groupBy(answers.map(behindDoor), ({ way }) => way);
/**
 * Rows with the same event stay together in table order, so one envelope can set off several of
 * them, in the order in which answers lists them.
 */
const byEvent = groupBy(envelope, ({ event }) => event);

/**
 * The engine belongs to the workbench: every other window changes the programme by asking here. Returns
 * what ends it.
 */
export function routeChildWindowMessages(): () => void {
  const messenger = windowMessenger(WindowType.STREAMING);
  // Building this array does the registering, and each entry is the function that undoes its part.
  // A question row returns what act gives, so the asker gets a reply; name and relay rows drop it
  // with void. The messenger supplies the sender's webContentsId itself, whereas a relay row has
  // to read fromId out of the payload, where a missing field becomes NaN.
  const ends = [
    relayDetectResults(),
    followRecord(shown),
    hearMain(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, carryOut),
    ...question.map(({ event, act }) =>
      messenger.handle(event, (_event, data, { webContentsId: fromId }) => act(data, { fromId })),
    ),
    ...name.map(({ event, act }) =>
      messenger.on(event, (_event, data, { webContentsId: fromId }) => void act(data, { fromId })),
    ),
    ...relay.map(({ event, act }) =>
      shell.on(event, (given) => void act(given, { fromId: Number(fieldsOf(given)["fromId"]) })),
    ),
  ];
  // Undoes the registrations in the order they were made. The sorted tables belong to the module
  // and stay as they are, so a later call of routeChildWindowMessages can register the same rows
  // again.
  return () => {
    for (const end of ends) end();
  };
}

function carryOut({ event = "", payload, fromId = 0 }: Envelope): void {
  // The event name comes from the message and byEvent is a plain object, so a name such as
  // "constructor" would otherwise find an inherited function, and looping over that would throw.
  // Envelopes that no row answers end here, before anything is logged.
  if (!Object.hasOwn(byEvent, event)) return;
  rendererLogger.info("[router]", event, textForLog(payload));
  // The try sits inside the loop, so a row that throws is logged and the remaining rows for the
  // same event still run.
  for (const { act } of byEvent[event] ?? [])
    try {
      act(payload, { fromId });
    } catch (error) {
      rendererLogger.error("[router]", event, error);
    }
}
