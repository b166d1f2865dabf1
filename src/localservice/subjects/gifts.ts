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
});
export default giftsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    gifts: typeof giftsSubject;
  }
}
