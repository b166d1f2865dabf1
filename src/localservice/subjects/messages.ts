import { settings } from "#common/settings.ts";
import {
  ANCHOR_TOPIC_PREFIX,
  type PushEvent,
  type PushMessage,
} from "#gateway/protocol/pushMessage.ts";
import { subject } from "#localservice/subject.ts";

/** Any push message; those of a matter have buttons of their own there. */
const messagesSubject = subject({
  title: "Push message",
  open: ({ live, push }) => ({
    switches: {
      push: (sent: {
        /** A live's id; the topic of all hosts when absent. */
        liveId?: string;
        message: PushMessage;
        event?: PushEvent;
      }) => {
        const topic = sent.liveId
          ? live(sent.liveId).topic
          : ANCHOR_TOPIC_PREFIX + settings.anchorTopic;
        return { receivers: push.send(topic, sent.message, sent.event) };
      },
    },
    buttons: [
      {
        text: "Send",
        switch: "push",
        fields: {
          liveId: { label: "Live (all hosts when empty)" },
          message: {
            label: "Message",
            type: "json",
            value: '{ "msgHeader": { "subType": 880000262 }, "msgData": { "content": "你好" } }',
          },
        },
      },
    ],
  }),
});
export default messagesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    messages: typeof messagesSubject;
  }
}
