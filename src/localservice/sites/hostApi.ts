import { Hono } from "hono";
import { getCookie } from "hono/cookie";
import { nanoid } from "nanoid";

import { EnableState, LiveStatus, PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import { type Account, type Accounts, avatarOf } from "#localservice/accounts.ts";
import { Refusal } from "#localservice/answer.ts";
import type { Audience } from "#localservice/audience.ts";
import type { Explanations } from "#localservice/explanations.ts";
import { goods, goodsNames, goodsOf } from "#localservice/goods.ts";
import type { Live, LivePlan, Lives } from "#localservice/lives.ts";
import type { PushHub } from "#localservice/pushHub.ts";
import type { Seals } from "#localservice/seals.ts";
import { oneDeed } from "#localservice/sites/oneDeed.ts";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

interface Parts {
  accounts: Accounts;
  audience: Audience;
  endLive(live: Live): void;
  explanations: Explanations;
  lives: Lives;
  push: PushHub;
  seals: Seals;
  storage: ObjectStorage;
}
export type HostApi = ReturnType<typeof hostApi>;
const LINK_SECONDS = 600;

/** What the service's own pages ask for the host who is signed in: his lives, made and changed. */
export function hostApi(parts: Parts) {
  const { accounts, audience, endLive, explanations, lives, push, seals, storage } = parts;
  const api = new Hono<{ Variables: { account: Account } }>();

  api.use(async (c, next) => {
    const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
    if (!account) return c.json({ message: "请先登录", login: settings.loginAddress }, 401);
    // a page of another site can send a plain form with the host's cookies, but never this type
    if (c.req.method !== "GET" && c.req.header("Content-Type") !== "application/json")
      return c.json({ message: "请求格式错误" }, 415);
    c.set("account", account);
    return next();
  });
  api.use(oneDeed());
  api.onError((error, c) => {
    if (!(error instanceof Refusal)) throw error;
    return c.json({ message: error.ret.split("::")[1] }, 400);
  });

  const shown = (live: Live) => {
    const { streamKey: _, ...rest } = live;
    return {
      ...rest,
      coverImg: avatarOf(live.accountId),
      onAir: lives.status(live) === LiveStatus.LIVE,
      watch: `${settings.livePlatformAddress}/watch/${live.id}`,
      figures: `${settings.pageAddress}/app/mqv/live-data-screen/index.html?liveId=${live.id}`,
    };
  };

  api.get("/lives", (c) => c.json(lives.of(c.var.account).map(shown)));
  api.post("/lives", async (c) =>
    c.json(shown(lives.create(c.var.account, planIn(await c.req.json<unknown>())))),
  );
  api.put("/lives/:id", async (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    lives.edit(live, planIn(await c.req.json<unknown>()));
    return c.json(shown(live));
  });
  api.post("/lives/:id/end", (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    endLive(live);
    return c.json(shown(live));
  });
  /** What goes on in the room, for the pages beside the picture. */
  api.get("/lives/:id/room", (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const hostId = c.var.account.id;
    return c.json({
      ...shown(live),
      hostId,
      watching: audience.watching(live.id),
      visitors: audience.visitors(live.id),
      comments: audience.comments(live.topic),
      said: audience.commentCount(live.topic),
      speakers: audience.speakers(live.topic).filter(({ id }) => id !== hostId),
      gifts: audience.gifts(live.id),
      givers: audience.givers(live.id),
      callers: audience.callers(live.topic).length,
    });
  });
  api.post("/lives/:id/comments", async (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const { content } = await c.req.json<{ content?: unknown }>();
    const text = typeof content === "string" ? content.trim() : "";
    if (text === "" || text.length > 200)
      throw new Refusal("FAIL_BIZ_COMMENT::消息为 1 至 200 个字");
    const { id, nick } = c.var.account;
    return c.json(audience.say(live.topic, nick, text, id));
  });
  /** Gives a prize away, and tells everybody who has it. */
  api.post("/lives/:id/winners", (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const { id, nick } = c.var.account;
    const winner = audience.drawWinner(live.topic, id);
    audience.say(live.topic, nick, `恭喜 ${winner} 中奖！`, id);
    return c.json({ nick: winner });
  });
  /** What the host has to sell; `chosen` are those that viewers can buy in this live. */
  api.get("/lives/:id/goods", (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    return c.json({
      goods,
      chosen: goodsOf(live),
      explained: explanations.of(live)?.itemId,
      isWaiting: explanations.isWaiting(live),
      onAir: lives.isOnAir(live),
    });
  });
  /** Which of them the host talks about from now on; none without an `id`. */
  api.put("/lives/:id/explained", async (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const { id } = await c.req.json<{ id?: unknown }>();
    const item = goodsOf(live).find((each) => each.id === id);
    if (id !== undefined && !item) throw new Refusal("FAIL_BIZ_GOODS::商品已下架");
    if (item && !lives.isOnAir(live)) throw new Refusal("FAIL_BIZ_OFF_AIR::开播后才能讲解商品");
    const isHeard = item ? explanations.begin(live, item.id) : explanations.end(live);
    if (!isHeard) throw new Refusal("FAIL_BIZ_OFFLINE::工作台未连接，请稍后重试");
    return c.json({});
  });
  api.put("/lives/:id/goods", async (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const { ids } = await c.req.json<{ ids?: unknown }>();
    if (!Array.isArray(ids) || !ids.every((id) => Object.hasOwn(goodsNames, String(id))))
      throw new Refusal("FAIL_BIZ_GOODS::商品不存在");
    lives.edit(live, { goods: ids as string[] });
    const explained = explanations.of(live);
    if (explained && !ids.includes(explained.itemId)) explanations.end(live);
    return c.json({});
  });
  /** A picture over the programme, as a PNG's data address; an empty one takes it away. */
  api.put("/lives/:id/sticker", async (c) => {
    const live = lives.own(c.req.param("id"), c.var.account);
    const { picture } = await c.req.json<{ picture?: unknown }>();
    const [, png = ""] = /^data:image\/png;base64,(.+)$/.exec(String(picture)) ?? [];
    if (!png && picture !== "") throw new Refusal("FAIL_BIZ_PICTURE::图片格式错误");
    // the program leaves them out of a wide picture
    if (live.landscape) throw new Refusal("FAIL_BIZ_LANDSCAPE::横屏直播不支持贴片");
    const path = `/ovlivestudio-public/stickers/${nanoid()}.png`;
    const picUrl = png && (await storage.keepPicture(path, new Blob([Buffer.from(png, "base64")])));
    const receivers = push.send(live.topic, {
      msgHeader: { subType: PushMessageType.PASTER_REAL },
      msgData: { liveId: live.id, mode: EnableState[png ? "ENABLE" : "UNABLE"], picUrl },
    });
    if (receivers === 0) throw new Refusal("FAIL_BIZ_OFFLINE::工作台未连接，请稍后重试");
    return c.json({});
  });
  /** Opens the live in the program. */
  api.get("/lives/:id/link", (c) => {
    const { id } = lives.own(c.req.param("id"), c.var.account);
    const token = seals.ticket("link", { accountId: c.var.account.id }, LINK_SECONDS);
    return c.json({ link: `ovpclive://choice-live?liveId=${id}&token=${token}` });
  });
  return api;
}

function planIn(body: unknown): LivePlan {
  const { title, landscape, onlyPrivacy, appointmentTime } = body as Record<string, unknown>;
  const name = typeof title === "string" ? title.trim() : undefined;
  if (name === "" || (name && name.length > 30))
    throw new Refusal("FAIL_BIZ_TITLE::标题为 1 至 30 个字");
  return {
    ...(name && { title: name }),
    ...(typeof landscape === "boolean" && { landscape }),
    ...(typeof onlyPrivacy === "boolean" && { onlyPrivacy }),
    ...(typeof appointmentTime === "number" && { appointmentTime }),
  };
}
