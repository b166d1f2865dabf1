import { settings } from "#common/settings.ts";
import { goodsNames } from "#localservice/goods.ts";
import { subject } from "#localservice/subject.ts";

/** The goods that the host is talking about; his own list of them has the same buttons. */
const goodsFilmSubject = subject({
  title: "Film of the goods",
  open: ({ explanations, live, lives }) => ({
    answers: {
      queryCurrentSpeaking: ({ liveId }, account) => ({
        ...explanations.of(lives.own(liveId, account)),
        pollInterval: 5,
      }),
    },
    switches: {
      showGoodsFilm: ({ liveId, itemId = "1001" }: { liveId: string; itemId?: string }) =>
        explanations.begin(live(liveId), itemId),
      hideGoodsFilm: ({ liveId }: { liveId: string }) => explanations.end(live(liveId)),
    },
    buttons: [
      {
        text: "Show",
        switch: "showGoodsFilm",
        fields: {
          liveId: { label: "Live", type: "live" },
          itemId: { label: "Item", options: goodsNames },
        },
      },
      {
        text: "Take away",
        switch: "hideGoodsFilm",
        fields: { liveId: { label: "Live", type: "live" } },
      },
    ],
    sites: [[settings.contentAddress, explanations.films]],
  }),
});
export default goodsFilmSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    goodsFilm: typeof goodsFilmSubject;
  }
}
