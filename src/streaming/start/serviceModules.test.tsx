import { expect, test, vi } from "vitest";

import { fetchDocument } from "#gateway/client/api/fetchDocument.ts";
import { loadModules } from "#streaming/start/serviceModules.ts";
import { pageState } from "#streaming/state/pageState.ts";

vi.mock("#gateway/client/api/fetchDocument.ts", { spy: true });

const comments = (version: string) => ({
  "zdv-live-comments": {
    version,
    greyVersion: version,
    greyUsers: [],
    versionPlaceholder: "{version}",
    envPlaceholder: "{env}",
    url: ["http://content.test/{version}/index.html"],
  },
});
const shown = () => pageState.microModules?.["zdv-live-comments"]?.url;

test("a page that comes back has its modules before the service answers, and when it does not", async () => {
  vi.mocked(fetchDocument).mockResolvedValueOnce(comments("1.0.0"));
  await loadModules("1");

  pageState.microModules = undefined; // as a new page begins
  vi.mocked(fetchDocument).mockRejectedValueOnce(new Error("no network"));
  await loadModules("1");
  expect(shown()).toEqual(["http://content.test/1.0.0/index.html"]);

  vi.mocked(fetchDocument).mockResolvedValueOnce(comments("1.1.0"));
  const loading = loadModules("1");
  expect(shown()).toEqual(["http://content.test/1.0.0/index.html"]);
  await loading;
  expect(shown()).toEqual(["http://content.test/1.1.0/index.html"]);
});

test("a slow answer to an early question takes nothing back that a later one has brought", async () => {
  const slow = new Promise<object>((resolve) => setTimeout(resolve, 0, comments("1.2.0")));
  vi.mocked(fetchDocument).mockReturnValueOnce(slow);
  const early = loadModules("1");
  vi.mocked(fetchDocument).mockResolvedValueOnce(comments("1.3.0"));
  await loadModules("1");
  await early;
  expect(shown()).toEqual(["http://content.test/1.3.0/index.html"]);
});
