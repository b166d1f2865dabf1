import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { giftFilms } from "#localservice/looks/giftFilms.ts";
import { materialsOf } from "#localservice/looks/libraries.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

/** The category of what faces wear. */
const PROPS = "28002-0";

const giftsSubject = subject({
  title: "Gifts",
  documents: {
    gifts: {
      ids: ["86446ce366954da0a203c0cdd4f3ee2e", "a8a3c24a317d47d39dbcbd4ce52bf4c6"],
      /** The time is in seconds. */
      content: { giftEffectConfig: { giftQueueLength: 20, giftMaxValidTime: 60 } },
    },
  },
  permissions: ["enablePlayFaceGiftEffects", "enablePlayGiftEffects"],
  open: ({ audience, folder, live, tell }) => {
    const films = madeMedia(folder, "gifts", giftFilms);
    return {
      switches: {
        /** The host's program hears of it and shows it in its lists. */
        async sendGift(wish: {
          liveId: string;
          nick: string;
          gift: string;
          count?: number;
          level?: 1 | 2 | 3;
          /** The host wears it for some seconds. */
          isForFace?: boolean;
        }) {
          const { liveId, nick, gift: name, count = 1, level = 3, isForFace = false } = wish;
          const { id } = audience.give(live(liveId).id, { nick, name, count });
          const film = `/made/gifts/${level}.webm`;
          await films.request(film, { method: "HEAD" }); // one that is still being made would not be played
          const giftEffectInfo = {
            giftId: name,
            transactionId: id,
            giftLevel: level,
            animationMp4: settings.contentAddress + film,
            giftName: name,
            nickName: nick,
            giftCount: count,
            ...(isForFace && { faceGift: true, faceGiftUrl: materialsOf(PROPS)[0]?.resourceUrl }),
          };
          tell(liveId, {
            msgHeader: { subType: PushMessageType.REWARD_ALPHA_PLAYER, messageId: id },
            msgData: JSON.stringify({ giftEffectInfo }),
          });
        },
      },
      buttons: [
        {
          text: "Give",
          switch: "sendGift",
          fields: {
            liveId: { label: "Live", type: "live" },
            nick: { label: "Viewer", value: "小满", required: true },
            gift: { label: "Gift", value: "青瓷杯", required: true },
            count: { label: "Count", type: "number", value: 1 },
            level: { label: "Level, 1 is the highest", type: "number", value: 3 },
            isForFace: { label: "for the host's face", type: "checkbox" },
          },
        },
      ],
      sites: [[settings.contentAddress, films]],
    };
  },
});
export default giftsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    gifts: typeof giftsSubject;
  }
}
