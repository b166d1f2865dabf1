import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { sounds } from "#streaming/audio/answers/sounds.ts";
import { voice } from "#streaming/audio/answers/voice.ts";
import { relayDetectResults } from "#streaming/diagnostics/detectResults.ts";
import { aiDecoration } from "#streaming/direction/answers/aiDecoration.ts";
import { cameraEffects } from "#streaming/direction/answers/cameraEffects.ts";
import { cards } from "#streaming/direction/answers/cards.ts";
import { filterChanges } from "#streaming/direction/answers/filters.ts";
import { greenScreen } from "#streaming/direction/answers/greenScreen.ts";
import { newSources } from "#streaming/direction/answers/newSources.ts";
import { productFilters } from "#streaming/direction/answers/productFilters.ts";
import { projections } from "#streaming/direction/answers/projections.ts";
import { sourceSettings } from "#streaming/direction/answers/sourceSettings.ts";
import { timerPicture } from "#streaming/direction/answers/timerPicture.ts";
import { listenLinkmicOpenCheck } from "#streaming/linkmic/startLinkmic.ts";
import { calls } from "#streaming/requests/calls.ts";
import { directChannels } from "#streaming/requests/directChannels.ts";
import { machine } from "#streaming/requests/machine.ts";
import { namedNotices } from "#streaming/requests/namedNotices.ts";
import { namedRequests } from "#streaming/requests/namedRequests.ts";
import { notices } from "#streaming/requests/notices.ts";
import { type ChildMessage, fieldsOf, type Handlers } from "#streaming/state/childMessage.ts";

/** By event. What is not here, others hear, or nobody. */
const handlers: Handlers = {
  ...sourceSettings,
  ...filterChanges,
  ...productFilters,
  ...cameraEffects,
  ...newSources,
  ...timerPicture,
  ...greenScreen,
  ...sounds,
  ...voice,
  ...cards,
  ...calls,
  ...projections,
  ...aiDecoration,
  ...machine,
  ...notices,
};

/**
 * The engine belongs to the workbench: every other window changes the programme by asking here. Returns
 * what ends it.
 */
export function routeChildWindowMessages(): () => void {
  const messenger = windowMessenger(WindowType.STREAMING);
  const ends = [
    listenLinkmicOpenCheck(),
    relayDetectResults(),
    host.on(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, (received) => {
      const message = fieldsOf(received) as unknown as ChildMessage;
      if (Object.hasOwn(handlers, message.event)) carryOut(message);
    }),
    ...Object.entries(directChannels).map(([channel, act]) =>
      host.on(channel, (message) => act(fieldsOf(message))),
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

/** A game's way into the live: logs are handed on. */
const SECRETS: ReadonlySet<string> = new Set(["token", "command"]);

function carryOut(message: ChildMessage): void {
  const { event, payload } = message;
  const open = JSON.stringify(payload, (name, value: unknown) =>
    SECRETS.has(name) ? undefined : value,
  );
  rendererLogger.info("[router]", event, open);
  handlers[event]?.(fieldsOf(payload), message);
}
