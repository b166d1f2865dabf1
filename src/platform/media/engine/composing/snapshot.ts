import { shownItems } from "#platform/media/engine/composing/composition.ts";
import type { Contents } from "#platform/media/engine/composing/contents.ts";
import type { Studio } from "#platform/media/engine/composing/studio.ts";
import { broadcastColours } from "#platform/media/engine/pixels/frames.ts";
import { bytesOf, layoutOf } from "#platform/media/engine/pixels/picture.ts";
import { pictureIn } from "#platform/media/engine/pixels/pictureIn.ts";
import { sceneOf } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { PictureRequest } from "#platform/media/protocol.ts";

/** One picture as the bytes of a file. */
export async function snapshot(
  request: PictureRequest,
  studio: Studio,
  contents: Contents,
): Promise<Uint8Array<ArrayBuffer>> {
  const texture = await textureFor(request, studio, contents);
  if (!texture?.picture || texture.width === 0) throw new Error("there is no picture yet");
  const width = Math.round(request.width || texture.width);
  const height = Math.round(request.height || (width * texture.height) / texture.width);
  const picture = pictureIn(texture, width + (width & 1), height + (height & 1));
  if (!picture) throw new Error("there is no picture yet");
  const frame = new VideoFrame(bytesOf(picture), {
    format: "I420",
    codedWidth: picture.width,
    codedHeight: picture.height,
    layout: layoutOf(picture),
    timestamp: 0,
    colorSpace: broadcastColours,
  });
  try {
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext("2d")?.drawImage(frame, 0, 0);
    const file = await canvas.convertToBlob({ type: request.type ?? "image/jpeg", quality: 0.92 });
    return new Uint8Array(await file.arrayBuffer());
  } finally {
    frame.close();
  }
}

async function textureFor(
  { source, scene: uuid, filtered = true }: PictureRequest,
  studio: Studio,
  contents: Contents,
) {
  const now = performance.timeOrigin + performance.now();
  if (source) {
    await contents.refresh([source], now);
    return filtered ? contents.filteredOf(source) : contents.rawOf(source);
  }
  const { programme } = studio;
  if (!uuid) return studio.onAir;
  const scene = sceneOf(programme, uuid);
  if (!scene) throw new Error("there is no such scene");
  // nobody may be looking at it, and then its films and cameras stand still
  await contents.refresh(new Set(shownItems(scene.items).map((item) => item.source)), now);
  return studio.compose(scene, streamFormat(programme.stream));
}
