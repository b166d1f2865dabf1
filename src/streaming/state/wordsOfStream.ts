import type { Unheard } from "#streaming/state/microphone.ts";

/** What is known of the host's stream. */
export interface StreamFacts {
  /** Viewers have a picture, be it the last one. */
  readonly isSeen: boolean;
  /** They see nothing new: the line is down, or what sends the stream has stopped, or the whole program hangs. */
  readonly stillBy: "line" | "sender" | "program" | undefined;
  /** The room is open, and nobody is on his way to it. */
  readonly isPaused: boolean;
  /** Only he can see it. */
  readonly isPrivate: boolean;
  readonly unheard: Unheard | undefined;
  readonly loss: LineLoss | undefined;
  /** The line stands again, and has yet to show what it can. */
  readonly isConnected: boolean;
}

/** That the line is lost, as the push has said it. */
export interface LineLoss {
  readonly text: string;
  /** By the steady clock. */
  readonly since: number;
  /** It has stopped his pictures, so it is over with that. */
  readonly hasStopped: boolean;
}

/** What he reads of it, for as long as it is so, and where. */
export interface StreamWords {
  /** At the head of the desk; `isTimed`: with how long it has been going on. */
  readonly sign:
    | { readonly text: string; readonly isOn: boolean; readonly isTimed: boolean }
    | undefined;
  /** Round the picture that viewers see. */
  readonly frame: "public" | "private" | "trouble" | undefined;
  /** In the place of that picture while it has yet to come on the desk. */
  readonly picture: string | undefined;
  /** Above the microphone, and nowhere else then. */
  readonly voice: Unheard | undefined;
  /** Over everything: what he cannot see otherwise. */
  readonly notice: string | undefined;
  /** In a dialog, from that moment on: what he has to do something about. */
  readonly dialog: { readonly text: string; readonly from: number } | undefined;
  /** Whom he reads of as watching him. */
  readonly viewers: string;
}

/** What is over by then is no news; a line that stands again has as long once more. */
const PROVED_WITHIN = 2500;

/** Every place that speaks of the stream draws what stands here, so no two of them contradict each other. */
export function wordsOfStream(facts: StreamFacts): StreamWords {
  const { isSeen, stillBy, isPaused, isPrivate, unheard } = facts;
  const isOn = isSeen && stillBy === undefined;
  const viewers = isPrivate ? "直播间" : "观众";
  const paused = isPrivate ? "已暂停" : "直播已暂停"; // beside "仅自己可见"
  const text = isOn ? "直播中" : isSeen ? "推流已中断" : isPaused ? paused : undefined;
  const notices = {
    line: undefined,
    sender: "推流程序异常，推流已中断，正在自动恢复",
    program: `程序没有响应，${viewers}暂时看不到新的画面，请稍候`,
  };
  return {
    sign: text === undefined ? undefined : { text, isOn, isTimed: isOn },
    frame: isOn ? (isPrivate ? "private" : "public") : isSeen ? "trouble" : undefined,
    picture: isOn ? `画面加载中，${viewers}不受影响` : undefined,
    voice: isSeen ? unheard : undefined,
    notice: isSeen && stillBy ? notices[stillBy] : undefined,
    dialog: dialogOf(facts),
    viewers,
  };
}

function dialogOf({ isSeen, stillBy, loss, isConnected }: StreamFacts): StreamWords["dialog"] {
  if (!loss) return undefined;
  const { text, since, hasStopped } = loss;
  if (stillBy === undefined && (isSeen || hasStopped)) return undefined; // it is back, or he has left
  const isTried = stillBy !== undefined && isConnected;
  return { text, from: since + (isTried ? 2 : 1) * PROVED_WITHIN };
}
