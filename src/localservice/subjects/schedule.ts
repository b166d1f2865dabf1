import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { ANCHOR_TOPIC_PREFIX } from "#gateway/protocol/pushMessage.ts";
import { goods, goodsNames } from "#localservice/goods.ts";
import { materialsOf } from "#localservice/looks/libraries.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

const CLIP =
  "-f lavfi -i mandelbrot=size=360x640:rate=25 -f lavfi -i sine=frequency=523 -t 4 -c:v libx264 -preset ultrafast -pix_fmt yuv420p -c:a aac";
/** The category of goods' cards. */
const CARDS = "COMMON-0";

function cardOf(itemId: string): string | undefined {
  const item = goods.find(({ id }) => id === itemId);
  return materialsOf(CARDS).find(({ name }) => name === item?.name)?.resourceUrl;
}

const address = (name: string) => `${settings.contentAddress}/made/schedule/${name}`;

/** What the service adds to the programmes of all hosts at its own time: short clips, and cards of goods. */
const scheduleSubject = subject({
  title: "Scheduled clips and cards",
  open({ folder, live, lives, push }) {
    /** By live; each is answered until the next one. */
    const cards = new Map<string, object>();
    return {
      answers: {
        fetchGlobalAtmosphere: {
          nextTime: 30,
          filterTime: 120,
          globalAtmosphereConfig: [],
          darenTags: [],
        },
        pollAiCard: ({ liveId }, account) => ({
          cardInfo: cards.get(lives.own(liveId, account).id),
          useSmallPollThreshold: 60_000,
          smallPollFrequency: 3000,
          bigPollFrequency: 10_000,
        }),
      },
      switches: {
        scheduleClip: ({ seconds }: { seconds: number }) => {
          const date = Date.now() + seconds * 1000;
          return push.send(ANCHOR_TOPIC_PREFIX + settings.anchorTopic, {
            msgHeader: { subType: PushMessageType.GLOBAL_ANCHOR_TOTAL },
            msgData: [
              {
                uniqId: `clip-${date}`,
                tag: "-1",
                date,
                materialLocationPC: [address("clip.mp4")],
                pcMD5: "clip.mp4",
              },
            ],
          });
        },
        showGoodsCard: ({ liveId, itemId = "1001" }: { liveId: string; itemId?: string }) => {
          const { id } = live(liveId);
          cards.set(id, {
            liveId: id,
            itemId,
            templateId: "1",
            effectiveTime: Date.now(),
            cardApplyScene: 0,
            infoCards: [{ picUrl: cardOf(itemId) }],
          });
        },
      },
      buttons: [
        {
          text: "Schedule a clip",
          switch: "scheduleClip",
          fields: { seconds: { label: "Seconds from now", type: "number", value: 60 } },
        },
        {
          text: "Card of goods",
          switch: "showGoodsCard",
          fields: {
            liveId: { label: "Live", type: "live" },
            itemId: { label: "Item", options: goodsNames },
          },
        },
      ],
      sites: [[settings.contentAddress, madeMedia(folder, "schedule", { "clip.mp4": CLIP })]],
    };
  },
});
export default scheduleSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    schedule: typeof scheduleSubject;
  }
}
