import type { Unheard } from "#streaming/state/microphone.ts";

/** What is known of the host's stream. */
export interface StreamFacts {
  /** Viewers have a picture, be it the last one. */
  readonly isSeen: boolean;
  /** They see nothing new: the line is down, or the program that sends stands still. */
  readonly stillBy: "line" | "program" | undefined;
  /** The room is open, and nobody is on his way to it. */
  readonly isPaused: boolean;
  /** Only he can see it. */
  readonly isPrivate: boolean;
  readonly unheard: Unheard | undefined;
}

/** What he reads of it, for as long as it is so, and where. */
export interface StreamWords {
  /** At the head of the desk; `isTimed`: with how long it has been going on. */
  readonly sign:
    | { readonly text: string; readonly isOn: boolean; readonly isTimed: boolean }
    | undefined;
  /** Round the picture that viewers see. */
  readonly frame: "public" | "private" | "trouble" | undefined;
  /** Above the microphone, and nowhere else then. */
  readonly voice: Unheard | undefined;
  /** Over everything: what he cannot see otherwise. */
  readonly notice: string | undefined;
}

/** Every place that speaks of the stream draws what stands here, so no two of them contradict each other. */
export function wordsOfStream(facts: StreamFacts): StreamWords {
  const { isSeen, stillBy, isPaused, isPrivate, unheard } = facts;
  const isOn = isSeen && stillBy === undefined;
  const paused = isPrivate ? "已暂停" : "直播已暂停"; // beside "仅自己可见"
  const text = isOn ? "直播中" : isSeen ? "推流已中断" : isPaused ? paused : undefined;
  return {
    sign: text === undefined ? undefined : { text, isOn, isTimed: isOn },
    frame: isOn ? (isPrivate ? "private" : "public") : isSeen ? "trouble" : undefined,
    voice: isSeen ? unheard : undefined,
    notice:
      isSeen && stillBy === "program" ? "程序没有响应，观众暂时看不到新的画面，请稍候" : undefined,
  };
}
