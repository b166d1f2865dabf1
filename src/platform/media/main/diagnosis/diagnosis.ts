import {
  type DetectFinding,
  type DetectRequest,
  type DetectResult,
  DetectMode,
  DiagnosisItem as Item,
} from "#common/diagnosis.ts";
import type { DetectedException } from "#common/exceptions.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { isSameString } from "#common/text.ts";
import { type Check, checks, everything } from "#platform/media/main/diagnosis/checks.ts";
import {
  exceptionOf,
  liveItems,
  stillCameras,
} from "#platform/media/main/diagnosis/liveExceptions.ts";
import { type Examined, Measured } from "#platform/media/main/diagnosis/measured.ts";

/** Examines the machine, the programme and the line to the ingest when somebody asks for it. */
export class Diagnosis {
  readonly #examined: Examined;
  /** The newest of each asker. */
  readonly #runs = new Map<string, object>();

  constructor(examined: Examined) {
    this.#examined = examined;
  }

  /** The asker's run that still goes on ends without another word. */
  async start({ detectMode = DetectMode.DEFAULT, detectTypes, cameraUUid }: DetectRequest) {
    const run = {};
    const asker = String(detectMode);
    this.#runs.set(asker, run);
    const wanted = detectTypes?.length
      ? detectTypes.map(({ mainType, subTypes }) => {
          const all = everything.find(([category]) => isSameString(category, mainType))?.[1] ?? [];
          return [mainType, subTypes?.length ? subTypes.map(({ type }) => type) : all] as const;
        })
      : everything;
    const measured = new Measured(this.#examined, cameraUUid || undefined);
    // all at once: what they have in common is measured once
    const answers = wanted.map(([, items]) =>
      Promise.all(items.map((item) => this.#check(item, measured))),
    );
    for (const [index, [mainType]] of wanted.entries()) {
      const tips = (await answers[index])?.flat() ?? [];
      if (this.#runs.get(asker) !== run) return;
      const isEnd = index === wanted.length - 1;
      const result: DetectResult = { detectMode, mainType, isEnd, tips };
      const info = { extInfo: JSON.stringify(result) };
      this.#examined.session.tell({ type: NativeCallbackType.BEFORE_LIVE_DETECT, owner: "", info });
    }
  }

  /** Of those that a host has asked for; what the program asks for itself goes on. */
  stop(): void {
    for (const mode of [DetectMode.DEFAULT, DetectMode.COPILOT]) this.#runs.delete(String(mode));
  }

  /** The same measurements in the words of a running live. */
  async ofLive(): Promise<readonly DetectedException[]> {
    const measured = new Measured(this.#examined, undefined);
    const found = await Promise.all(liveItems.map((item) => this.#check(item, measured)));
    const seen = await measured.seen().catch(() => []);
    return [...found.flat().flatMap(exceptionOf), ...stillCameras(seen)];
  }

  /** What cannot be measured is no finding. */
  async #check(item: Item, measured: Measured): Promise<readonly DetectFinding[]> {
    try {
      const known: Partial<Record<Item, Check>> = checks;
      const found = (await known[item]?.(measured)) ?? [];
      return found.filter(({ args }) =>
        (args?.actions ?? []).every(({ uuid }) => !uuid || measured.isThere(uuid)),
      );
    } catch (error) {
      this.#examined.log(`diagnosis: ${item} cannot be examined: ${String(error)}`);
      return [];
    }
  }
}
