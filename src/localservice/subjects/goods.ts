import { Hono } from "hono";

import { settings } from "#common/settings.ts";
import { goodsNames } from "#localservice/goods.ts";
import { explainedCard } from "#localservice/looks/explainedCard.ts";
import { goodsFilms } from "#localservice/looks/goodsFilms.ts";
import { asPng } from "#localservice/looks/packages.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

const SEEN = 2;

const cards = new Hono();
cards.get("/goods/:id/card.png", async (c) => {
  const drawn = explainedCard(c.req.param("id"));
  if (!drawn) return c.notFound();
  return c.body(await asPng(drawn), 200, { "Content-Type": "image/png" });
});

const filmFields = {
  liveId: { label: "Live", type: "live" },
  itemId: { label: "Item", options: goodsNames },
} as const;

/** The goods that a host talks about, as the buttons of his own list say; their film is only shown from here. */
const goodsSubject = subject({
  title: "Goods that are explained",
  open({ explanations, folder, live, lives }) {
    const films = madeMedia(
      folder,
      "goods",
      Object.fromEntries(Object.entries(goodsFilms).map(([id, film]) => [`${id}.mp4`, film])),
    );
    return {
      answers: {
        queryCurrentSpeaking({ liveId }, account) {
          const own = lives.own(liveId, account);
          const itemId = explanations.of(own)?.itemId;
          return { ...(itemId && { itemId }), ...explanations.filmOf(own), pollInterval: 5 };
        },
        pollAiCard: ({ liveId }, account) => ({
          cardInfo: explanations.cardOf(lives.own(liveId, account)),
          useSmallPollThreshold: 60_000,
          smallPollFrequency: 3000,
          bigPollFrequency: 10_000,
        }),
        reportAiCardPlayStatus({ liveId, itemId, playStatus }, account) {
          if (playStatus === SEEN) explanations.noteSeen(lives.own(liveId, account), itemId);
          return {};
        },
      },
      switches: {
        showGoodsCard: ({ liveId, itemId = "1001" }: { liveId: string; itemId?: string }) =>
          explanations.begin(live(liveId), itemId),
        hideGoodsCard: ({ liveId }: { liveId: string }) => explanations.end(live(liveId)),
        async showGoodsFilm({ liveId, itemId = "1001" }: { liveId: string; itemId?: string }) {
          const film = `/made/goods/${itemId}.mp4`;
          await films.request(film, { method: "HEAD" }); // one that is still being made would not be played
          return explanations.showFilm(live(liveId), {
            itemId,
            videoUrl: settings.contentAddress + film,
            materialId: `film-${itemId}`,
          });
        },
        hideGoodsFilm: ({ liveId }: { liveId: string }) => explanations.hideFilm(live(liveId)),
      },
      buttons: [
        { text: "Explain", switch: "showGoodsCard", fields: filmFields },
        { text: "End", switch: "hideGoodsCard", fields: { liveId: filmFields.liveId } },
        { text: "Show their film", switch: "showGoodsFilm", fields: filmFields },
        { text: "Take it away", switch: "hideGoodsFilm", fields: { liveId: filmFields.liveId } },
      ],
      sites: [
        [settings.contentAddress, cards],
        [settings.contentAddress, films],
      ],
    };
  },
});
export default goodsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    goods: typeof goodsSubject;
  }
}
