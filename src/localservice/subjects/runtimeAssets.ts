import { Hono } from "hono";
import { cors } from "hono/cors";

import { settings } from "#common/settings.ts";
import cacheManager from "#localservice/pages/cacheManager.js?raw";
import { SavedState } from "#localservice/savedState.ts";
import { subject } from "#localservice/subject.ts";

const WORKER_PATH = "/runtime-assets/cache-manager.js";
const toEverybody = { enable: true, grayIntevals: [{ min: 0, max: 100 }] };
const entry = (id: string, type: string, path: string) => ({
  id,
  type,
  path: settings.contentAddress + path,
  metaData: toEverybody,
});

/** Files that the program may load while it runs, released to hosts. The first one brings the worker that keeps them. */
const runtimeAssetsSubject = subject({
  title: "Runtime assets",
  documents: {
    RUNTIME_ASSETS: {
      ids: ["a55e6947c91f438d85dda368345dd807", "504a11b45d5b4f5ab6b356ca46615e68"],
      content: { data: [] },
    },
  },
  open({ folder, documents }) {
    /** Texts by name. */
    const assets = new SavedState<Record<string, string>>(folder, "runtimeAssets", () => ({}));
    const site = new Hono();
    site.use("/runtime-assets/*", cors({ origin: (origin) => origin, credentials: true }));
    site.get(WORKER_PATH, (c) =>
      c.body(cacheManager, 200, { "Content-Type": "text/javascript; charset=utf-8" }),
    );
    site.get("/runtime-assets/:name", (c) => {
      const text = assets.value[c.req.param("name")];
      return text === undefined ? c.notFound() : c.text(text);
    });
    return {
      sites: [[settings.contentAddress, site]],
      switches: {
        /** Answers its address; the program knows it from the next start on. */
        publishAsset: ({ name, text }: { name: string; text: string }) => {
          if (!/^[\w-]+\.\w+$/.test(name))
            throw new Error("a name has no folders and an extension");
          assets.change((all) => {
            all[name] = text;
          });
          documents.publish("RUNTIME_ASSETS", {
            data: [
              entry("cache-manager-sw", "worker", WORKER_PATH),
              ...Object.keys(assets.value).map((each) =>
                entry(each, "file", `/runtime-assets/${each}`),
              ),
            ],
          });
          return `${settings.contentAddress}/runtime-assets/${name}`;
        },
      },
      buttons: [
        {
          text: "Release",
          switch: "publishAsset",
          fields: {
            name: { label: "Name", value: "notice.txt", required: true },
            text: { label: "Text", value: "1", required: true },
          },
        },
      ],
    };
  },
});
export default runtimeAssetsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    runtimeAssets: typeof runtimeAssetsSubject;
  }
}
