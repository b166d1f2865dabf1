import { subject } from "#localservice/subject.ts";

/** Who watches a live, and what they say. */
const audienceSubject = subject({
  title: "Audience",
  open({ audience, live, lives }) {
    return {
      answers: {
        fetchLatestComments: ({ topic }) => ({ comments: audience.comments(topic).slice(-200) }),
        fetchUserList: ({ liveId }, account) => ({
          baseOnlineUserDataList: audience
            .entries(lives.own(liveId, account).id)
            .map(({ id, nick, time }) => ({
              userNickname: nick,
              simpleUserEventData: { id, type: "enter", text: "来了", time },
            })),
        }),
        fetchStatsBoard: ({ liveId }, account) => {
          const { id, topic } = lives.own(liveId, account);
          return {
            statistics: [
              { name: "在线人数", number: audience.watching(id) },
              { name: "评论数", number: audience.commentCount(topic) },
            ],
            pollInterval: 10_000,
          };
        },
        pullInteractFaces: { list: [] },
      },
      switches: {
        enter: ({ liveId, nick }: { liveId: string; nick: string }) =>
          audience.see(live(liveId).id, `entered-${nick}-${Date.now()}`, nick),
        comment: ({ liveId, nick, content }: { liveId: string; nick: string; content: string }) =>
          audience.say(live(liveId).topic, nick, content),
      },
      buttons: [
        {
          text: "Come in",
          switch: "enter",
          fields: {
            liveId: { label: "Live", type: "live" },
            nick: { label: "Viewer", value: "小满", required: true },
          },
        },
        {
          text: "Comment",
          switch: "comment",
          fields: {
            liveId: { label: "Live", type: "live" },
            nick: { label: "Viewer", value: "小满", required: true },
            content: { label: "What the viewer says", value: "这个多少钱？", required: true },
          },
        },
      ],
    };
  },
});
export default audienceSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    audience: typeof audienceSubject;
  }
}
