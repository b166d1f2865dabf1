import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { aiDecoration } from "#streaming/app/router/aiDecoration.ts";
import { cameraEffects } from "#streaming/app/router/cameraEffects.ts";
import { cards } from "#streaming/app/router/cards.ts";
import { type ChildMessage, fieldsOf, type Handlers } from "#streaming/app/router/childMessage.ts";
import { directChannels } from "#streaming/app/router/directChannels.ts";
import { filterChanges } from "#streaming/app/router/filters.ts";
import { machine } from "#streaming/app/router/machine.ts";
import { namedRequests } from "#streaming/app/router/namedRequests.ts";
import { newSources } from "#streaming/app/router/newSources.ts";
import { notices } from "#streaming/app/router/notices.ts";
import { productFilters } from "#streaming/app/router/productFilters.ts";
import { sounds } from "#streaming/app/router/sounds.ts";
import { sourceSettings } from "#streaming/app/router/sourceSettings.ts";
import { timerPicture } from "#streaming/app/router/timerPicture.ts";

/** By event. What is not here, others hear, or nobody. */
const handlers: Handlers = {
  ...sourceSettings,
  ...filterChanges,
  ...productFilters,
  ...cameraEffects,
  ...newSources,
  ...timerPicture,
  ...sounds,
  ...cards,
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
  ];
  return () => {
    for (const end of ends) end();
  };
}

function carryOut(message: ChildMessage): void {
  const { event, payload } = message;
  rendererLogger.info("[router]", event, JSON.stringify(payload));
  handlers[event]?.(fieldsOf(payload), message);
}
