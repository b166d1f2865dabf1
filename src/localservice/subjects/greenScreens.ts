import { randomUUID } from "node:crypto";

import { Hono } from "hono";
import { getCookie } from "hono/cookie";
import { cors } from "hono/cors";
import { nanoid } from "nanoid";

import { settings } from "#common/settings.ts";
import type { Background } from "#gateway/protocol/calls/greenMaterial.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Account } from "#localservice/accounts.ts";
import { goods } from "#localservice/goods.ts";
import { SavedState } from "#localservice/savedState.ts";
import { aiBackgrounds } from "#localservice/sites/aiBackgrounds.ts";
import { judgeKeying, type KeyingTask } from "#localservice/sites/judgeKeying.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

const scenes = [
  ["studio", "演播室", "0x20343c", "0x7fb7bd"],
  ["evening", "傍晚", "0x2b1d2f", "0xe0a070"],
  ["linen", "亚麻布", "0xcfc4b4", "0xf4ede2"],
  ["forest", "林间", "0x16241a", "0x8fb58a"],
] as const;
const picture = (dark: string, light: string) =>
  `-f lavfi -i gradients=s=720x1280:c0=${dark}:c1=${light}:x0=0:y0=0:x1=500:y1=1280:nb_colors=2 -frames:v 1`;
const ofService = scenes.map(([id, title], index): Background => ({
  id: `service-${id}`,
  title,
  url: `${settings.contentAddress}/made/backgrounds/${id}.png`,
  type: "background",
  generateSource: "system",
  itemId: goods[index]?.id, // each of the goods has its room
}));

/** What hangs behind hosts: pictures in place of a green cloth, and how well the cloth is cut out. */
const greenScreensSubject = subject({
  title: "Green screens",
  open(service) {
    const { folder, accounts, rooms, storage } = service;
    const own = new SavedState<Record<string, Background[]>>(folder, "backgrounds", () => ({}));
    const tasks = new Map<string, Promise<object>>();
    const add = (account: Account, made: Pick<Background, "title" | "url" | "generateSource">) =>
      own.change((all) => {
        const id = randomUUID();
        all[account.id] = [{ ...made, id, type: "background" }, ...(all[account.id] ?? [])];
        return { id };
      });

    const platform = new Hono();
    platform.use("/live/action.do", cors({ origin: (origin) => origin, credentials: true }));
    platform.post("/live/action.do", async (c) => {
      const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
      if (!account) return c.json({ success: false, msgInfo: "请先登录" });
      const { filedata } = await c.req.parseBody();
      if (!(filedata instanceof File)) return c.json({ success: false, msgInfo: "请选择图片" });
      const qfsFilePath = `${account.id}/${nanoid()}.${filedata.type.split("/")[1] ?? "png"}`;
      await storage.keepPicture(`/ovlivestudio-public/qfscom/${qfsFilePath}`, filedata);
      return c.json({ success: true, model: { qfsFilePath } });
    });

    return {
      answers: {
        listBackgrounds: ({ pageNum, pageSize, generateSource: origin }, account) => {
          const all = [...(own.value[account.id] ?? []), ...ofService].filter(
            ({ generateSource }) => !origin || generateSource === origin,
          );
          const end = pageNum * pageSize;
          return { list: all.slice(end - pageSize, end), hasNext: end < all.length };
        },
        createBackground: ({ title, url, generateSource }, account) =>
          add(account, { title, url, generateSource }),
        updateBackground: ({ id, title, url }, account) =>
          own.change((all) => {
            all[account.id] = (all[account.id] ?? []).map((each) =>
              each.id === id ? { ...each, title, url } : each,
            );
            return { id };
          }),
        submitGreenScreenTask: ({ request }) => {
          const requestId = randomUUID();
          tasks.set(
            requestId,
            judgeKeying(JSON.parse(request) as KeyingTask, (address) => storage.fileAt(address)),
          );
          const model = { requestId, pollingTime: 1, reqExpireTime: 30 };
          return { result: JSON.stringify({ success: true, model }) };
        },
        getGreenScreenResult: async ({ request }) => {
          const { requestId = "" } = JSON.parse(request) as { requestId?: string };
          const model = await tasks.get(requestId);
          tasks.delete(requestId);
          return { result: JSON.stringify({ success: model !== undefined, model }) };
        },
      },
      switches: {
        recommendKeying({ account: name, config }: { account: string; config: object }) {
          const mediaSdkConfigList = [{ type: "green_screen", config }];
          const message = { traceId: randomUUID(), mediaSdkConfigList };
          return { isHeard: rooms.recommend(service.account(name).id, message) };
        },
      },
      buttons: [
        {
          text: "Recommend settings",
          switch: "recommendKeying",
          fields: {
            account: { label: "Account", required: true },
            config: {
              label: "Settings",
              type: "json",
              value: '{ "GreenScreenType": "green", "GreenScreenSimilarity": "0.5" }',
            },
          },
        },
      ],
      sites: [
        [settings.livePlatformAddress, platform],
        [
          settings.livePlatformAddress,
          aiBackgrounds({
            accounts,
            storage,
            keep: (account, made) => add(account, { ...made, generateSource: "ai" }),
          }),
        ],
        [
          settings.contentAddress,
          madeMedia(
            folder,
            "backgrounds",
            Object.fromEntries(
              scenes.map(([id, , dark, light]) => [`${id}.png`, picture(dark, light)]),
            ),
          ),
        ],
      ],
    };
  },
});
export default greenScreensSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    greenScreens: typeof greenScreensSubject;
  }
}
