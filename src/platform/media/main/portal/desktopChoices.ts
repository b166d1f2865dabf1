import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { readFileSync, renameSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";

import { fieldsOf, textOf } from "#common/text.ts";
import { PortalLine, Refused } from "#platform/media/main/portal/portalLine.ts";
import { type GrabWish, startStreamGrab } from "#platform/media/main/screenGrab.ts";
import { desktopChoice, isDesktopChoice } from "#platform/media/programme/desktopChoice.ts";
import type { Device } from "#platform/media/programme/running.ts";
import { CaptureStatus, type ChoiceKind } from "#platform/media/protocol.ts";

const WORDS = {
  screen: { chosen: "已选择的屏幕", offered: "选择屏幕…" },
  window: { chosen: "已选择的窗口", offered: "选择窗口…" },
};
/** Of more chosen screens than these the oldest is forgotten. */
const KEPT = 50;
/** After the last picture the desktop may still have to say that the host has stopped it. */
const SAYS_SO_WITHIN = 1000;

/**
 * What the host shares where no program may look at his desktop by itself: the desktop's portal asks him, once for
 * each choice. A chosen screen comes back without a question, also at the next start.
 */
export class DesktopChoices {
  readonly #file: string;
  readonly #log: (text: string) => void;
  /** By choice: with it the desktop shares the same screen again. */
  readonly #tokens: Map<string, string>;
  /** What sources are offered to name next. */
  readonly #next = { screen: newChoice("screen"), window: newChoice("window") };
  /** Named by sources, and he has not been asked yet. */
  readonly #unasked = new Set<string>();
  /** Why there is nothing to be had of a choice until he makes another one. */
  readonly #refusals = new Map<string, number>();
  /** A token is good for one time: who wants the same screen, too, waits for the next one. */
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(file: string, log: (text: string) => void) {
    this.#file = file;
    this.#log = log;
    this.#tokens = tokensIn(file);
  }

  next(kind: ChoiceKind): string {
    return this.#next[kind];
  }

  /** What a list offers: what was chosen this way, if anything, and to choose anew. */
  list(kind: ChoiceKind, chosen: string): Device[] {
    this.#take(kind, chosen);
    const known = isDesktopChoice(chosen) ? [{ id: chosen, name: WORDS[kind].chosen }] : [];
    return [...known, { id: this.#next[kind], name: WORDS[kind].offered }];
  }

  #take(kind: ChoiceKind, id: string): void {
    if (id !== this.#next[kind]) return;
    this.#unasked.add(id);
    this.#next[kind] = newChoice(kind);
  }

  /** Sends a screen's pictures until the response is closed; for a window the page has to ask by itself. */
  async send(
    id: string,
    kind: ChoiceKind,
    wish: GrabWish,
    response: ServerResponse,
  ): Promise<void> {
    this.#take(kind, id);
    const isNew = this.#unasked.delete(id);
    const refusal = this.#refusals.get(id);
    if (refusal || !(isNew || this.#tokens.has(id))) {
      response.writeHead(refusal ?? CaptureStatus.REFUSED).end();
      return;
    }
    try {
      const line = await PortalLine.open();
      response.on("close", () => line.end());
      if (kind === "screen") await this.#sendScreen(id, wish, line, response);
      else if (await line.offersWindows()) response.writeHead(CaptureStatus.ASK_DESKTOP);
      else throw new Error("its portal knows no windows");
    } catch (error) {
      if (response.destroyed) return; // nobody waits for the host's answer any more
      this.#log(`the desktop shares no ${kind}: ${String(error)}`);
      const isHosts = error instanceof Refused;
      const status = isHosts ? CaptureStatus.REFUSED : CaptureStatus.IMPOSSIBLE;
      this.#refusals.set(id, status);
      if (isHosts) this.#keep(id, undefined);
      response.writeHead(status);
    }
    response.end();
  }

  async #sendScreen(
    id: string,
    wish: GrabWish,
    line: PortalLine,
    response: ServerResponse,
  ): Promise<void> {
    const share = async () => {
      const { node, token } = await line.shareScreen(wish.withPointer, this.#tokens.get(id));
      this.#keep(id, token);
      return node;
    };
    const turn = (this.#turns.get(id) ?? Promise.resolve()).then(share, share);
    this.#turns.set(id, turn);
    const grab = startStreamGrab(await turn, wish);
    const end = () => grab.kill();
    const stopped = line.stopped.then(() => {
      this.#refusals.set(id, CaptureStatus.REFUSED);
      end();
    });
    response.on("close", end);
    grab.pictures.pipe(response, { end: false });
    await once(grab.pictures, "close");
    await Promise.race([stopped, sleep(SAYS_SO_WITHIN)]);
    if (!response.headersSent) throw new Error("GStreamer gives no picture of it");
  }

  #keep(id: string, token: string | undefined): void {
    this.#tokens.delete(id);
    if (token) this.#tokens.set(id, token);
    const kept = [...this.#tokens].slice(-KEPT);
    try {
      const text = JSON.stringify(Object.fromEntries(kept));
      writeFileSync(`${this.#file}.new`, text, { mode: 0o600, flush: true });
      renameSync(`${this.#file}.new`, this.#file);
    } catch (error) {
      this.#log(`the choice of a screen is not kept: ${String(error)}`);
    }
  }
}

const newChoice = (kind: ChoiceKind): string =>
  desktopChoice(WORDS[kind].chosen, randomBytes(6).toString("base64url"));

/** Those that cannot be read are asked for again. */
function tokensIn(file: string): Map<string, string> {
  try {
    const kept = fieldsOf(JSON.parse(readFileSync(file, "utf8")));
    return new Map(Object.entries(kept).map(([id, token]) => [id, textOf(token)]));
  } catch {
    return new Map();
  }
}
