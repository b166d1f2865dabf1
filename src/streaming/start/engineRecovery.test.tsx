import { expect, test, vi } from "vitest";

import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { registerEngineRecovery } from "#streaming/start/engineRecovery.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

vi.mock("#streaming/start/initSdk.ts", () => ({ initSdk: vi.fn() }));

/** Each tells the workbench that its engine is lost. */
const losses: ((text: string) => void)[] = [];
const newEngine = () =>
  Object.assign(startTestEngine(), {
    setServerDisconnectCallback: (lose: (text: string) => void) => void losses.push(lose),
  });

test("each loss of the engine is followed by the next one, also right after the last; only who is on the air goes on", async () => {
  const store = createRootStore();
  const { streaming } = store;
  const orders: string[] = [];
  onAir.serve({
    isRoomOpen: () => true,
    late: () => ({ what: "late" }),
    follow: (step) => orders.push(...step.orders.map((order) => order.do)),
  });
  vi.mocked(initSdk).mockImplementation(() => {
    streaming.streamSdk = newEngine();
    return Promise.resolve();
  });
  streaming.streamSdk = newEngine();
  const end = registerEngineRecovery(store);
  main.report({ isPushing: true });
  for (const word of [{ number: 1, live: "7" }, { number: 1, live: "7" }, { number: 2 }]) {
    main.report({ word });
    const before = streaming.streamSdk;
    losses.at(-1)?.("{}");
    await expect.poll(() => streaming.streamSdk === before).toBe(false);
    await new Promise((done) => setTimeout(done));
  }
  expect(orders).toEqual(["resume", "resume"]);
  end();
});
