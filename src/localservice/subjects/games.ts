import { subject } from "#localservice/subject.ts";

/** Games that viewers play with. */
const gamesSubject = subject({
  title: "Games",
  permissions: ["zdvLiveGameEnable60fps"],
  open: () => ({
    answers: {
      gameTokenHeartbeat: ({ token }) => ({ token, heartbeatInterval: 2000 }),
    },
  }),
});
export default gamesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    games: typeof gamesSubject;
  }
}
