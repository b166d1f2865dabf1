import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import { clamp } from "lodash-es";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { AudioPlayoutEvent } from "#common/sound.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Voice } from "#platform/media/protocol.ts";

/** Speaks texts to the host and his viewers, in Mandarin. A new text takes the place of the one before. */
export class Speaker {
  readonly #session: Session;
  readonly #log: (text: string) => void;
  #turn = 0;

  constructor(session: Session, log: (text: string) => void) {
    this.#session = session;
    this.#log = log;
  }

  async speak(text: string, voice: Voice, isForHostAlone: boolean): Promise<void> {
    const turn = ++this.#turn;
    let sound;
    try {
      sound = await spoken(text, voice);
    } catch (error) {
      this.#log(`speech fails: ${String(error)}`);
      this.#tell(AudioPlayoutEvent.AUDIO_PLAYOUT_TTS_ERROR);
      this.#tell(AudioPlayoutEvent.AUDIO_PLAYOUT_PLAY_END);
      return;
    }
    if (turn !== this.#turn) return;
    this.#tell(AudioPlayoutEvent.AUDIO_PLAYOUT_PLAY_START);
    const { volume } = voice;
    try {
      const request = { ask: "play", sound, volume, isForHostAlone } as const;
      const isHeard = await this.#session.request(request, 120_000);
      if (isHeard === false) this.#tell(AudioPlayoutEvent.AUDIO_PLAYOUT_DEVICE_ERROR);
    } catch (error) {
      this.#log(`speech is not played: ${String(error)}`);
    }
    // callers wait for the end before they speak again, whatever happened
    this.#tell(AudioPlayoutEvent.AUDIO_PLAYOUT_PLAY_END);
  }

  stop(): void {
    this.#turn++;
    this.#session.request({ ask: "stopPlaying" }).catch(() => {}); // no engine: nothing plays
  }

  #tell(event: AudioPlayoutEvent): void {
    this.#session.tell({ type: NativeCallbackType.AUDIO_PLAYOUT, owner: "", info: { event } });
  }
}

/** A sound file's bytes (WAV). */
async function spoken(text: string, { rate, pitch }: Voice): Promise<Uint8Array> {
  const folder = await mkdtemp(join(tmpdir(), "workbench-speech-"));
  try {
    const file = join(folder, "speech.wav");
    const wordsAMinute = 175 + clamp(rate, -10, 10) * 9;
    const tone = 50 + clamp(pitch, -10, 10) * 4.5;
    const voice = ["-v", "cmn", "-s", String(wordsAMinute), "-p", String(tone)];
    await promisify(execFile)("espeak-ng", [...voice, "-w", file, "--", text]);
    return await readFile(file);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
