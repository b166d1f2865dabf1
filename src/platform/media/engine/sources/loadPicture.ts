import { ImageLoadFailReason } from "#common/media.ts";
import { copyFrame, copyPixels } from "#platform/media/engine/pixels/frames.ts";
import { release, reserve } from "#platform/media/engine/pixels/picture.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";
import { loadable } from "#platform/media/engine/sources/loadable.ts";

/** Pictures with more pixels are kept smaller; their own size still counts for placing them. */
const MOST_PIXELS = 2560 * 1440;
/** By how much that makes a picture's sides shorter. */
export const shrinkOf = ({ width, height }: { width: number; height: number }) =>
  Math.min(1, Math.sqrt(MOST_PIXELS / (width * height)));
const LONGEST_SIDE = 16384;
/** Of the blitter's memory, for what is made of the pictures: without it the programme would stand still. */
const LEFT_FREE = 128 * 1_048_576;

/** Why a picture cannot be shown, in the callers' words. */
export class PictureError extends Error {
  readonly reason: ImageLoadFailReason;

  constructor(reason: ImageLoadFailReason, cause?: unknown) {
    super(reason, { cause });
    this.reason = reason;
  }
}

/** Puts the picture, or the first one of an animation, into the texture. */
export async function loadPicture(
  address: string,
  texture: Texture,
  signal: AbortSignal,
): Promise<Animation | undefined> {
  const data = await fetched(address, signal);
  leaveRoom();
  const animation = await openAnimation(data);
  if (animation) {
    await animation.show(0, texture);
    return animation;
  }
  const bitmap = await createImageBitmap(data).catch((error: unknown) => {
    throw new PictureError(ImageLoadFailReason.FileCorruption, error);
  });
  try {
    signal.throwIfAborted();
    copyBitmap(bitmap, texture);
  } finally {
    bitmap.close();
  }
  return undefined;
}

function leaveRoom(): void {
  try {
    release(reserve(LEFT_FREE));
  } catch (error) {
    throw new PictureError(ImageLoadFailReason.MemoryOverflow, error);
  }
}

async function fetched(address: string, signal: AbortSignal): Promise<Blob> {
  const ask = () => fetch(loadable(address), { signal, cache: "no-cache" });
  // when a network comes or goes Chromium fails all that waits for a connection, also to the host's own files
  const response = await ask()
    .catch(ask)
    .catch((error: unknown) => {
      signal.throwIfAborted();
      throw new PictureError(ImageLoadFailReason.Unknown, error);
    });
  if (!response.ok)
    throw new PictureError(ImageLoadFailReason.Unknown, new Error(`status ${response.status}`));
  return response.blob();
}

function copyBitmap(bitmap: ImageBitmap, texture: Texture): void {
  const { width, height } = bitmap;
  if (Math.max(width, height) > LONGEST_SIDE)
    throw new PictureError(ImageLoadFailReason.SizeOverflow);
  const shrink = shrinkOf(bitmap);
  const [w, h] = [Math.ceil(width * shrink), Math.ceil(height * shrink)];
  const context = new OffscreenCanvas(w, h).getContext("2d", { willReadFrequently: true });
  if (!context) throw new PictureError(ImageLoadFailReason.MemoryOverflow);
  context.imageSmoothingQuality = "high";
  context.drawImage(bitmap, 0, 0, w, h);
  try {
    copyPixels(context.getImageData(0, 0, w, h), texture);
  } catch (error) {
    throw new PictureError(ImageLoadFailReason.MemoryOverflow, error);
  }
  texture.touch(width, height);
}

/** A picture that moves: its frames are decoded one by one as they are due. */
export interface Animation {
  readonly frameCount: number;
  /** How often it plays; infinite for one that never ends. */
  readonly plays: number;
  /** Completes with the milliseconds for which the frame stays. */
  show(frameIndex: number, texture: Texture): Promise<number>;
  close(): void;
}

function animationOf(decoder: ImageDecoder, track: ImageTrack): Animation {
  return {
    frameCount: track.frameCount,
    plays: track.repetitionCount + 1,
    async show(frameIndex, texture) {
      const { image } = await decoder.decode({ frameIndex });
      try {
        await copyFrame(image, texture);
        return (image.duration ?? 0) / 1000 || 100;
      } finally {
        image.close();
      }
    },
    close: () => decoder.close(),
  };
}

/** Nothing for a picture that stands still, or that only the other way of decoding knows. */
async function openAnimation(data: Blob): Promise<Animation | undefined> {
  const bytes = await data.arrayBuffer();
  const type = typeOf(new Uint8Array(bytes, 0, Math.min(16, bytes.byteLength)));
  if (!type || !(await ImageDecoder.isTypeSupported(type))) return undefined;
  const decoder = new ImageDecoder({ data: bytes, type });
  try {
    await decoder.completed;
    await decoder.tracks.ready;
    const track = decoder.tracks.selectedTrack;
    if (track && track.frameCount > 1) return animationOf(decoder, track);
  } catch {
    // damaged: the plain way of decoding reports it
  }
  decoder.close();
  return undefined;
}

/** The kinds that can move, by their first bytes: addresses and servers often name them wrongly. */
function typeOf(start: Uint8Array): string | undefined {
  const text = String.fromCharCode(...start);
  if (text.startsWith("GIF8")) return "image/gif";
  if (text.startsWith("\x89PNG")) return "image/png";
  if (text.startsWith("RIFF") && text.endsWith("WEBP", 12)) return "image/webp";
  if (text.startsWith("ftypavi", 4)) return "image/avif";
  return undefined;
}
