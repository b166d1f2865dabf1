import { groupBy } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { fieldsOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { deliverInWorkbench } from "#renderer/remote/liveMessages/dispatch.ts";
import { mixerAnswers } from "#streaming/audio/answers/mixer.ts";
import { effectAnswers, musicAnswers } from "#streaming/audio/answers/sounds.ts";
import { spokenMessages, voiceAnswers } from "#streaming/audio/answers/voice.ts";
import { relayDetectResults } from "#streaming/diagnostics/detectResults.ts";
import { roomStatusAnswers } from "#streaming/diagnostics/roomStatusAnswers.ts";
import { aiDecoration } from "#streaming/direction/answers/aiDecoration.ts";
import { cameraEffects } from "#streaming/direction/answers/cameraEffects.ts";
import { cards } from "#streaming/direction/answers/cards.ts";
import {
  filterAnswers,
  newFilters,
  otherFilterChanges,
} from "#streaming/direction/answers/filters.ts";
import { greenScreenAnswers } from "#streaming/direction/answers/greenScreen.ts";
import { newSources, passingSources } from "#streaming/direction/answers/newSources.ts";
import { productFilters } from "#streaming/direction/answers/productFilters.ts";
import { projectionAnswers } from "#streaming/direction/answers/projections.ts";
import { sourceSettings, sourceTransforms } from "#streaming/direction/answers/sourceSettings.ts";
import { timerPicture } from "#streaming/direction/answers/timerPicture.ts";
import { callProjectionAnswers } from "#streaming/linkmic/callProjection.ts";
import { linkmicListAnswers } from "#streaming/linkmic/listAnswers.ts";
import { listenLinkmicOpenCheck } from "#streaming/linkmic/openList.ts";
import { pushedGames } from "#streaming/linkmic/pushedGame.ts";
import { recorderAnswers } from "#streaming/live/answers/recorder.ts";
import { giftAnswers } from "#streaming/live/gifts/giftPlayer.ts";
import { panelAnswers } from "#streaming/live/panelAnswers.ts";
import { pushEvents } from "#streaming/live/pushEvents.ts";
import { settingsAnswers } from "#streaming/live/settingsWindow.ts";
import { assistantAnswers } from "#streaming/requests/assistantAnswers.ts";
import { calls } from "#streaming/requests/calls.ts";
import { directChannels } from "#streaming/requests/directChannels.ts";
import { machine } from "#streaming/requests/machine.ts";
import { namedNotices } from "#streaming/requests/namedNotices.ts";
import { namedRequests } from "#streaming/requests/namedRequests.ts";
import { notices } from "#streaming/requests/notices.ts";
import type { Answer, Sender } from "#streaming/state/answers.ts";
import { looseAnswers } from "#streaming/state/childMessage.ts";
import { timerAnswers } from "#streaming/timer/timerEditor.ts";

/** Every table of answers to other windows and to the service's push messages. */
const answers: readonly Answer[] = [
  ...sourceSettings,
  ...sourceTransforms,
  ...filterAnswers,
  ...newFilters,
  ...cameraEffects,
  ...newSources,
  ...timerAnswers,
  ...settingsAnswers,
  ...productFilters,
  ...recorderAnswers,
  ...mixerAnswers,
  ...linkmicListAnswers,
  ...pushedGames,
  ...voiceAnswers,
  ...musicAnswers,
  ...effectAnswers,
  ...projectionAnswers,
  ...greenScreenAnswers,
  ...callProjectionAnswers,
  ...pushEvents,
  ...giftAnswers,
  ...panelAnswers,
  ...roomStatusAnswers,
  ...assistantAnswers,
  ...looseAnswers({
    ...passingSources,
    ...otherFilterChanges,
    ...timerPicture,
    ...spokenMessages,
    ...cards,
    ...calls,
    ...aiDecoration,
    ...machine,
    ...notices,
  }),
];

const byEvent = groupBy(
  answers.filter(({ way }) => way === "envelope"),
  ({ event }) => event,
);

/**
 * The engine belongs to the workbench: every other window changes the programme by asking here. Returns
 * what ends it.
 */
export function routeChildWindowMessages(): () => void {
  const messenger = windowMessenger(WindowType.STREAMING);
  const ends = [
    listenLinkmicOpenCheck(),
    relayDetectResults(),
    deliverInWorkbench(carryOut),
    shell.on(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, (received) =>
      carryOut(fieldsOf(received) as unknown as Envelope),
    ),
    ...answers
      .filter(({ way }) => way === "question")
      .map(({ event, act }) =>
        messenger.handle(event, (_event, data, from) => act(data, senderOf(from))),
      ),
    ...answers
      .filter(({ way }) => way === "name")
      .map(({ event, act }) =>
        messenger.on(event, (_event, data, from) => void act(data, senderOf(from))),
      ),
    ...Object.entries(directChannels).map(([channel, act]) =>
      shell.on(channel, (message) => act(fieldsOf(message))),
    ),
    ...Object.entries(namedRequests).map(([name, act]) =>
      messenger.handle(name, (_event, data) => act(...data)),
    ),
    ...Object.entries(namedNotices).map(([name, act]) =>
      messenger.on(name, (_event, data, from) => void act(data, from)),
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}

const senderOf = ({ webContentsId }: { webContentsId: number }): Sender => ({
  fromId: webContentsId,
  targetId: -1,
});

interface Envelope extends Sender {
  readonly event: string;
  readonly payload: unknown;
  /** Of the push message that it was. */
  readonly messageId?: string;
}

/** Every window that hears the live's messages passes them on: each is carried out once. */
const known = new Set<string>();

/** A game's way into the live: logs are handed on. */
const SECRETS: ReadonlySet<string> = new Set(["token", "command"]);

function carryOut({ event, payload, messageId, ...sender }: Envelope): void {
  if (!Object.hasOwn(byEvent, event)) return;
  if (messageId) {
    const key = `${messageId} ${event}`;
    if (known.has(key)) return;
    known.add(key);
  }
  const open = JSON.stringify(payload, (name, value: unknown) =>
    SECRETS.has(name) ? undefined : value,
  );
  rendererLogger.info("[router]", event, open);
  for (const { act } of byEvent[event] ?? [])
    try {
      act(payload, sender);
    } catch (error) {
      rendererLogger.error("[router]", event, error);
    }
}
