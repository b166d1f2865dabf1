/*
 * Gives the projection scene its own copy of a guest's video and a drawn plate with his face and
 * name. The copy is registered with the engine under the guest's user id. The plate starts as an
 * empty image source and gets its file later, since drawing waits for the avatar and the disk. A
 * relayout is broadcast shortly after both sources are in the scene.
 */
import { OrderMove } from "#common/sceneEditing.ts";
import { SourceAddMode, SourceType } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { files } from "#platform/desktop/page/files.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { broadcastProjectionRelayout, projectedIds } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const RELAYOUT_AFTER = 200;
const NAME_FONT = '55px PingFangSC, "Noto Sans CJK SC", sans-serif';
const PLATE = { height: 100, face: 80, gap: 10 };

/** A guest's picture and name once more, for the window that shows the call on another screen. */
export function copyLinkmicVideoSourceForProjection(peerSource: Source): void {
  const { linkmic } = rootStore();
  const scene = linkmic.linkmicProjectionScene;
  const userId = textOf(peerSource.extraInfo);
  const { info } = linkmic.linkmicPeersInfo[linkmic.indexOfUser(userId)] ?? {};
  // Without a projection scene, or for a user who has no seat, there is nothing to copy.
  if (!scene || !info) return;
  const [pictureId, nameId] = projectedIds(userId);
  // Both sources carry the user id as extra info, the same place from which it was read above, and
  // are kept out of the cache because they belong to this call only.
  const newSource = (type: SourceType, name: string, id: string, settings: SourceSettings) => {
    const source = Source.make(startedEngine(), { type, name, id, settings });
    source.setExtraInfo(userId);
    source.shouldSaveToCache(false);
    return source;
  };

  const { frame_width, frame_height } = peerSource.settings;
  const size = { frame_width: Number(frame_width), frame_height: Number(frame_height) };
  const copy = newSource(
    SourceType.VIDEO_FRAME,
    "multi_linkmic_source_projection",
    pictureId,
    size,
  );
  scene.addSource(copy);
  startedEngine().LinkMicRegisterVideoFrameSource(userId, copy.bridge);

  const name = newSource(SourceType.IMAGE, nameId, nameId, {});
  scene.addSource(name, undefined, SourceAddMode.ONLY_PREVIEW);
  scene.moveOrderToTopOrBottom({ activeSource: name, orderP: OrderMove.ORDER_MOVE_TOP });
  // Not awaited: the video shows without the plate, and a failed drawing is only logged.
  drawNamePlate(userId, textOf(info.userNick)).then(
    (path) => name.change({ file: path, input: path }),
    (error: unknown) => rendererLogger.info("[linkmic]a guest has no name plate", error),
  );
  setTimeout(broadcastProjectionRelayout, RELAYOUT_AFTER);
}

/** A picture file with his face and name. */
async function drawNamePlate(userId: string, nick: string): Promise<string> {
  const canvas = document.createElement("canvas");
  const brush = canvas.getContext("2d");
  if (!brush) throw new Error("nothing to draw on");
  // The font must be set before measuring, as measureText uses the current one.
  brush.font = NAME_FONT;
  // A name 220 wide gives 80 + 220 + 60 = 360.
  canvas.width = PLATE.face + brush.measureText(nick).width + 60;
  canvas.height = PLATE.height;
  brush.fillStyle = "rgba(0,0,0,0.2)";
  brush.beginPath();
  brush.roundRect(0, 0, canvas.width, canvas.height, PLATE.height / 2);
  brush.fill();

  const avatar = new Image();
  // Without this a picture from another origin would taint the canvas, and toBlob would throw.
  avatar.crossOrigin = "anonymous";
  avatar.src = avatarAddress(userId);
  // Rejects if the avatar cannot be loaded; then no plate is written at all.
  await avatar.decode();
  const { face, gap, height } = PLATE;
  // The clip cuts the face to a circle of radius 40 around 50, 50. Restoring lifts it again, or
  // the name would be cut away too.
  brush.save();
  brush.beginPath();
  brush.arc(gap + face / 2, gap + face / 2, face / 2, 0, 2 * Math.PI);
  brush.clip();
  brush.drawImage(avatar, gap, gap, face, face);
  brush.restore();
  brush.font = NAME_FONT; // a canvas forgets it with its size
  brush.fillStyle = "#fff";
  brush.textBaseline = "middle";
  // The name begins right of the face, at 100. In the example above it may take 360 - 100 = 260,
  // so its 220 fit unsqueezed.
  brush.fillText(nick, 100, 55, canvas.width - height);

  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!blob) throw new Error("no picture");
  // The path depends on the user id alone, so the same guest gets the same file name each time.
  const folder = `${textOf(localStore.get(StoreKey.APP_DOWNLOAD_HOME))}/lmpi`;
  // the id has come from another program
  const path = `${folder}/${userId.replaceAll(/[^\w-]/g, "")}.png`;
  files.makeFolder(folder);
  await files.writeBytes(path, new Uint8Array(await blob.arrayBuffer()));
  return path;
}
