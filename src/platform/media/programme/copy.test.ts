import { expect, test } from "vitest";

import { SceneOrderMove } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import {
  type Change,
  changedHere,
  confirmedIn,
  type Copy,
  copyOf,
  shownBy,
} from "#platform/media/programme/copy.ts";
import { emptyProgramme, sceneOf } from "#platform/media/programme/programme.ts";

const sources = ["a", "b", "c"];
const begun = applyCommands(emptyProgramme, [
  { do: "createScene", uuid: "scene", name: "one" },
  { do: "setCurrentScene", scene: "scene" },
  ...sources.flatMap((uuid): Command[] => [
    { do: "createSource", uuid, type: SourceType.IMAGE, name: uuid },
    { do: "addItem", scene: "scene", source: uuid },
  ]),
]);

/** Main, and copies that hear it as late as their lines make them. */
class Lines {
  programme = begun;
  number = 0;
  readonly copies: Copy[] = [];
  /** What each copy has sent, and what is on its way to it. */
  readonly #sent: (readonly Command[])[][] = [];
  readonly #told: Change[][] = [];

  join(): void {
    this.copies.push(copyOf(this, `copy ${this.copies.length}`));
    this.#sent.push([]);
    this.#told.push([]);
  }

  change(at: number, ...commands: Command[]): void {
    const changed = changedHere(this.copies[at]!, commands);
    if (!changed) return;
    this.copies[at] = changed;
    this.#sent[at]!.push(commands);
  }

  /** Main takes a copy's next change. */
  take(at: number): boolean {
    const commands = this.#sent[at]!.shift();
    if (!commands) return false;
    this.programme = applyCommands(this.programme, commands);
    const change = { number: ++this.number, writer: this.copies[at]!.writer, commands };
    for (const told of this.#told) told.push(change);
    return true;
  }

  /** A copy hears main's next word; after one that it has missed it joins again. */
  hear(at: number): boolean {
    const change = this.#told[at]!.shift();
    if (!change) return false;
    const copy = confirmedIn(this.copies[at]!, change);
    if (copy) this.copies[at] = copy;
    else this.joinAgain(at);
    return true;
  }

  /** Main's next word never reaches the copy. */
  miss(at: number): void {
    this.#told[at]!.shift();
  }

  /** The page has joined again, while words from before are still on their way. */
  joinAgain(at: number): void {
    while (this.take(at));
    this.copies[at] = copyOf(this, this.copies[at]!.writer);
  }
}

test("an element that is moved while the picture changes its shape is the same everywhere", () => {
  const lines = new Lines();
  const [page, engine] = [0, 1];
  lines.join();
  lines.join();
  lines.change(page, { do: "setStream", settings: { IsLandscape: true } });
  lines.take(page);
  lines.hear(engine);
  const size = { width: 720, height: 1280 };
  lines.change(engine, { do: "placeTurned", sizes: { a: size, b: size, c: size } });
  lines.change(page, { do: "setTransform", scene: "scene", source: "a", transform: { x: 5 } });
  lines.take(engine);
  lines.take(page);
  const shown = () =>
    lines.copies.map((copy) => sceneOf(shownBy(copy), "scene")?.items.at(-1)?.transform);
  expect(shown()[page]).not.toEqual(shown()[engine]);
  while (lines.hear(page) || lines.hear(engine));
  expect(shown()[page]).toMatchObject({ x: 5, scaleX: 720 / 1280 });
  expect(shown()[engine]).toEqual(shown()[page]);
});

/** The same numbers for the same seed. */
function dice(seed: number): (sides: number) => number {
  let state = seed;
  return (sides) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

/** Commands that do not commute, some of which can only be carried out at times. */
function anyCommand(roll: (sides: number) => number, step: number): Command {
  const scene = "scene";
  const source = sources[roll(3)]!;
  const size = { width: 100 + roll(900), height: 100 + roll(900) };
  const commands: readonly Command[] = [
    { do: "setTransform", scene, source, transform: { x: step, scaleX: 1 + roll(3) } },
    { do: "setTransform", scene, source, transform: { y: step } },
    { do: "setFlags", scene, source, flags: { visible: roll(2) === 0 } },
    { do: "setSource", source, change: { settings: { text: `${step}` } } },
    { do: "moveItem", scene, source, over: sources[roll(3)]!, order: SceneOrderMove.ORDER_MOVE_UP },
    { do: "removeItem", scene, source },
    { do: "addItem", scene, source },
    { do: "setStream", settings: { IsLandscape: roll(2) === 0 } },
    { do: "placeTurned", sizes: { [source]: size } },
    { do: "setDirector", on: true, uuid: `output ${step}` },
    { do: "setDirector", on: false },
    { do: "transition", duration: 0 },
  ];
  return commands[roll(commands.length)]!;
}

test("whatever several change at once, and however late they hear of it, all copies come to the same", () => {
  for (let seed = 1; seed <= 100; seed++) {
    const roll = dice(seed);
    const lines = new Lines();
    lines.join();
    lines.join();
    for (let step = 0; step < 60; step++) {
      const at = roll(lines.copies.length);
      const turn = roll(21);
      if (turn < 8) lines.change(at, anyCommand(roll, step));
      else if (turn < 13) lines.take(at);
      else if (turn < 18) lines.hear(at);
      else if (turn === 18) lines.joinAgain(at);
      else if (turn === 19) lines.miss(at);
      else if (lines.copies.length < 4) lines.join();
    }
    const all = [...lines.copies.keys()];
    // who has missed the last word of all notices it by the next
    lines.change(0, { do: "setStream", settings: { IsLandscape: true } });
    while (all.some((at) => lines.take(at) || lines.hear(at)));
    for (const copy of lines.copies) {
      expect(copy.open, `seed ${seed}`).toEqual([]);
      expect(shownBy(copy), `seed ${seed}`).toEqual(lines.programme);
    }
  }
});
