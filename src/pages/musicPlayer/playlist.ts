import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import type { Piece } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import { pathOf } from "#platform/desktop/page/files.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { musicPlayer } from "#windows/musicPlayer.ts";

export const workbench = workbenchOf(musicPlayer);

/** The playlist and what of it is heard now. The workbench plays, and goes on by itself. */
export class Playlist {
  pieces = localStore.get(StoreKey.AUDIO_PLAYER_LIST) ?? [];
  /** Path of the piece that is heard or was stopped: places change with each deletion. */
  current = this.pieces[localStore.get(StoreKey.AUDIO_PLAYER_PLAYING_INDEX) ?? -1]?.url;
  isPlaying = localStore.isOn(StoreKey.AUDIO_PLAYER_PLAYING);
  seconds = 0;
  isLoading = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get heard(): Listeners<typeof musicPlayer> {
    return {
      [IpcChannel.EVENT_AUDIO_PLAYER_UPDATE_SECONDS]: ({ seconds, currentIndex }) => {
        const piece = this.pieces[currentIndex];
        this.seconds = seconds;
        this.isPlaying = piece !== undefined;
        if (piece) this.current = piece.url;
      },
    };
  }

  get playing(): Piece | undefined {
    return this.pieces.find(({ url }) => url === this.current);
  }

  play(piece: Piece | undefined): void {
    if (!piece) return;
    this.current = piece.url;
    this.seconds = 0;
    this.isPlaying = true;
    workbench.say(IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY, { item: piece });
    localStore.set(StoreKey.AUDIO_PLAYER_PLAYING, true);
  }

  /** Round and round: after the last piece comes the first. */
  skip(by: 1 | -1): void {
    const place = this.pieces.findIndex(({ url }) => url === this.current);
    this.play(this.pieces.at((place + by) % this.pieces.length));
  }

  stop(): void {
    this.isPlaying = false;
    this.seconds = 0;
    workbench.say(IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY, { item: { url: "" } });
    localStore.set(StoreKey.AUDIO_PLAYER_PLAYING, false);
  }

  async add(files: readonly File[]): Promise<void> {
    rendererLogger.info("[AudioPlayer]onFilesChange", files.map(({ name }) => name).join());
    this.isLoading = true;
    const read = await Promise.all(files.map(readPiece));
    this.isLoading = false;
    const unreadable = files.filter((_, index) => !read[index]).map(({ name }) => name);
    const [first, ...others] = unreadable;
    if (first)
      toast.error(`无法播放：${first}${others.length > 0 ? ` 等${unreadable.length}个文件` : ""}`);
    const known = new Set(this.pieces.map(({ url }) => url));
    const fresh = read.filter((piece) => piece !== undefined && !known.has(piece.url));
    this.#keep([...this.pieces, ...(fresh as Piece[])]);
  }

  remove(piece: Piece): void {
    this.#keep(this.pieces.filter(({ url }) => url !== piece.url));
    if (this.pieces.length === 0) {
      workbench.say(IpcChannel.EVENT_AUDIO_PLAYER_DELETE, {});
      localStore.set(StoreKey.AUDIO_PLAYER_PLAYING, false);
      this.isPlaying = false;
    } else if (piece.url === this.current) this.stop();
    if (piece.url === this.current) this.current = undefined;
  }

  #keep(pieces: readonly Piece[]): void {
    this.pieces = pieces;
    localStore.set(StoreKey.AUDIO_PLAYER_LIST, pieces);
  }
}

/** Nothing for a file that cannot be heard. */
async function readPiece(file: File): Promise<Piece | undefined> {
  const address = URL.createObjectURL(file);
  try {
    const audio = new Audio();
    const length = await new Promise<number>((resolve, reject) => {
      audio.addEventListener("loadedmetadata", () => resolve(audio.duration));
      audio.addEventListener("error", () => reject(new Error(audio.error?.message)));
      audio.src = address;
    });
    const url = await pathOf(file);
    const whole = Number.isFinite(length) ? Math.floor(length) : 0;
    return url === "" ? undefined : { name: file.name, url, length: whole };
  } catch (error) {
    rendererLogger.info("[AudioPlayer]unreadable", file.name, error);
    return undefined;
  } finally {
    URL.revokeObjectURL(address);
  }
}
