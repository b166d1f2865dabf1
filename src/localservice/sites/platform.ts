/*
 * Puts together the live platform's routes over the parts it is given: answers for the program's
 * windows, the host's console and the viewers' page. Viewers' requests below `/watch/:id/` first
 * pass a check that the live exists and may be seen. Their page then asks for the state, sends
 * comments and fetches the stream, either as one running film or from what is kept.
 */
import { Hono } from "hono";
import { getCookie } from "hono/cookie";
import { nanoid } from "nanoid";

import { LiveRoomStatus } from "#common/live.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Accounts } from "#localservice/accounts.ts";
import type { Audience, Comment } from "#localservice/audience.ts";
import { goodsOf } from "#localservice/goods.ts";
import type { SettingsOfHosts } from "#localservice/hostSettings.ts";
import type { Ingest } from "#localservice/ingest.ts";
import { type Live, type Lives, ownerOf } from "#localservice/lives.ts";
import consolePage from "#localservice/pages/console.html?raw";
import watchPage from "#localservice/pages/watch.html?raw";
import { playlistPath } from "#localservice/recording.ts";
import type { HostApi } from "#localservice/sites/hostApi.ts";
import { keptStreams } from "#localservice/sites/keptStreams.ts";
import { forProgramPages } from "#localservice/sites/programPages.ts";
import { FILM, runningStream } from "#localservice/sites/runningStream.ts";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

interface Parts {
  accounts: Accounts;
  audience: Audience;
  host: HostApi;
  hostSettings: SettingsOfHosts;
  ingest: Ingest;
  lives: Lives;
  storage: ObjectStorage;
}

/** The live platform: the host's console, the viewers' page, and what the program asks it directly. */
export function platformSite(parts: Parts): Hono {
  const { accounts, audience, host, hostSettings, ingest, lives, storage } = parts;
  const site = new Hono();

  // Must stand before the routes it covers, since Hono runs handlers in the order they are
  // registered.
  site.use("/api/front/*", forProgramPages());
  site.get("/api/front/zdv/checkImpGuaranteeUser", (c) => c.json({ model: false }));
  site.get("/api/front/zdv/getGlimmonConfig", (c) => c.json({ model: {} }));

  // goods that the host has held into the camera
  site.use("/restful/api/*", forProgramPages());
  site.post("/restful/api/itemLighting/pic/upload", async (c) => {
    const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
    if (!account) return c.json({ message: "请先登录" }, 401);
    const { file } = await c.req.parseBody();
    // A form field sent as plain text arrives as a string, and a missing one as undefined; both
    // are refused here.
    if (!(file instanceof File)) return c.json({ message: "请选择图片" }, 400);
    // A fresh name for each upload, so that a later picture does not replace an earlier one of the
    // same account.
    const path = `/ovlivestudio-public/itemLighting/${account.id}/${nanoid()}.png`;
    return c.json({ data: { itemPicUrl: await storage.keepPicture(path, file) } });
  });

  site.get("/restful/index/home/dashboard", (c) => c.html(consolePage));
  site.get("/restful/index/live/control", (c) => c.html(consolePage));
  site.route("/host", host);

  /** The live, if whoever asks may see it. */
  const visible = (id: string, session: string | undefined): Live | undefined => {
    // For a private live, only a visitor whose owner is the live's account gets it. Anyone else
    // gets undefined, just as for an unknown id, so the answer does not tell that the live exists.
    const live = lives.byId(id);
    const visitor = accounts.signedIn(session);
    if (live?.onlyPrivacy && !(visitor && ownerOf(visitor) === live.accountId)) return undefined;
    return live;
  };
  /** Those of hosts stay. */
  const withoutName = (comment: Comment): Comment =>
    accounts.byId(comment.publisherId)
      ? comment
      : { ...comment, publisherId: "", publisherNick: "观众" };
  site.get("/watch/:id", (c) => c.html(watchPage));
  // Registered ahead of the state, comment and stream routes, which rely on it: they take the live
  // as found without checking again. The page above has already answered by then, so it opens for
  // any id.
  site.use("/watch/:id/*", async (c, next) => {
    const live = visible(c.req.param("id"), getCookie(c, LoginCookie.SESSION));
    return live ? next() : c.json({ message: "直播不存在" }, 404);
  });
  site.get("/watch/:id/state", (c) => {
    const live = lives.byId(c.req.param("id"))!;
    const viewer = c.req.query("viewer");
    // Told before the viewers are counted below. A request without `viewer` reads the state
    // without being noted.
    if (viewer) audience.see(live.id, viewer, c.req.query("nick")?.slice(0, 20));
    // There may be no push: then `onAir` is false and `playlist` drops out of the JSON. A push
    // that has ended is not on air either, but still gives its playlist.
    const push = ingest.shownPush(live.id);
    const comments = audience.comments(live.topic).slice(-50);
    const hidesNames = hostSettings.of(live.accountId).hideNickStatus === 1;
    return c.json({
      title: live.title,
      landscape: live.landscape,
      host: accounts.byId(live.accountId)?.nick,
      ended: live.roomStatus === LiveRoomStatus.END,
      onAir: Boolean(push && !push.until),
      playlist: push && playlistPath(push),
      viewers: audience.watching(live.id),
      goods: goodsOf(live),
      comments: hidesNames ? comments.map(withoutName) : comments,
    });
  });
  site.post("/watch/:id/comments", async (c) => {
    const live = lives.byId(c.req.param("id"))!;
    const { nick, content } = await c.req.json<{ nick?: string; content?: string }>();
    // Blank text is refused, yet what is kept is not trimmed, only cut to 200 characters. A
    // missing or empty nick becomes the general name for viewers.
    if (!content?.trim()) return c.json({ message: "请输入评论" }, 400);
    return c.json(audience.say(live.topic, nick?.slice(0, 20) || "观众", content.slice(0, 200)));
  });
  // Must come before the wider route below, which matches this path too.
  // `/watch/7/stream/0/film.mp4` runs as one film; other names under `stream` go to the kept
  // files.
  site.get(`/watch/:id{\\d+}/stream/:since{\\d+}/${FILM}`, runningStream(ingest));
  site.get("/watch/:id/stream/*", keptStreams(ingest));
  return site;
}
