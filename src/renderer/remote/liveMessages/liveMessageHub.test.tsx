import { expect, test, vi } from "vitest";

import { PushMessageType } from "#common/live.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { createEventBus } from "#renderer/base/eventBus.ts";
import {
  subscribeGlobalAnchorTopic,
  subscribeLiveTopic,
} from "#renderer/remote/liveMessages/liveMessageHub.ts";

const line = vi.hoisted(() => ({ clients: [] as unknown[] }));
vi.mock("#renderer/remote/liveMessages/pushClient.ts", () => ({
  PushClient: class {
    events = createEventBus();
    constructor() {
      line.clients.push(this);
    }
  },
}));

test("a message that comes by two topics is answered once, by the first that knows what to do", async () => {
  const done: string[] = [];
  const both = PushMessageType.STOPPED;
  await subscribeLiveTopic("live", { [both]: () => done.push("live") }, () => {});
  subscribeGlobalAnchorTopic({});
  const [live, global] = line.clients as { events: ReturnType<typeof createEventBus> }[];
  const message: PushMessage = { msgHeader: { subType: both, messageId: "1" }, msgData: {} };
  for (const client of [global, live, live]) client?.events.emit("p2pMessage", message);
  expect(done).toEqual(["live"]);
});
