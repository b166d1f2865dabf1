import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { goodsNames } from "#localservice/goods.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

interface Film {
  itemId: string;
  videoUrl: string;
  materialId: string;
}
const FILM =
  "-f lavfi -i testsrc2=size=360x640:rate=25 -f lavfi -i sine=frequency=330 -t 10 -c:v libx264 -preset ultrafast -pix_fmt yuv420p -c:a aac";

/** The short film of the goods that the host is talking about: the program shows it in his place. */
const goodsFilmSubject = subject({
  title: "Film of the goods",
  open({ folder, live, lives, tell }) {
    /** By live. The program asks again and again, and a message tells it at once. */
    const shown = new Map<string, Film>();
    return {
      answers: {
        queryCurrentSpeaking: ({ liveId }, account) => ({
          ...shown.get(lives.own(liveId, account).id),
          pollInterval: 5,
        }),
      },
      switches: {
        showGoodsFilm: ({ liveId, itemId = "1001" }: { liveId: string; itemId?: string }) => {
          const { id } = live(liveId);
          const film = {
            itemId,
            videoUrl: `${settings.contentAddress}/made/goods/film.mp4`,
            materialId: `film-${itemId}`,
          };
          shown.set(id, film);
          return tell(id, {
            msgHeader: { subType: PushMessageType.SHORT_VIDEO_UPDATE, extParams: { isAdd: true } },
            msgData: {
              itemId,
              liveId: id,
              extendVal: { itemMaterialUrl: film.videoUrl, itemMaterialId: film.materialId },
            },
          });
        },
        hideGoodsFilm: ({ liveId }: { liveId: string }) => {
          shown.delete(liveId);
          return tell(liveId, {
            msgHeader: { subType: PushMessageType.STOP_SHORT_VIDEO },
            msgData: {},
          });
        },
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
      sites: [[settings.contentAddress, madeMedia(folder, "goods", { "film.mp4": FILM })]],
    };
  },
});
export default goodsFilmSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    goodsFilm: typeof goodsFilmSubject;
  }
}
