import { expect, test, vi } from "vitest";

import { queryKeptDocument } from "#renderer/remote/keptDocument.ts";
import { queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";

vi.mock("#renderer/remote/qvConfig.ts", { spy: true });

const ask = () => queryKeptDocument("ORV_APM");

test("a document that is known serves while its host is silent or gone", async () => {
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
