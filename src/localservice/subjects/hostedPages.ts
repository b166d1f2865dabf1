import { strToU8, zipSync } from "fflate";
import { Hono } from "hono";

import { settings } from "#common/settings.ts";
import { shopCard } from "#localservice/looks/goodsCards.ts";
import { asPng } from "#localservice/looks/packages.ts";
import { subject } from "#localservice/subject.ts";

const files = import.meta.glob<string>("../pages/hosted/*", {
  query: "?raw",
  import: "default",
  eager: true,
});
const file = (name: string): string => files[`../pages/hosted/${name}`] ?? "";

const LIST = "/app/brivo/ovra-commodity-list/index.html";

const market = new Hono();
const script = { "Content-Type": "text/javascript; charset=utf-8" };
market.get("/hosted/bridge.js", (c) => c.body(file("bridge.js"), 200, script));
market.get(LIST, (c) => c.html(file("commodityList.html")));
market.get("/app/brivo/ovra-commodity-selector/index.html", (c) =>
  c.html(file("commoditySelector.html")),
);
market.get("/app/mqv/app-live-interact-commodity/home/index.html", (c) =>
  c.html(file("commoditySelector.html")),
);
market.get("/app/mqv/live-game/index.html", (c) => c.html(file("game.html")));
market.get("/hosted/bubbles.zip", (c) =>
  c.body(new Uint8Array(zipSync({ bubbles: strToU8(file("bubbles.sh")) })), 200, {
    "Content-Type": "application/zip",
    "Content-Disposition": 'attachment; filename="bubbles.zip"',
  }),
);

const platform = new Hono();
platform.get("/hosted/bridge.js", (c) => c.body(file("bridge.js"), 200, script));
platform.get("/restful/index/live/decoration/informationcard", (c) =>
  c.html(file("informationCard.html")),
);
platform.get("/hosted/card.png", async (c) =>
  c.body(await asPng(shopCard(c.req.query("name") ?? "")), 200, { "Content-Type": "image/png" }),
);

/** Pages that the program shows in windows and that drive it from there. */
const hostedPagesSubject = subject({
  title: "Pages that drive the program",
  documents: {
    pages: {
      ids: ["780d1942f7af43e384eb7feecae31820", "752db23338b447c78b8fa9316800d642"],
      content: {
        "commodity-list": {
          upgradeUrl: `${settings.pageAddress}${LIST}?theme=dark`,
          downgradeUrl: `${settings.pageAddress}${LIST}?theme=dark`,
        },
      },
    },
  },
  open: () => ({
    answers: { addGameInstall: {} },
    sites: [
      [settings.pageAddress, market],
      [settings.livePlatformAddress, platform],
    ],
  }),
});
export default hostedPagesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    hostedPages: typeof hostedPagesSubject;
  }
}
