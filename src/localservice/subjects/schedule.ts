import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { ANCHOR_TOPIC_PREFIX } from "#gateway/protocol/pushMessage.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

const CLIP =
  "-f lavfi -i mandelbrot=size=360x640:rate=25 -f lavfi -i sine=frequency=523 -t 4 -c:v libx264 -preset ultrafast -pix_fmt yuv420p -c:a aac";
const address = (name: string) => `${settings.contentAddress}/made/schedule/${name}`;

/** What the service adds to the programmes of all hosts at its own time. */
const scheduleSubject = subject({
  title: "Scheduled clips",
  open({ folder, push }) {
    return {
      answers: {
        fetchGlobalAtmosphere: {
          nextTime: 30,
          filterTime: 120,
          globalAtmosphereConfig: [],
          darenTags: [],
        },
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
      },
      buttons: [
        {
          text: "Schedule a clip",
          switch: "scheduleClip",
          fields: { seconds: { label: "Seconds from now", type: "number", value: 60 } },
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
