/*
 * Connects what other windows send to the functions that carry it out. Messages on the common
 * channel are looked up by event in one table, while direct channels, named requests and named
 * notices each get a listener of their own. Of these, a named request answers with what its
 * function returns, and a notice's result is dropped. Each registration gives back a function that
 * ends it, and they are ended together.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { aiDecoration } from "#streaming/app/router/aiDecoration.ts";
import { calls } from "#streaming/app/router/calls.ts";
import { cameraEffects } from "#streaming/app/router/cameraEffects.ts";
import { cards } from "#streaming/app/router/cards.ts";
import { type ChildMessage, fieldsOf, type Handlers } from "#streaming/app/router/childMessage.ts";
import { directChannels } from "#streaming/app/router/directChannels.ts";
import { filterChanges } from "#streaming/app/router/filters.ts";
import { greenScreen } from "#streaming/app/router/greenScreen.ts";
import { machine } from "#streaming/app/router/machine.ts";
import { namedNotices } from "#streaming/app/router/namedNotices.ts";
import { namedRequests } from "#streaming/app/router/namedRequests.ts";
import { newSources } from "#streaming/app/router/newSources.ts";
import { notices } from "#streaming/app/router/notices.ts";
import { productFilters } from "#streaming/app/router/productFilters.ts";
import { projections } from "#streaming/app/router/projections.ts";
import { sounds } from "#streaming/app/router/sounds.ts";
import { sourceSettings } from "#streaming/app/router/sourceSettings.ts";
import { timerPicture } from "#streaming/app/router/timerPicture.ts";
import { voice } from "#streaming/app/router/voice.ts";
import { relayDetectResults } from "#streaming/diagnostics/detectResults.ts";
import { listenLinkmicOpenCheck } from "#streaming/linkmic/startLinkmic.ts";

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
      // Looks at own keys only: with a plain lookup, an event named "constructor" would find the
      // function that objects inherit. An event not in the table is passed over without a log
      // line.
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

/**
 * Logs the message and then runs its handler. The log line comes first, so it is there even when
 * the handler throws.
 */
function carryOut(message: ChildMessage): void {
  const { event, payload } = message;
  // The replacer is asked about nested fields too, and undefined leaves a field out:
  // {"id":1,"token":"x"} is logged as {"id":1}. The payload itself is untouched, so the handler
  // still gets the full fields.
  const open = JSON.stringify(payload, (name, value: unknown) =>
    SECRETS.has(name) ? undefined : value,
  );
  rendererLogger.info("[router]", event, open);
  handlers[event]?.(fieldsOf(payload), message);
}
