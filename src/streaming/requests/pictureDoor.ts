import { REQUEST_TIMEOUT } from "#common/mainChannels.ts";
import type { Answer } from "#streaming/state/answers.ts";
import { mayChangePicture, oncePictureIsThere } from "#streaming/state/pictureIsThere.ts";

type Act = Answer["act"];

/** What is kept for longer is done no more: who asked has given up, and the host has gone on. */
const doors: Readonly<Record<Answer["meanwhile"], (act: Act) => Act>> = {
  done: (act) => act,
  kept: (act) => {
    const once = oncePictureIsThere((heard: number, ...said: Parameters<Act>) =>
      performance.now() - heard < REQUEST_TIMEOUT ? act(...said) : undefined,
    );
    return (...said) => once(performance.now(), ...said);
  },
  refused:
    (act) =>
    (...said) =>
      mayChangePicture() ? act(...said) : undefined,
};

/** Behind it there is a picture, for every answer that needs one. */
export const behindDoor = (answer: Answer): Answer => ({
  ...answer,
  act: doors[answer.meanwhile](answer.act),
});
