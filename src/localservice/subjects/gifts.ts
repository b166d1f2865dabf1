import { PushMessageType } from "#common/live/pushMessageType.ts";
import { subject } from "#localservice/subject.ts";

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
  open: ({ audience, live, tell }) => ({
    switches: {
      /** The host's program hears of it and shows it in its lists. */
      sendGift(wish: { liveId: string; nick: string; gift: string; count?: number }) {
        const { liveId, nick, gift: name, count = 1 } = wish;
        const { id } = audience.give(live(liveId).id, { nick, name, count });
        const giftEffectInfo = {
          giftId: name,
          transactionId: id,
          giftLevel: 3,
          giftName: name,
          nickName: nick,
          giftCount: count,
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
        },
      },
    ],
  }),
});
export default giftsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    gifts: typeof giftsSubject;
  }
}
