import { PushMessageType } from "#common/live.ts";
import { subject } from "#localservice/subject.ts";

interface Punishment {
  liveId: string;
  /** Without it the punishment holds until it is taken back. */
  seconds?: number;
  isSilent?: boolean;
}

/** Viewers of a punished live see a cover, and perhaps hear nothing. */
const punishmentsSubject = subject({
  title: "Punishments",
  open({ lives, live, tell }) {
    const say = (liveId: string, extend: object) =>
      tell(liveId, {
        msgHeader: { subType: PushMessageType.BLACK_SCREEN_SLIENT_VIOLATION },
        msgData: { extend: JSON.stringify(extend) },
      });
    return {
      switches: {
        punish: ({ liveId, seconds, isSilent = false }: Punishment) =>
          say(liveId, {
            isEffect: true,
            isSilent,
            punishId: String(Date.now()),
            ...(seconds && { punishTime: seconds }),
            violateLocation: "直播画面",
            violateReason: "画面中出现违规内容",
          }),
        pardon: ({ liveId }: { liveId: string }) =>
          say(liveId, {
            isEffect: false,
            punishId: lives.punishmentOf(live(liveId))?.["punishId"],
          }),
      },
      buttons: [
        {
          text: "Black out",
          switch: "punish",
          fields: {
            liveId: { label: "Live", type: "live" },
            seconds: { label: "Seconds (until taken back when empty)", type: "number" },
            isSilent: { label: "and silent", type: "checkbox" },
          },
        },
        {
          text: "Take back",
          switch: "pardon",
          fields: { liveId: { label: "Live", type: "live" } },
        },
      ],
    };
  },
});
export default punishmentsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    punishments: typeof punishmentsSubject;
  }
}
