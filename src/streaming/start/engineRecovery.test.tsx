import { expect, test, vi } from "vitest";

import { LiveStartState } from "#common/live.ts";
import { StreamingState } from "#common/streamState.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { registerEngineRecovery } from "#streaming/start/engineRecovery.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { startStream } from "#streaming/state/startStream.ts";

vi.mock("#streaming/start/initSdk.ts", () => ({ initSdk: vi.fn() }));
vi.mock("#streaming/state/startStream.ts", () => ({ startStream: vi.fn() }));

/** Each tells the workbench that its engine is lost. */
const losses: ((text: string) => void)[] = [];
const newEngine = (streamingStatus: StreamingState) =>
  Object.assign(startTestEngine(), {
    streamingStatus,
    setServerDisconnectCallback: (lose: (text: string) => void) => void losses.push(lose),
  });

test.each([
  ["goes on with the new engine", StreamingState.STREAMING_STARTED, 1],
  ["stays off when the host has paused meanwhile", StreamingState.STREAMING_STOPPED, 0],
])("after the loss of the engine the push %s", async (_, status, pushes) => {
  const store = createRootStore();
  const { streaming } = store;
  const built = vi.mocked(initSdk).mockImplementation(() => {
    streaming.streamSdk = newEngine(status);
    return Promise.resolve();
  });
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  streaming.streamSdk = newEngine(StreamingState.STREAMING_STARTED);
  const end = registerEngineRecovery(store);
  now.mockReturnValue(60_000); // a loss right after the start is another matter
  losses.at(-1)?.(JSON.stringify({ status: LiveStartState.LIVE_STARTED }));
  await built.mock.results.at(-1)?.value;
  await Promise.resolve();
  expect(vi.mocked(startStream).mock.calls.splice(0)).toHaveLength(pushes);
  end();
  now.mockRestore();
});
