import { expect, test, vi } from "vitest";

import { queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";
import { startDocument } from "#streaming/start/startDocument.ts";

vi.mock("#renderer/remote/qvConfig.ts", { spy: true });

const ask = () => startDocument("ORV_APM");

test("the engine starts with what it knows while the documents' host is silent or gone", async () => {
  const answer = vi.mocked(queryQvConfigByKey);
  answer.mockResolvedValueOnce({ version: 1 });
  expect(await ask()).toEqual({ version: 1 });

  answer.mockResolvedValueOnce(undefined);
  expect(await ask()).toEqual({ version: 1 });

  let arrive: ((document: { version: number }) => void) | undefined;
  const late = new Promise<{ version: number }>((resolve) => {
    arrive = resolve;
  });
  answer.mockReturnValueOnce(late);
  expect(await ask()).toEqual({ version: 1 });
  arrive?.({ version: 2 });
  answer.mockResolvedValue(undefined);
  await expect.poll(ask).toEqual({ version: 2 });
});
